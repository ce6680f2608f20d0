#include "career/OpenResults.h"
#include "engine/Widgets.h"

#include "ReachedStage.h"
#include "StartedGame.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/LocalizationManager.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/DailyRewards.h"
#include "rewards/Wheel.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

bool IsPopupOpen() {
    const auto popup = ModalManager::Find<CareerResultsPopup>();
    return popup && popup->WasShown();
}

struct Belongings {
    int stars, coins, experience, stamina, bikeParts;
    bool operator==(const Belongings&) const = default;
};

std::ostream& operator<<(std::ostream& out, const Belongings& b) {
    return out << b.stars << " stars, " << b.coins << " coins, " << b.experience << " experience, "
               << b.stamina << " stamina, " << b.bikeParts << " parts";
}

Belongings Count() {
    return {Career().GetStarsAmount(), PlayerInventory::Instance().SoftCurrencyAmount(),
            PlayerState().XP(), PlayerState().TourTickets(),
            BikeManager::Instance().GetTotalAmountOfBikeParts()};
}

// Claims the reward in each popup that opens, until none has come for a while.
void TakeAll(StartedGame& game) {
    for (int quiet = 0; quiet < 6; ++quiet) {
        game.Step(1);
        for (const char* id : {"hideRankings", "claimButtonReference", "button"})
            if (const Object* found = game.TheApp().ById(id); found && found->IsActive()) {
                game.Tap(id);
                quiet = 0;
            }
    }
}

enum class Cut {
    NEVER,
    RECORDED,
    PUSHED,
    LOADING,
    MENU,
    POPUP,
    VIDEO,
    OWED,
    SENT,
    ANSWER_LOST,
    LEVEL_UP,
    CLOSED,
    RACE_PAID
};

constexpr double SAVED = 3.0 / 64; // the disk has a frame's changes two frames later

// He rides the last stage of a race for two stars, which also brings a new level. `cut` says at
// which moment the game dies before he has all rewards.
Belongings RideAndTakeReward(Cut cut) {
    StartedGame game;
    game.afterFrame = StartedGame::DrawNoCoins;
    PlayerProfile::Instance().SetDayOfLastDailyReward(DailyRewards::GetCurrentDay(), true);
    // Each start reads the rider event before the career, whose stages that event uses.
    MultiplayerState().UpdateCyclistEventData();
    PlayerProfile::Instance().SaveMultiplayerStateData({}, true);
    ReachStage(1, 1001, 5, 3);
    PlayerState().SetXP(PlayerState().XPNeededForNextLevel() - 1);
    const auto dies = [&](Cut moment) {
        if (cut != moment)
            return;
        game.Step(SAVED);
        game.KillAndStart();
    };
    FinishStage(8);
    dies(Cut::RECORDED);
    game.Step(1);
    dies(Cut::PUSHED);
    game.TheApp().LoadScene("MainMenu");
    dies(Cut::LOADING);
    game.Step(0.5);
    dies(Cut::MENU);
    game.WaitUntil(IsPopupOpen);
    dies(Cut::POPUP);
    game.WaitUntil(IsPopupOpen);
    ModalManager::Find<CareerResultsPopup>()->OnRewardedVideoWatched();
    dies(Cut::VIDEO);
    game.WaitUntil(IsPopupOpen);
    game.Step(2);
    ModalManager::Find<CareerResultsPopup>()->OnRewardedVideoWatched();
    if (cut == Cut::ANSWER_LOST)
        game.Backend()->AddFault({LocalBackend::FaultKind::ANSWER_LOST, 1, "/inventory/modify"});
    game.Tap("hideRankings"); // the rankings of the race, which ended with this stage
    game.Tap("button");
    dies(Cut::OWED);
    game.Frame();
    dies(Cut::SENT);
    game.Step(1);
    dies(Cut::ANSWER_LOST);
    dies(Cut::LEVEL_UP);
    TakeAll(game);
    dies(Cut::CLOSED);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_FALSE(OpenResults::Next());
    Career().GetCompetition(1, 1001)->ClaimCompetitionRewards({});
    game.Frame();
    dies(Cut::RACE_PAID);
    TakeAll(game);
    return Count();
}

TEST(OpenResults, PayOnceWheneverTheGameDies) {
    const Belongings undisturbed = RideAndTakeReward(Cut::NEVER);
    EXPECT_EQ(undisturbed.stars, 4 * 3 + 2);
    EXPECT_GT(undisturbed.experience, 0);
    for (Cut cut = Cut::RECORDED; cut <= Cut::RACE_PAID; cut = Cut(int(cut) + 1)) {
        SCOPED_TRACE(int(cut));
        EXPECT_EQ(RideAndTakeReward(cut), undisturbed);
    }
}

