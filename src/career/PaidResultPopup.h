#pragma once

#include "player/OwedRewards.h"
#include "ui/AbstractModalController.h"

#include <initializer_list>

namespace Kwy {

// What a race has brought. A video makes it more, once, and CONTINUE gives it.
class VideoRewardPopup : public AbstractModalController {
public:
    virtual void CustomClose();  // CONTINUE
    void OnWatchRewardedVideo(); // ends like CONTINUE without a reward
    virtual void OnRewardedVideoWatched() = 0;

protected:
    void Wire(Wiring& w) override; // the actions "Continue" and "WatchVideo"
    void OnUpdate() override;
    virtual void GoBack() { CustomClose(); }
    void OfferVideo(bool isWorthIt); // from Setup
    virtual void GiveResultRewards() = 0;

    bool continueClicked = false;
    Ref<Object> rewardedAdButton;

private:
    Ref<Text> rewardedAdMultiplierLabel;
};

// One that stays until its rewards have flown and the backend has paid them. While that does not
// answer, the player may try again or leave: what is owed arrives by itself.
class PaidResultPopup : public VideoRewardPopup {
protected:
    void Wire(Wiring& w) override; // the actions "Retry" and "GiveUp"
    void GoBack() override;
    void BeginAnew(); // from Setup
    void Pay(Player::OwedReward reward);
    void WaitForAnimation(double seconds); // 0: there is none
    void EndAnimation();
    void Show(std::initializer_list<Ref<Object>> shown); // of the four below
    virtual void RewardsArrived() {}
    virtual void Finish(); // all is there, or he leaves

    Ref<Object> button, loadingIndicator;

private:
    void PaymentEnded(Player::Payment payment);
    void OfferRetry();
    void Retry();
    void CheckIfAllRewardsWereGiven();

    Ref<Object> failedPayment, closeAfterFailure;
    std::string paymentName;
    bool hasArrived = false, animationFinished = false;
    TaskHandle patience, animation;
};

} // namespace Kwy
