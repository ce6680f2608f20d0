#include "GiveItems.h"
#include "StartedGame.h"
#include "career/ReachedStage.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "player/LevelUpModalController.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

bool IsPopupOpen() {
    const auto popup = ModalManager::Find<LevelUpModalController>();
    return popup && popup->WasShown();
}

void ReachLevel(int level) {
    PlayerState().GrantXP(GameDataManager::Instance().LevelStaticData.ExpRequiredForNextLevel.at(
                              std::size_t(level) - 2) -
                          PlayerState().XP());
}

int CoinsOfLevels(int from, int to) {
    int coins = 0;
    for (int level = from; level <= to; ++level)
        coins +=
            GameDataManager::Instance().LevelStaticData.GetSoftCurrencyRewardForLevel(level - 1);
    return coins;
}

// In a tunnel he taps again and again, and then the battery dies.
TEST(LevelUp, PaysOnceAfterALostConnectionAndADeath) {
    StartedGame game;
    const int before = PlayerInventory::Instance().SoftCurrencyAmount();
    game.Backend()->AddFault({LocalBackend::FaultKind::ANSWER_LOST, 1'000'000, "/inventory"});
    ReachLevel(3);
    game.WaitUntil(IsPopupOpen);
    game.Step(1);
    for (int tap = 0; tap < 5; ++tap) {
        game.Tap("claimButtonReference");
        game.Step(0.2);
    }
    game.KillAndStart();
    game.Backend()->ClearFaults();
    game.Step(10);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), before + CoinsOfLevels(2, 3));
}

// Two levels come while he reads something else: he is told of both at once, and only once.
TEST(LevelUp, WaitsForItsTurn) {
    StartedGame game;
    const int before = PlayerInventory::Instance().SoftCurrencyAmount();
    const auto other = ModalManager::Find<GenericConfirmationPopup>();
    other->Open();
    ReachLevel(2);
    ReachLevel(3);
    game.Step(2);
    EXPECT_FALSE(IsPopupOpen());
    other->Close();
    game.WaitUntil(IsPopupOpen);
    game.Step(1);
    game.Tap("claimButtonReference");
    game.Step(5);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), before + CoinsOfLevels(2, 3));
}

TEST(LevelUp, NamesWhatOpens) {
    StartedGame game;
    const auto read = [&](int level) {
        ReachLevel(level);
        game.WaitUntil(IsPopupOpen);
        const std::string text = game.Find<Text>("opensLabel").text;
        game.Step(1);
        game.Tap("claimButtonReference");
        game.WaitUntil([] { return !IsPopupOpen(); });
        return text;
    };
    EXPECT_EQ(read(4), "New: SCOUTING OFFICE, FAN SHOP, ACADEMY"); // three levels at once
    EXPECT_EQ(read(5), "New: EVENTS, BIKE HALL");
    EXPECT_EQ(read(6), "New: LEAGUES, CLAN");
    EXPECT_EQ(read(7), Localized("ID_LEVEL_UP_TEXT"));
}

// He has bought the team that the fifth level pays, but not that of the tenth.
TEST(LevelUp, PromisesNoTeamThatHeHasAlready) {
    StartedGame game;
    GiveItems({{"TeamSlot_2", 1}}, {});
    game.WaitUntil([] { return PlayerState().LastUnlockedTeamSlot() == 2; });
    for (const int level : {5, 10}) {
        SCOPED_TRACE(level);
        ReachLevel(level);
        game.WaitUntil(IsPopupOpen);
        EXPECT_EQ(game.Find("teamSlot").IsActive(), level == 10);
        game.Step(1);
        game.Tap("claimButtonReference");
        game.WaitUntil([] { return !IsPopupOpen(); });
        EXPECT_EQ(PlayerState().LastUnlockedTeamSlot(), level == 10 ? 3 : 2);
    }
}

// Both the level and the race's finish were reached before the battery died.
TEST(LevelUp, FollowsTheResultOfTheRace) {
    StartedGame game;
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1'000'000, "/inventory"});
    ReachLevel(2);
    FinishStage(8);
    game.Step(0.1);
    game.KillAndStart();
    game.Backend()->ClearFaults();
    const auto isResultOpen = [] {
        const auto popup = ModalManager::Find<AbstractModalController>("CareerResultsPopup");
        return popup && popup->WasShown();
    };
    game.WaitUntil(isResultOpen);
    EXPECT_FALSE(IsPopupOpen());
    game.Step(2);
    game.Tap("hideRankings");
    game.Tap("button");
    game.WaitUntil(IsPopupOpen);
    EXPECT_FALSE(isResultOpen());
}

// A second level comes while the first one is paid: the popup stays until both are claimed.
TEST(LevelUp, WaitsForTheSecondLevelToo) {
    StartedGame game;
    const int before = PlayerInventory::Instance().SoftCurrencyAmount();
    ReachLevel(2);
    game.WaitUntil(IsPopupOpen);
    game.Step(1);
    game.Tap("claimButtonReference");
    ReachLevel(3);
    game.Step(5);
    EXPECT_TRUE(IsPopupOpen());
    EXPECT_EQ(PlayerState().LevelsToClaim(), 1);
    game.Tap("claimButtonReference");
    game.Step(5);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), before + CoinsOfLevels(2, 3));
}

// A level refills his stamina. While he leaves the popup open for hours, it refills by itself.
TEST(LevelUp, PromisesTheStaminaThatItGives) {
    StartedGame game;
    GameDataManager::Instance().LevelStaticData.ShouldFullStaminaRefillHappen[0] = true;
    const int most = GameDataManager::Instance().TourTicketStaticData.MaxTickets;
    PlayerState().SetTourTickets(most - 3);
    ReachLevel(2);
    game.WaitUntil(IsPopupOpen);
    EXPECT_EQ(game.Find<Text>("staminaRewardLabel").text, "+3");
    PlayerState().SetTourTickets(most - 1);
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("staminaRewardLabel").text, "+1");
    PlayerState().SetTourTickets(most);
    game.Step(1);
    EXPECT_FALSE(game.Find("staminaReward").IsActive());
}

} // namespace
} // namespace Kwy
