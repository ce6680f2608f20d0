#include "multiplayer/ResultPopup.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/PaidGames.h"
#include "multiplayer/TeamView.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "runtime/SoundManager.h"
#include "team/RiderLook.h"
#include "team/TeamData.h"
#include "ui/CountingText.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ResultPopup);

constexpr float PATIENCE = 8; // real seconds until the player may leave an unanswered payment

void ResultPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, descriptionLabel);
    w("playerTeam", player.team);
    w("playerWon", player.won);
    w("playerLost", player.lost);
    w("stateIndicatorsPlayer", player.games);
    w("rivalTeam", rival.team);
    w("rivalWon", rival.won);
    w("rivalLost", rival.lost);
    w("stateIndicatorsRival", rival.games);
    WIRE(softRewardParent, xpRewardParent, fansRewardParent, bonusIcon, softRewardLabel,
         softStaffRewardLabel, xpRewardLabel, fansRewardLabel, softLabel, xpLabel, fansLabel, rays,
         confetti, winner, button, rewardedAdButton, rewardedAdMultiplierLabel, loadingIndicator,
         failedPayment, closeAfterFailure);
    w.Action("Continue", &ResultPopup::CustomClose);
    w.Action("WatchVideo", &ResultPopup::OnWatchRewardedVideo);
    w.Action("Retry", &ResultPopup::Retry);
    w.Action("GiveUp", &ResultPopup::Close);
}

void ResultPopup::Setup(HeadToHeadMatchResultsData newResults) {
    results = std::move(newResults);
    continueClicked = hasArrived = animationFinished = false;
    counting.Stop();
    patience.Stop();
    titleLabel->text = results.Title;
    descriptionLabel->text = results.Description;
    player.team->ShowPlayer();
    if (results.RivalReference)
        rival.team->ShowRival(*results.RivalReference);
    ShowSide(player, results.MatchResults.PlayerWon, results.PlayerMatchNumber);
    ShowSide(rival, !results.MatchResults.PlayerWon, results.RivalMatchNumber);
    SetupRewards();

    const bool isVictory = results.MatchResults.PlayerWon && !results.IsExpired;
    for (const Ref<Object>& each : {rays, confetti, Ref<Object>(winner->object)})
        each->SetActive(isVictory);
    const TeamDataPtr& team = MultiplayerState().SelectedTeam;
    if (isVictory && team)
        for (const CyclistDataPtr& rider : team->Cyclists)
            if (rider->IsPlayerSelectedLeader && rider->StaticData)
                winner->pose.colors = ColorsOfOwnRider(*rider->StaticData);

    button->SetActive(true);
    loadingIndicator->SetActive(false);
    failedPayment->SetActive(false);
    closeAfterFailure->SetActive(false);
    const int factor =
        GameDataManager::Instance().GetSimpleDataInt("ads_rewarded_ad_rewards_multiplier", 3);
    rewardedAdMultiplierLabel->text = "x" + std::to_string(factor);
    rewardedAdButton->SetActive(softAmountToGive > 0 &&
                                AdsManager::Instance().CheckIfRewardedAdsAvailable(
                                    AdsManager::TypeOfRewardedAdvertisement::INCREASE_REWARD));
    // The end of a duel whose last result is known already says nothing new.
    if (results.IsExpired && softAmountToGive < 1 && xpAmountToGive < 1 &&
        fansAmountToGiveOrDecrease == 0) {
        PaidGames::Note(results.RivalReference->MatchData);
        object->SetActive(true);
        Close();
        return;
    }
    Open();
}

void ResultPopup::ShowSide(const Side& side, bool won, int gamesPlayed) {
    side.won->SetActive(won && !results.IsExpired);
    side.lost->SetActive(!won && !results.IsExpired);
    const int each = GameDataManager::Instance().HeadToHeadStaticData.RemachesCount / 2;
    for (int game = 0; game < int(side.games.size()); ++game) {
        const Ref<Object>& sign = side.games[std::size_t(game)];
        sign->Parent()->SetActive(game < each);
        sign->SetActive(game < gamesPlayed);
    }
}

// --- Rewards

void ResultPopup::SetupRewards() {
    softAmountToGive = results.RewardSoftCurrency;
    xpAmountToGive = results.RewardXp;
    fansAmountToGiveOrDecrease = results.RewardFans;
    softExtraToGive = PaidGames::BonusCoins(softAmountToGive);
    softAmount = int(PlayerInventory::Instance().SoftCurrencyAmount());
    xpAmount = PlayerState().XP();
    fansAmount = PlayerProfile::Instance().GetLeagueScore();
    ShowRewards();
    ShowTotals(false);
}