// If the backend does not answer, the player can try again or leave.
TEST(OpenResults, OfferAnotherTryAndPayOnce) {
    StartedGame game;
    FinishStage(8);
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil(IsPopupOpen);
    game.Step(2);
    game.Tap("hideRankings");
    const Belongings before = Count();
    game.Backend()->AddFault({LocalBackend::FaultKind::ANSWER_LOST, 3, "/inventory/modify"});
    game.Tap("button");
    game.Step(6);
    EXPECT_TRUE(game.Find("failedPayment").IsActive());
    EXPECT_TRUE(game.Find("closeAfterFailure").IsActive());
    game.Tap("retryButton");
    game.Step(60);
    TakeAll(game);
    EXPECT_FALSE(IsPopupOpen());
    const int paid = Count().coins - before.coins;
    EXPECT_GT(paid, 0);
    game.KillAndStart();
    TakeAll(game);
    EXPECT_EQ(Count().coins - before.coins, paid);
}

// The winner is shown even if the last stage itself has won nothing. After that comes advice for
// the stage, unless the player has won it.
TEST(OpenResults, TellWhoHasWonTheRaceAfterItsLastStage) {
    constexpr struct {
        int place; // in the last stage
        bool isLost;
    } CASES[] = {{1, false}, {10, false}, {10, true}, {90, false}, {90, true}};
    for (const auto& c : CASES) {
        SCOPED_TRACE(fmt::format("place {}, lost {}", c.place, c.isLost));
        StartedGame game;
        FinishStage(c.place);
        CompetitionStateData& race = *Career().GetCurrentCompetition();
        for (const CyclistDataPtr& rider : race.TourCyclists()) {
            const bool isHis = rider->TeamData.lock() == race.PlayerTeam;
            AddRankingValues(*race.EtapesDataList.back(), *rider, isHis == c.isLost ? 2000 : 1000,
                             0, 0);
        }
        game.TheApp().LoadScene("MainMenu");
        game.WaitUntil(IsPopupOpen);
        game.Step(1);
        EXPECT_TRUE(game.Find("rankingsPanel").IsActive());
        const std::string said = game.Find<Text>("rankingsLabel").text;
        EXPECT_TRUE(said.find(" wins the tour") != std::string::npos) << said;
        EXPECT_EQ(race.TourCyclists().front()->TotalTime(), c.isLost ? 2000 : 1000);
        game.Tap("hideRankings");
        const std::string help = game.Find<Text>("helpLabel").text;
        EXPECT_NE(help, said);
        EXPECT_EQ(help.empty(), c.place == 1) << help;
    }
}

// The player closes the popup after the payment has failed. The rewards arrive by themselves when
// the menu opens with a connection.
TEST(OpenResults, PayLaterIfHeClosesAFailedPayment) {
    StartedGame game;
    FinishStage(8);
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil(IsPopupOpen);
    game.Step(2);
    game.Tap("hideRankings");
    const int before = Count().coins;
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 100, "/inventory/modify"});
    game.Tap("button");
    game.Step(6);
    game.Tap("closeAfterFailure");
    game.Step(1);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_EQ(Count().coins, before);
    game.Backend()->ClearFaults();
    game.TheApp().LoadScene("MainMenu");
    game.Step(100); // until the lost request has given up
    EXPECT_GT(Count().coins, before);
}

// The stages are the same in each season, but pay more. The results are shown one after the other.
TEST(OpenResults, PayTheSameStageOfAllSeasonsOnceEach) {
    StartedGame game;
    for (int season = 1; season <= 5; ++season) {
        ReachStage(season, 1001, 5, 3);
        FinishStage(8);
    }
    CareerResultsPopup::ShowNext();
    const EtapeStaticData& stage =
        *Career().GetCompetition(1, 1001)->EtapesDataList.back()->StaticData;
    int before = Count().coins, paid = 0;
    for (int season = 1; season <= 5; ++season) {
        game.WaitUntil(IsPopupOpen);
        const std::optional<OpenResult> next = OpenResults::Next();
        ASSERT_TRUE(next);
        EXPECT_EQ(next->Season, season);
        for (const BikePartItemReward& part : *next->Parts)
            EXPECT_EQ(part.Item->Rarity, stage.GetBikePartsRarity(season));
        game.Step(2);
        game.Tap("hideRankings");
        game.Tap("button");
        game.WaitUntil([] { return !IsPopupOpen(); });
        const int pays = Count().coins - std::exchange(before, Count().coins);
        EXPECT_GT(pays, std::exchange(paid, pays));
    }
    EXPECT_FALSE(OpenResults::Next());
}

