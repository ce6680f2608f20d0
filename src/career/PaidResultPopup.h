#pragma once

#include "player/OwedRewards.h"
#include "ui/AbstractModalController.h"

#include <initializer_list>

namespace Kwy {

// The rewards of a race. The player can raise them once by a video, and CONTINUE claims them.
class VideoRewardPopup : public AbstractModalController {
public:
    virtual void CustomClose();  // called by CONTINUE
    void OnWatchRewardedVideo(); // if there is no reward it does the same as CONTINUE
    virtual void OnRewardedVideoWatched() = 0;

protected:
    void Wire(Wiring& w) override; // also the actions "Continue" and "WatchVideo"
    void OnUpdate() override;
    virtual void GoBack() { CustomClose(); }
    void OfferVideo(bool isWorthIt); // called by Setup
    virtual void GiveResultRewards() = 0;

    bool continueClicked = false;
    Ref<Object> rewardedAdButton;

private:
    Ref<Text> rewardedAdMultiplierLabel;
};

// A popup that stays open until its rewards have flown to the counters and the backend has paid
// them. If the backend does not answer, the player may try again or leave: the rewards are owed and
// arrive by themselves.
class PaidResultPopup : public VideoRewardPopup {
protected:
    void Wire(Wiring& w) override; // also the actions "Retry" and "GiveUp"
    void GoBack() override;
    void BeginAnew(); // called by Setup
    void Pay(Player::OwedReward reward);
    void WaitForAnimation(double seconds); // 0: no animation
    void EndAnimation();
    void Show(std::initializer_list<Ref<Object>> shown); // hides the others of the four below
    virtual void RewardsArrived() {}
    virtual void Finish(); // everything is paid, or the player leaves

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