void ResultPopup::ShowRewards() {
    const auto amount = [](int number, const char* unit) {
        return (number < 0   ? "-"
                : number > 0 ? "+"
                             : "") +
               GroupedText(std::abs(number)) + " " + Localized(unit);
    };
    softRewardLabel->text = amount(softAmountToGive, "ID_DUEL_COINS");
    softStaffRewardLabel->text = "+" + GroupedText(softExtraToGive);
    xpRewardLabel->text = amount(xpAmountToGive, "ID_DUEL_EXPERIENCE");
    fansRewardLabel->text = amount(fansAmountToGiveOrDecrease, "ID_DUEL_FANS");
    softRewardParent->SetActive(softAmountToGive > 0);
    xpRewardParent->SetActive(xpAmountToGive > 0);
    bonusIcon->SetActive(softExtraToGive > 0);
}

void ResultPopup::ShowTotals(bool withRewards) {
    const auto show = [withRewards](const Ref<CountingText>& label, int before, int reward) {
        if (withRewards)
            label->Show(before + reward);
        else
            label->ShowAtOnce(before);
    };
    show(softLabel, softAmount, AllCoins());
    show(xpLabel, xpAmount, xpAmountToGive);
    show(fansLabel, fansAmount, fansAmountToGiveOrDecrease);
}

void ResultPopup::OnWatchRewardedVideo() {
    AdsManager::Instance().ShowRewardedAdvertisement(
        AdsManager::TypeOfRewardedAdvertisement::INCREASE_REWARD,
        Bind([this] { OnRewardedVideoWatched(); }), Bind([this] { CustomClose(); }));
}

void ResultPopup::OnRewardedVideoWatched() {
    if (continueClicked)
        return;
    const int factor =
        GameDataManager::Instance().GetSimpleDataInt("ads_rewarded_ad_rewards_multiplier", 3);
    softAmountToGive *= factor;
    softExtraToGive *= factor;
    ShowRewards();
    CustomClose();
}

void ResultPopup::CustomClose() {
    if (std::exchange(continueClicked, true)) {
        animationFinished = true;
        CheckIfAllRewardsWereGiven();
        return;
    }
    SoundManager::Instance().PlaySound("MENU_SELECT");
    rewardedAdButton->SetActive(false);
    const bool hasRewards = AllCoins() > 0 || xpAmountToGive > 0 || fansAmountToGiveOrDecrease != 0;
    animationFinished = !hasRewards;
    ShowTotals(true);
    counting = AfterReal(REWARDS_ANIMATION_TIME, Bind([this] {
                             animationFinished = true;
                             CheckIfAllRewardsWereGiven();
                         }));
    Pay();
}

void ResultPopup::Pay() {
    patience = AfterReal(PATIENCE, Bind([this] { OfferRetry(); }));
    if (!PaidGames::Pay(results, AllCoins(),
                        Bind([this](Player::Payment payment) { PaymentEnded(payment); })))
        PaymentEnded(Player::Payment::CAME_BEFORE);
}

void ResultPopup::PaymentEnded(Player::Payment payment) {
    if (payment == Player::Payment::WAITS)
        return OfferRetry();
    patience.Stop();
    hasArrived = true;
    CheckIfAllRewardsWereGiven();
}

void ResultPopup::CheckIfAllRewardsWereGiven() {
    if (!object->IsActive() || !animationFinished || !hasArrived)
        return;
    counting.Stop();
    PlayerProfile::Instance().UpdateProfile();
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    Close();
}

// What is owed arrives by itself, so the player may leave.
void ResultPopup::OfferRetry() {
    button->SetActive(false);
    loadingIndicator->SetActive(false);
    failedPayment->SetActive(true);
    closeAfterFailure->SetActive(true);
}

void ResultPopup::Retry() {
    failedPayment->SetActive(false);
    closeAfterFailure->SetActive(false);
    loadingIndicator->SetActive(true);
    patience = AfterReal(PATIENCE, Bind([this] { OfferRetry(); }));
    Player::Owe({PaidGames::NameOf(results.RivalReference->MatchData)},
                Bind([this](Player::Payment payment) { PaymentEnded(payment); }));
}

void ResultPopup::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        closeAfterFailure->IsActive() ? Close() : CustomClose();
}

} // namespace Kwy
