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

void ResultPopup::Wire(Wiring& w) {
    PaidResultPopup::Wire(w);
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
         confetti, winner);
}

void ResultPopup::Setup(HeadToHeadMatchResultsData newResults) {
    results = std::move(newResults);
    BeginAnew();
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

    OfferVideo(softAmountToGive > 0);
    // The duel has run out, and its last result was paid before. So the popup would show nothing
    // new.
    if (results.IsExpired && softAmountToGive < 1 && xpAmountToGive < 1 &&
        fansAmountToGiveOrDecrease == 0) {
        PaidGames::Note(results.RivalReference->MatchData);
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

void ResultPopup::OnRewardedVideoWatched() {
    const int factor = AdsManager::Instance().GetRewardedAdsRewardsMultiplier();
    softAmountToGive *= factor;
    softExtraToGive *= factor;
    ShowRewards();
    CustomClose();
}

void ResultPopup::CustomClose() {
    if (continueClicked)
        EndAnimation();
    else
        PaidResultPopup::CustomClose();
}

void ResultPopup::GiveResultRewards() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ShowTotals(true);
    const bool hasRewards = AllCoins() > 0 || xpAmountToGive > 0 || fansAmountToGiveOrDecrease != 0;
    WaitForAnimation(hasRewards ? REWARDS_ANIMATION_TIME : 0);
    Pay(PaidGames::Settle(results, AllCoins()));
}

void ResultPopup::Finish() {
    PlayerProfile::Instance().UpdateProfile();
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    PaidResultPopup::Finish();
}

} // namespace Kwy
