#include "career/PaidResultPopup.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "rewards/AdsManager.h"

#include <utility>

namespace Kwy {

constexpr double PATIENCE = 5; // real seconds until the player may leave an unanswered payment

constexpr auto MORE_REWARDS = AdsManager::TypeOfRewardedAdvertisement::INCREASE_REWARD;

// The player has watched a video, but the game restarted meanwhile. The video counts for the next
// result, which is the same one again.
static const PerRun<bool> hasWatched;

void VideoRewardPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(rewardedAdButton, rewardedAdMultiplierLabel);
    w.Action("Continue", &VideoRewardPopup::CustomClose);
    w.Action("WatchVideo", &VideoRewardPopup::OnWatchRewardedVideo);
}

void VideoRewardPopup::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack() && IsStillOpen())
        GoBack();
    if (!continueClicked && rewardedAdButton->IsActive() && std::exchange(*hasWatched, false))
        OnRewardedVideoWatched();
}

void VideoRewardPopup::OfferVideo(bool isWorthIt) {
    AdsManager& videos = AdsManager::Instance();
    rewardedAdMultiplierLabel->text =
        "x" + std::to_string(videos.GetRewardedAdsRewardsMultiplier());
    rewardedAdButton->SetActive(isWorthIt &&
                                (*hasWatched || videos.CheckIfRewardedAdsAvailable(MORE_REWARDS)));
}

void VideoRewardPopup::OnWatchRewardedVideo() {
    AdsManager& videos = AdsManager::Instance();
    videos.ShowRewardedAdvertisement(MORE_REWARDS, videos.Bind([popup = Ref(this)] {
        *hasWatched = !popup;
        if (popup && !popup->continueClicked)
            popup->OnRewardedVideoWatched();
    }),
                                     Bind([this] { CustomClose(); }));
}

void VideoRewardPopup::CustomClose() {
    if (std::exchange(continueClicked, true))
        return;
    rewardedAdButton->SetActive(false);
    GiveResultRewards();
}

void PaidResultPopup::Wire(Wiring& w) {
    VideoRewardPopup::Wire(w);
    WIRE(button, loadingIndicator, failedPayment, closeAfterFailure);
    w.Action("Retry", &PaidResultPopup::Retry);
    w.Action("GiveUp", &PaidResultPopup::Finish);
}

void PaidResultPopup::GoBack() {
    closeAfterFailure->IsActive() ? Finish() : CustomClose();
}

void PaidResultPopup::BeginAnew() {
    patience.Stop();
    animation.Stop();
    paymentName.clear();
    continueClicked = hasArrived = animationFinished = false;
    Show({button});
}

void PaidResultPopup::Show(std::initializer_list<Ref<Object>> shown) {
    for (const Ref<Object>& each : {button, loadingIndicator, failedPayment, closeAfterFailure})
        each->SetActive(Contains(shown, each));
}

void PaidResultPopup::Pay(Player::OwedReward reward) {
    patience = AfterReal(PATIENCE, Bind([this] { OfferRetry(); }));
    paymentName = reward.name;
    Player::Owe(std::move(reward), Bind([this, name = paymentName](Player::Payment payment) {
                    if (name == paymentName && !hasArrived) // otherwise he has left that payment
                        PaymentEnded(payment);
                }));
}

void PaidResultPopup::PaymentEnded(Player::Payment payment) {
    if (payment == Player::Payment::WAITS)
        return OfferRetry();
    patience.Stop();
    hasArrived = true;
    RewardsArrived();
    CheckIfAllRewardsWereGiven();
}

void PaidResultPopup::OfferRetry() {
    patience.Stop();
    Show({failedPayment, closeAfterFailure});
}

void PaidResultPopup::Retry() {
    Show({loadingIndicator});
    Pay({paymentName});
}

void PaidResultPopup::WaitForAnimation(double seconds) {
    animationFinished = seconds == 0;
    if (!animationFinished)
        animation = AfterReal(seconds, Bind([this] { EndAnimation(); }));
}

void PaidResultPopup::EndAnimation() {
    animationFinished = true;
    CheckIfAllRewardsWereGiven();
}

void PaidResultPopup::CheckIfAllRewardsWereGiven() {
    if (hasArrived && animationFinished && IsStillOpen())
        Finish();
}

void PaidResultPopup::Finish() {
    patience.Stop();
    animation.Stop();
    Close();
}

} // namespace Kwy