// He has ridden an old stage once more, and the game ended before he saw the result.
TEST(OpenResults, LeaveAllElseToTheSeasonHeHasReached) {
    StartedGame game;
    ReachStage(5, 1001, 2, 3);
    game.Step(1);
    game.KillAndStart();
    const auto dayPays = [] {
        return GameDataManager::Instance().DailyRewardsList[0].softCurrency;
    };
    const int before = dayPays();
    Career().SelectedSeason = 1;
    Career().SelectedCompetition = 1001;
    FinishStage(8, 1);
    game.Step(1);
    game.KillAndStart();
    ASSERT_TRUE(OpenResults::Next());
    EXPECT_EQ(dayPays(), before);
    const CompetitionStatePtr race = Career().GetLastUnlockedCompetition();
    const int coins =
        race->GetLastUnlockedEtapeData()->StaticData->SoftCurrencyReward_FirstTry_3Star_Season5;
    EXPECT_EQ(Career().GetLastCompetitionRewardCoins(), coins);
    EXPECT_EQ(Wheel::QuantityOf(WoFRewardKwy(1, "C_SOFT", 1, 100, false)), coins);
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(20);
    EXPECT_FALSE(game.Find("careerButtonGlow").IsActive()) << "who has come far knows the career";
}

// He has left the first result unpaid, and its last answer arrives while he reads the next one.
TEST(OpenResults, HearOnlyOfTheirOwnPayment) {
    StartedGame game;
    for (const int season : {1, 2}) {
        ReachStage(season, 1001, 5, 3);
        FinishStage(8);
    }
    CareerResultsPopup::ShowNext();
    game.WaitUntil(IsPopupOpen);
    game.Step(2);
    game.Tap("hideRankings");
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/inventory/modify"});
    game.Tap("button");
    game.Step(6);
    game.Tap("closeAfterFailure");
    game.Step(2);
    ASSERT_TRUE(IsPopupOpen());
    game.Expect("Can't connect to server");
    game.Step(100);
    EXPECT_TRUE(game.Find("button").IsActive());
    EXPECT_FALSE(game.Find("failedPayment").IsActive());
}

// A race against others is paid for at START, a stage of the career when it ends or he leaves it.
TEST(OpenResults, GiveBackTheStaminaOfARaceThatNeverBegan) {
    using Happens = void (*)();
    const Value against = Value::Object({{"Mode", "None"}});
    const Value cup = Value::Object({{"Mode", MultiplayerStateData::COMPETITION_EVENT}});
    const Value hunt = Value::Object({{"Mode", MultiplayerStateData::PACK_EVENT}});
    const Value clan = Value::Object({{"Mode", MultiplayerStateData::CLAN_EVENT}});
    struct Case {
        const char* what;
        Value counted;
        Happens happens;
        int cost;
        const char* told;          // the text that he is told; empty: none
        bool isAfterPause = false; // when the backend has not yet told the time
    };
    const Case cases[] = {
        {"the game dies on the way to the start", {}, [] {}, 0, ""},
        {"right after a pause", {}, [] {}, 0, "", true},
        {"the game dies under way", {}, &OpenResults::RaceBegan, 0, "ID_STAGE_CUT_OFF_DESC"},
        {"the player leaves the stage", {}, &OpenResults::StageLeft, 2, ""},
        {"the stage is over", {}, [] { FinishStage(1); }, 2, ""},
        {"the game dies in a race against others", against, &OpenResults::RaceBegan, 2,
         "ID_RACE_CUT_OFF_DESC"},
        {"the game dies in a cup", cup, &OpenResults::RaceBegan, 2, "ID_RACE_CUT_OFF_AGAIN"},
        {"the game dies in a pack hunt", hunt, &OpenResults::RaceBegan, 2, "ID_RACE_CUT_OFF_AGAIN"},
        {"the game dies in a team's first race for its clan", clan, &OpenResults::RaceBegan, 2,
         "ID_RACE_CUT_OFF_DESC"},
        {"the game dies in the race after a victory", clan,
         [] {
             ClanEventDataPlayer::Current().LastRaceWon = true;
             OpenResults::RaceBegan();
         },
         2, "ID_RACE_CUT_OFF_AGAIN"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        StartedGame game;
        game.Step(1);
        ReachStage(1, 1001, 2, 0);
        const int before = PlayerState().TourTickets();
        ServerTime::SetIsUpdated(!c.isAfterPause);
        OpenResults::RaceLaunched(2, c.counted);
        PlayerState().ConsumeTourTicket(2, true);
        c.happens();
        game.Step(SAVED);
        game.KillAndStart();
        game.Step(1);
        EXPECT_EQ(PlayerState().TourTickets(), before - c.cost);
        const auto popup = ScreenManager::Instance()->InfoModal();
        const bool isTold = popup && popup->object->IsActive();
        EXPECT_EQ(isTold ? popup->object->ById("Description")->Get<Text>()->text : "",
                  *c.told ? Localized(c.told) : "");
    }
}

} // namespace
} // namespace Kwy
