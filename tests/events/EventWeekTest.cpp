#include "StartedGame.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "localbackend/Backend.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/ResultScreen.h"
#include "runtime/ServerTime.h"
#include "team/CyclistData.h"
#include "ui/AbstractModalController.h"
#include "ui/widgets/GenericParticleFillEffect.h"

namespace Kwy {
namespace {

using State = MultiplayerStateData;

constexpr EventOutcome WON_ONCE{
    .won = true, .bestPlace = 1, .sprintPoints = 20, .mountainPoints = 20};

// A player who uses the screen. Only Win() gives him victories without a race.
class EventVisitor : public StartedGame {
public:
    EventVisitor() {
        PlayerState().SetXP(400); // events begin at level 5
        Step(4);
    }

    void ShowWindow(const PerRun<bool>& window) {
        *window = true;
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
        Step(3);
    }
    // Waits for the race, rides it, and goes back to the menu.
    void Ride(const std::function<void()>& onTheRoad = [] {}) {
        WaitUntil([] { return GameplayController::Instance() != nullptr; });
        WaitUntil([this] { return Find<Button>("StartButton").interactable; });
        Tap("StartButton");
        Step(1);
        onTheRoad();
        SetTimeScale(60);
        WaitUntil(
            [this] {
                if (KWYScreenManager::Instance())
                    return true;
                const ResultScreen* result =
                    GameplayUI::Instance() ? GameplayUI::Instance()->ResultScreen.Get() : nullptr;
                if (result && result->object->ById("ContinueButton")->IsActive()) {
                    SetTimeScale(1);
                    Step(1);
                    Tap("ContinueButton");
                }
                return false;
            },
            600);
        SetTimeScale(1);
        Step(4);
    }
    bool IsOn(const char* screen) { return KWYScreenManager::Instance()->IsCurrent(screen); }
    void Win(std::string_view section, int races) {
        for (int race = 0; race < races; ++race)
            FinishEventRace(section, WON_ONCE);
        Step(2);
    }
    void ClosePopups() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && popup->HoldsBack())
                popup->onConfirm();
        Step(1);
    }
    void PassDays(double days) {
        SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(days));
        Step(3);
    }
};

int Coins() {
    return PlayerInventory::Instance().SoftCurrencyAmount();
}

} // namespace

// From Thursday to Thursday: START, the race, its ranking, and a week later the pack.
TEST(EventWeek, AHuntIsOneTapAway) {
    EventVisitor game;
    game.ShowWindow(EventsScreens::ScrollToPackEventWindow);
    const auto hunt = [] { return MultiplayerState().CurrentPackEventData<PackEventData>(); };
    game.Tap("goThere");
    game.Ride();
    EXPECT_TRUE(game.IsOn(KWYScreenManager::EventsScreen));
    EXPECT_EQ(hunt()->NumberOfTries, 1);
    game.Tap("resultsRead");
    game.Win(State::PACK_EVENT, 3);
    game.PassDays(7);
    const int riders = int(PlayerInventory::Instance().GetOwnedCyclists().size());
    game.Tap("claimButton");
    game.Step(15);
    EXPECT_EQ(int(PlayerInventory::Instance().GetOwnedCyclists().size()), riders + 1);
}

// The workshop ends during his last race, which still counts.
TEST(EventWeek, AWorkshopClosesWhileTheLastRaceIsRidden) {
    EventVisitor game;
    game.ShowWindow(EventsScreens::ScrollToBikePartsEventWindow);
    const auto workshop = [] {
        return MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
    };
    game.Win(State::BIKE_PARTS_EVENT, 2);
    const std::string event = workshop()->EventId();
    game.Tap("goThere");
    game.Ride([&] {
        game.SetDate(MultiplayerState().EndDate(State::BIKE_PARTS_EVENT) +
                     TimeSpan::FromMinutes(1));
    });
    EXPECT_TRUE(game.IsOn(KWYScreenManager::EventsScreen));
    ASSERT_EQ(workshop()->EventId(), event);
    EXPECT_EQ(workshop()->NumberOfTries, 3);
    EXPECT_GT(workshop()->CurrentScore, 20);
    const int coins = Coins(), pays = workshop()->GetWonRewards()->SoftReward;
    game.Tap("claimButton");
    game.Step(10);
    EXPECT_EQ(Coins(), coins + pays);
}

// He opens a cup by its window and its screen, reaches a goal, and gets the rewards for his places
// at the end.
TEST(EventWeek, ACupPaysGoalAndPlaces) {
    EventVisitor game;
    *EventsScreens::CURRENT_CONTENT = 0;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    game.Step(3);
    game.Tap("buttonLabel");
    game.Step(4);
    ASSERT_TRUE(game.IsOn(KWYScreenManager::SpecialEventsScreen));
    const bool second = MultiplayerState().IsPlayingCompetitionEventSecondSlot;
    const auto cup = [second] {
        return MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    };
    game.Tap("goButton");
    game.Ride();
    ASSERT_TRUE(game.IsOn(KWYScreenManager::SpecialEventsScreen));
    game.Win(cup()->Section(), 4); // enough for a place among the first 50
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    game.Step(2);
    game.Tap("buttonLabel");
    game.Step(4);
    int coins = Coins();
    game.Tap("claimButton");
    game.Step(8);
    EXPECT_EQ(Coins(), coins + cup()->StaticData()->DailyGoalRewards[0].SoftCurrencyReward());

    game.ClosePopups(); // the one with the parts that the goal has paid
    game.PassDays(8);
    const std::string over = cup()->EventId();
    coins = Coins();
    game.Step(5);
    game.Tap("claimButton");
    game.Step(10);
    EXPECT_GT(Coins(), coins);
    EXPECT_TRUE(!cup() || cup()->EventId() != over);
}

// The cup ends while its page is open. He claims the rest of its goal, some parts, before his final
// places are known, and then what they have won him.
TEST(EventWeek, ACupFliesOnlyWhatAClaimPays) {
    EventVisitor game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = second;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    game.Step(4);
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    const auto claimFlies = [&game] {
        game.ClosePopups();
        game.Tap("claimButton");
        game.Step(0.5);
        return !game.TheApp().FindAll<GenericParticleObject>().empty();
    };
    game.Win(cup->Section(), 1);
    EXPECT_TRUE(claimFlies());
    game.Win(cup->Section(), 2);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "/leaderboards", 5});
    game.SetDate(cup->EndOfCompetition() + TimeSpan::FromMinutes(20));
    game.Step(2);
    EXPECT_FALSE(claimFlies());
    game.Backend()->ClearFaults();
    game.Step(30);
    EXPECT_TRUE(claimFlies());
}

// A stage of a cup ends while he is on its page, and the next one while he is on the hub. What
// comes then can be ridden at once, or as soon as he has claimed the goal of the last stage.
TEST(EventWeek, ACupGoesOnWithItsNextStageAtOnce) {
    for (const int victories : {0, 4}) {
        SCOPED_TRACE(victories);
        EventVisitor game;
        const auto isSecond = [] { return !MultiplayerState().CompetitionEventIsOngoing(false); };
        const auto running = [&] {
            return MultiplayerState().GetCurrentCompetitionEvent(isSecond());
        };
        while (running()->StageEventParam != 1)
            game.PassDays(1);
        const std::string_view section = State::Slot(isSecond());
        MultiplayerState().IsPlayingCompetitionEventSecondSlot = isSecond();
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
        game.Step(3);
        for (const bool isOnHub : {false, true}) {
            game.Win(section, victories);
            if (isOnHub)
                KWYScreenManager::Instance()->ToMainHub();
            game.SetDate(running()->EndTime + TimeSpan::FromMinutes(1));
            game.Step(4);
            if (isOnHub) {
                EXPECT_TRUE(game.Find<Text>("titleLabel").text.ends_with(running()->EndCity));
                KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
                game.Step(3);
            }
            game.ClosePopups();
            if (victories > 0) {
                game.Tap("claimButton");
                game.Step(8);
                game.ClosePopups(); // with the parts of the goal
            }
            EXPECT_TRUE(game.Find("goButton").IsActive());
            EXPECT_EQ(MultiplayerState().FindRecord(section)->EventId(), running()->EventID);
        }
    }
}

// A stage of a cup ends while he rides. He reads why his points don't count, and can ride the next
// stage.
TEST(EventWeek, ACupGoesOnAfterARaceThatCameTooLate) {
    EventVisitor game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    const auto running = [second] { return MultiplayerState().GetCurrentCompetitionEvent(second); };
    ASSERT_EQ(running()->StageEventParam, 1);
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = second;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    game.Step(3);
    game.Tap("goButton");
    game.Ride([&] { game.SetDate(running()->EndTime + TimeSpan::FromMinutes(1)); });
    ASSERT_TRUE(game.IsOn(KWYScreenManager::SpecialEventsScreen));
    EXPECT_EQ(game.Find<Text>("lateLabel").text, Localized("ID_EVENT_CUP_TOO_LATE"));
    if (game.Find("claimButton").IsActive()) { // he has won
        game.Tap("claimButton");
        game.Step(8);
    }
    EXPECT_TRUE(game.Find("goButton").IsActive());
    EXPECT_EQ(MultiplayerState().FindRecord(State::Slot(second))->EventId(), running()->EventID);
}

// Each victory brings teams with higher ratings to the next race, a lost race doesn't.
TEST(EventWeek, VictoriesInACupRaiseTheRatingsOfItsTeams) {
    EventVisitor game;
    State& state = MultiplayerState();
    const bool second = !state.CompetitionEventIsOngoing(false);
    state.UpdateCompetitionEventData(second);
    (second ? state.IsPlayingCompetitionEventSecondSlot : state.IsPlayingCompetitionEvent) = true;
    const auto cup = state.CurrentCompetitionEventData<CompetitionEventData>(second);
    const auto highest = [&state] { return state.GetOpponentTeamMinMaxRating(100).second; };
    const float first = highest();
    FinishEventRace(cup->Section(), {.bestPlace = 2});
    EXPECT_EQ(highest(), first);
    game.Win(cup->Section(), 2);
    EXPECT_GT(highest(), first);
}

// Only the ranking says that it can't be read. The cup can still be ridden.
TEST(EventWeek, ACupCanBeRiddenWithoutItsBoards) {
    EventVisitor game;
    game.Backend()->AddFault({LocalBackend::FaultKind::BUSY, 1000, "/leaderboards"});
    MultiplayerState().IsPlayingCompetitionEventSecondSlot =
        !MultiplayerState().CompetitionEventIsOngoing(false);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    for (int board = 0; board < 2; ++board) // the league's ranking is requested as well
        game.Expect("Server is busy");
    const auto isShown = [&game](const char* id) { return game.TheApp().ById(id)->IsActive(); };
    game.WaitUntil([&] { return isShown("retryButton"); }, 40);
    game.Step(10); // the other request fails, too
    EXPECT_TRUE(isShown("goButton"));
    game.Backend()->ClearFaults();
    game.ClosePopups();
    game.Tap("retryButton");
    game.Step(30);
    EXPECT_FALSE(isShown("retryButton"));
    EXPECT_TRUE(MultiplayerState()
                    .CurrentCompetitionEventData<CompetitionEventData>(
                        MultiplayerState().IsPlayingCompetitionEventSecondSlot)
                    ->WereAllRead());
}

// He claims two stages at once, and reads of both riders.
TEST(EventWeek, AllRidersOfAStarsStagesAreShown) {
    EventVisitor game;
    game.ShowWindow(EventsScreens::ScrollToCyclistEventWindow);
    game.Win(State::CYCLIST_EVENT, 2);
    game.ShowWindow(EventsScreens::ScrollToCyclistEventWindow);
    const auto& stages =
        *MultiplayerState().CurrentCyclistEventData<CyclistEventData>()->StaticData()->EtapesList;
    game.Tap("claimDue");
    game.Step(1);
    EXPECT_TRUE(game.Find("rightCardParent").IsActive());
    for (const int stage : {0, 1}) {
        const std::string name = FindCyclistStaticData(stages[stage]->RewardCyclistId)->Name;
        EXPECT_NE(game.Find<Text>("descriptionLabel").text.find(name), std::string::npos) << name;
    }
}

// A star rides in the team as a guest. The rider whom his stage brings joins it.
TEST(EventWeek, AClaimedStarRiderJoinsTheTeam) {
    EventVisitor game;
    game.ShowWindow(EventsScreens::ScrollToCyclistEventWindow);
    const auto event = [] {
        return MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
    };
    // The first stages bring another rider than the star whose card he sees.
    const CyclistPtr helper = FindCyclistStaticData(event()->GetNextStageToPlay()->RewardCyclistId);
    EXPECT_NE(game.Find<Text>("nextLabel").text.find(helper->Name), std::string::npos);
    game.Tap("playButton");
    game.Step(2);
    game.Tap("startButton");
    game.Step(2);
    game.Tap("rideButton");
    game.Ride();
    EXPECT_TRUE(game.IsOn(KWYScreenManager::EventsScreen));
    if (!event()->GetLastPassedStage())
        game.Win(State::CYCLIST_EVENT, 1);
    const int star = event()->GetLastPassedStage()->RewardCyclistId;
    game.ShowWindow(EventsScreens::ScrollToCyclistEventWindow);
    game.Tap("claimTap");
    game.Step(1);
    // The event ends while the popup with his reward is open.
    game.SetDate(MultiplayerState().EndDate(State::CYCLIST_EVENT) + TimeSpan::FromMinutes(1));
    game.Step(2);
    game.Tap("claimButton");
    game.Step(20);
    EXPECT_TRUE(PlayerInventory::Instance().GetOwnedCyclist(star));
}

} // namespace Kwy
