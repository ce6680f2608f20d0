#include "BeginsAnew.h"
#include "StartedGame.h"
#include "TapTwice.h"
#include "backend/TestClient.h"
#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/BoardList.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/Unsent.h"
#include "online/PlayerSide.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/ResultScreen.h"
#include "rewards/PlayerDailyTasks.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/GenericPopups.h"

#include <set>

namespace Kwy {
namespace {

class Contestant : public StartedGame {
public:
    Contestant() { PlayerState().GrantXP(600); }

    void ClosePopups() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && popup->HoldsBack())
                popup->onConfirm();
    }
    void Show(const char* screen) {
        for (int look = 0; look < 8; ++look) {
            Step(0.5);
            ClosePopups();
        }
        KWYScreenManager::Instance()->GoTo(screen);
        Step(2);
    }
    void WaitForStart() {
        WaitUntil([] { return GameplayController::Instance() != nullptr; });
        WaitUntil([this] { return Find<Button>("StartButton").interactable; });
    }
    // Rides the race to its end in fast motion, whoever wins it.
    void Ride(const std::function<void()>& onTheRoad = [] {}) {
        WaitForStart();
        Tap("StartButton");
        onTheRoad();
        SetTimeScale(60);
        WaitUntil(
            [] {
                const ResultScreen* result = GameplayUI::Instance()->ResultScreen.Get();
                return result && result->object->ById("ContinueButton")->IsActive();
            },
            600);
        SetTimeScale(1);
        Step(1);
        Tap("ContinueButton");
        WaitUntil([] { return KWYScreenManager::Instance() != nullptr; });
    }
    void WaitForMessage(const char* text) {
        WaitUntil([&] {
            ClosePopups();
            const auto message = KWYScreenManager::Instance()->DisappearingMessageModal();
            const Text* shown = message && message->object->IsActive()
                                    ? message->object->ById("Message")->Get<Text>()
                                    : nullptr;
            return shown && shown->text == Localized(text);
        });
    }
};

} // namespace

// His point can't be sent without a network. It survives a crash, and then counts once.
TEST(Contest, KeepsPointsThatWereNotSent) {
    Contestant game;
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const auto record = [] {
        return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
    };
    game.WaitUntil([&] { return record() && record()->Rank() > 0; });
    EXPECT_EQ(record()->Score(), 0);
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
    record()->SubmitScores(1);
    MultiplayerState().SaveToProfile();
    game.Step(1);
    game.KillAndLaunch();
    game.Backend()->ClearFaults();
    game.KillAndStart();
    game.Show(KWYScreenManager::DailyChallengeScreen);
    game.WaitUntil(
        [&] { return record() && record()->Board.score && record()->Board.score->Value; });
    game.Step(5);
    EXPECT_EQ(record()->Score(), 1);
}

// His points so far are unknown, and the game restarts while the new one is sent.
TEST(Contest, CountsAPointOnceThoughTheGameBeginsAnew) {
    Contestant game;
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const auto record = [] {
        return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
    };
    game.WaitUntil([&] { return record() && record()->Rank() > 0; });
    record()->Board.Forget();
    record()->Board.Submit(1, record()->StaticData()->StartTime, record()->StaticData()->EndTime);
    game.Step(2);
    BeginAnew(game);
    Unsent::Send();
    game.WaitForScene("MainMenu");
    game.Show(KWYScreenManager::DailyChallengeScreen);
    game.WaitUntil([&] { return !Unsent::IsWaiting() && record() && record()->Rank() > 0; });
    EXPECT_EQ(record()->Score(), 1);
}

// He comes back on the next day, or after a summer without the game.
TEST(Contest, PaysTheFinalPlaceAndBeginsTheNextDay) {
    for (const int daysAway : {1, 50}) {
        SCOPED_TRACE(daysAway);
        Contestant game;
        game.Show(KWYScreenManager::DailyChallengeScreen);
        const auto record = [] {
            return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
        };
        game.WaitUntil([&] { return record() && record()->Rank() > 0; });
        const std::string today = record()->EventId();
        record()->SubmitScores(5);
        while (record()->CanLaunchStage())
            record()->CountStage(1); // he claims none of the rewards for it
        EXPECT_EQ(record()->Participations, record()->StaticData()->MaxParticipations);
        MultiplayerState().SaveToProfile();
        game.Step(2);
        game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(daysAway));
        game.KillAndStart();
        game.Step(1);
        game.ClosePopups();
        game.Step(1);
        EXPECT_EQ(game.Find<Text>("raceModesBadgeLabel").text,
                  std::to_string(Hub::CountBehind(KWYScreenManager::EventsScreen)));
        const auto isSeenBehindRace = [&game] {
            game.Tap("raceButton");
            game.Step(0.1);
            return game.Find("dailyButton").ById("badge")->IsActive();
        };
        EXPECT_TRUE(isSeenBehindRace());
        int coins = PlayerInventory::Instance().SoftCurrencyAmount();
        *EventsScreens::ScrollToDailyChallengeWindow = true;
        game.Backend()->AddFault(
            {.kind = LocalBackend::FaultKind::DELAY, .calls = 1000, .seconds = 5});
        game.Show(KWYScreenManager::EventsScreen);
        // No row is empty while the backend looks up his place.
        EXPECT_FALSE(game.Find<Button>("claimButton").interactable);
        EXPECT_FALSE(game.Find("prizes").IsActive());
        game.Backend()->ClearFaults();
        game.WaitUntil([&] { return game.Find<Button>("claimButton").interactable; });
        EXPECT_TRUE(game.Find("prizes").IsActive());
        coins += int(
            record()->RewardDataForRank(record()->Rank())->reward.ValueOr(Globals::SOFT_KEY, 0));
        int steps = 0;
        for (const ParticipationReward& step : record()->StaticData()->ParticipationRewards)
            steps += int(step.SoftCurrencyReward());
        EXPECT_GE(steps, Career().GetLastCompetitionRewardCoins());
        EXPECT_EQ(game.Find<Text>("stepCoins").text, std::to_string(steps));
        EXPECT_TRUE(game.Find("stepCoins").IsActive());
        coins += steps;
        game.Tap("claimButton");
        game.WaitUntil([&] { return PlayerInventory::Instance().SoftCurrencyAmount() == coins; });
        game.WaitUntil([&] { return record() && record()->EventId() != today; });
        EXPECT_FALSE(MultiplayerState().IsDailyChallengeOutdated());
        EXPECT_EQ(record()->Participations, 0);
        KWYScreenManager::Instance()->ToMainHub();
        game.Step(1);
        EXPECT_FALSE(isSeenBehindRace());
    }
}

constexpr struct {
    const char *screen, *rideButton, *cost;
    std::string_view section;
} CONTESTS[] = {{KWYScreenManager::DailyChallengeScreen, "dailyChallengeRide", "staminaCostLabel",
                 MultiplayerStateData::DAILY_CHALLENGE},
                {KWYScreenManager::WeeklyEventScreen, "RideButton", "staminaCost",
                 MultiplayerStateData::WEEKLY_EVENT}};

// Midnight passes while the page is open, or before he gets there from a task.
TEST(Contest, SellsNoRaceAfterItsEnd) {
    for (const auto& [screen, rideButton, cost, section] : CONTESTS) {
        SCOPED_TRACE(screen);
        Contestant game;
        game.Show(screen);
        if (const auto day = MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>())
            day->Participations = 1;
        if (const auto week = MultiplayerState().GetMultiEventData(TournamentType::STANDARD))
            week->StageParticipations = 1;
        game.SetDate(MultiplayerState().EndDate(section) + TimeSpan::FromMinutes(1));
        game.Step(2);
        const int tickets = PlayerState().TourTickets();
        game.Tap(rideButton);
        game.Step(1);
        EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::EventsScreen));
        EXPECT_FALSE(game.Find("goButton").IsActive());
        EXPECT_EQ(PlayerState().TourTickets(), tickets);
        if (section != MultiplayerStateData::DAILY_CHALLENGE)
            continue;

        PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
        tasks.TasksForDayHandled = DayOfYear(ServerTime::Now());
        tasks.CurrentDailyTasks = {
            {DailyTaskType::PLAY_X_DAILY_CHALLENGE, tasks.TasksForDayHandled, 1}};
        game.Show(KWYScreenManager::DailyTasksScreen);
        game.Tap("buttonObject");
        game.Step(1);
        EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::EventsScreen));
    }
}

TEST(Contest, BeginsAtOnceIfHeHasNotRiddenInTheLastOne) {
    for (const auto& [screen, rideButton, cost, section] : CONTESTS) {
        SCOPED_TRACE(screen);
        Contestant game;
        game.Show(screen);
        const std::string last = MultiplayerState().FindRecord(section)->EventId();
        game.SetDate(MultiplayerState().EndDate(section) + TimeSpan::FromMinutes(1));
        game.Show(KWYScreenManager::MainScreen);
        game.Show(screen);
        EXPECT_FALSE(MultiplayerState().IsOver(section));
        EXPECT_NE(MultiplayerState().FindRecord(section)->EventId(), last);
        const int tickets = PlayerState().TourTickets();
        const int price = std::stoi(game.Find<Text>(cost).text);
        TapInOneFrame(game, {rideButton, rideButton});
        game.WaitForStart();
        EXPECT_EQ(PlayerState().TourTickets(), tickets - price);
    }
}

// He looks at a race of the week that he has not ridden, on its page or its window, when the next
// week begins. Then he sees that week's race, not a mixture of both.
TEST(Contest, ShowsTheNextWeekAtOnceIfHeHasNotRidden) {
    for (const char* screen :
         {KWYScreenManager::WeeklyEventScreen, KWYScreenManager::EventsScreen}) {
        SCOPED_TRACE(screen);
        Contestant game;
        *EventsScreens::ScrollToWeeklyEventWindow = true;
        game.Show(screen);
        const std::string last = game.Find<Text>("eventNameLabel").text;
        game.SetDate(MultiplayerState().EndDate(MultiplayerStateData::WEEKLY_EVENT) +
                     TimeSpan::FromMinutes(1));
        game.Step(3);
        const auto week = MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
        const std::string name = Localized(week->StaticData()->EventName);
        EXPECT_EQ(UpperCase(game.Find<Text>("eventNameLabel").text), UpperCase(name));
        EXPECT_NE(game.Find<Text>("eventNameLabel").text, last);
    }
}

// Neither turning back nor ending the game changes the number of his opponents. The next race draws
// a new one.
TEST(Contest, HasAsManyOpponentsHoweverOftenHeTurnsBack) {
    Contestant game;
    std::set<std::size_t> ofFirst, ofAll;
    const auto opponents = [] { return MultiplayerState().CurrentMultiplayerOpponents.size(); };
    for (int start = 0; start < 6; ++start) {
        game.Show(KWYScreenManager::DailyChallengeScreen);
        game.Tap("dailyChallengeRide");
        game.WaitForStart();
        ofFirst.insert(opponents());
        game.Back();
        game.WaitForScene("MainMenu");
        if (start % 2 == 1)
            game.KillAndStart();
    }
    EXPECT_EQ(ofFirst.size(), 1u);
    for (int race = 1; race <= 10; ++race) {
        MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>()->Participations = race;
        MultiplayerState().GetOpponents(500, false, true);
        game.WaitUntil([] { return MultiplayerState().HasSoughtOpponents; });
        ofAll.insert(opponents());
    }
    EXPECT_GT(ofAll.size(), 1u);
}

// His own team is below the list, unless it is in view there. Until its place is known, that row is
// hidden.
TEST(Contest, ShowsHisTeamOnce) {
    Contestant game;
    game.Backend()->AddFault({.kind = LocalBackend::FaultKind::DELAY, .calls = 1000, .seconds = 5});
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const Object& own = game.Find("playerRank");
    EXPECT_FALSE(own.IsActive());
    game.Backend()->ClearFaults();
    game.WaitUntil([&own] { return own.IsActive(); });
    game.WaitUntil([&game] { return !game.Find("emptyMessage").IsActive(); });
    game.Step(1);
    ScrollView& list = *game.Find("ranking").Find<ScrollView>();
    std::string seen;
    for (float height = 1; height >= 0; height -= 0.02f) {
        list.SetNormalisedPosition({0, height});
        game.Step(0.1);
        if (const char state = own.IsActive() ? '+' : '-'; !seen.ends_with(state))
            seen += state;
    }
    EXPECT_EQ(seen, "+-") << "whoever has not won yet comes last";
}

// All tries to read it fail, and he stays on the page.
TEST(Contest, ReadsItsRankingAgainAfterAFailure) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    game.Backend()->AddFault({LocalBackend::FaultKind::BUSY, 6, "/scores"});
    game.Expect("Server is busy");
    game.Tap("nextButton");
    game.Step(1);
    EXPECT_TRUE(game.Find("emptyMessage").IsActive());
    game.WaitUntil([&game] { return !game.Find("emptyMessage").IsActive(); });
}

// Each failure opens a popup, so it asks less and less often.
TEST(Contest, AsksSeldomForARankingThatIsRefused) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    int refused = 0;
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        if (!request.target.starts_with("/scores"))
            return game.Backend()->Handle(request);
        ++refused;
        return LocalBackend::Response{400, {}, "{}"};
    });
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    game.Tap("nextButton");
    game.Step(300);
    Log::SetPlace(strict);
    EXPECT_GT(refused, 3);
    EXPECT_LT(refused, 30);
}

// The ranking of teams has no jersey.
TEST(Contest, ShowsNoEmptyPictureOnADayOfTeams) {
    Contestant game;
    for (DailyChallengeStaticData& day : GameDataManager::Instance().DailyChallengesStaticDataList)
        day.JerseyType = JerseyType::TEAM_JERSEY;
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const Object& screen =
        *KWYScreenManager::Instance()->getScreen(KWYScreenManager::DailyChallengeScreen)->object;
    EXPECT_FALSE(screen.ById("jerseyImage")->IsActive());
}

// A ranking that the backend does not know would keep all duels waiting.
TEST(Contest, DropsPointsForAMissingRanking) {
    Contestant game;
    Unsent::AddPoints("LB_OF_LAST_YEAR", 3, 1, ServerTime::Now() + TimeSpan::FromDays(1));
    Unsent::Send();
    game.Step(3);
    EXPECT_FALSE(Unsent::IsWaiting());
}

// Without a network he meets players whom the game knows already, and invented ones.
TEST(Contest, FindsOpponentsWithoutANetwork) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    game.WaitUntil([] {
        return MultiplayerState().GetMultiEventData(TournamentType::STANDARD)->WereAllRead();
    });
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
    game.Tap("RideButton");
    game.WaitForStart();
    EXPECT_GE(MultiplayerState().CurrentMultiplayerOpponents.size(), 20);
    game.Backend()->ClearFaults();
}

// A race of a single day may have the same id as the race of the week.
TEST(Contest, PaysEachKindByItself) {
    Contestant game;
    MultiplayerStateData& state = MultiplayerState();
    GameDataManager::Instance().OneDayEventsStaticDataList = {
        *state.GetCurrentEvent(TournamentType::STANDARD)};
    int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    for (const auto kind : {TournamentType::STANDARD, TournamentType::ONE_DAY_EVENT}) {
        state.StartEvent(kind);
        const auto record = state.GetMultiEventData(kind);
        while (record->CanLaunchStage())
            record->CountStage(1);
        EXPECT_EQ(record->StageParticipations, record->StaticData()->MaxStageParticipations);
        record->ClaimParticipationReward();
        for (const ParticipationReward& step : record->StaticData()->ParticipationRewards) {
            EXPECT_GE(step.SoftCurrencyReward(), Career().GetLastCompetitionRewardCoins());
            coins += step.SoftCurrencyReward();
        }
    }
    game.Step(5);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
}

// The player comes back when the week is over.
TEST(Contest, PaysTheWeeksPlaces) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    const auto record = [] {
        return MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
    };
    game.WaitUntil([&] { return record() && record()->WereAllRead(); });
    while (record()->CanLaunchStage())
        record()->CountStage(1); // he claims none of the rewards for it
    const int races = record()->StageParticipations;
    record()->SubmitScores(races, 20 * races, 10 * races);
    MultiplayerState().SaveToProfile();
    game.Step(2);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(7));
    game.KillAndStart();
    EXPECT_EQ(record()->StageParticipations, races);
    *EventsScreens::ScrollToWeeklyEventWindow = true;
    game.Show(KWYScreenManager::EventsScreen);
    game.WaitUntil([&] { return game.Find<Button>("claimButton").interactable; });
    int coins = 0;
    for (const JerseyType jersey : CONTEST_JERSEYS)
        if (const auto* tier = record()->TierWon(jersey))
            coins += int(tier->reward.ValueOr(Globals::SOFT_KEY, 0));
    EXPECT_GT(coins, 0);
    for (const ParticipationReward& step : record()->StaticData()->ParticipationRewards)
        coins += int(step.SoftCurrencyReward());
    coins += PlayerInventory::Instance().SoftCurrencyAmount();
    game.Tap("claimButton");
    game.WaitUntil([&] { return PlayerInventory::Instance().SoftCurrencyAmount() == coins; });
}

TEST(Contest, RidesTheRaceOfTheWeek) {
    Contestant game;
    game.Show(KWYScreenManager::WeeklyEventScreen);
    const auto record = [] {
        return MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
    };
    game.WaitUntil([&] { return record() && record()->WereAllRead(); });
    game.WaitUntil([&] { return game.Find<Text>("rankLabel").text.starts_with("121"); });
    game.Tap("RideButton");
    game.Ride();
    EXPECT_EQ(record()->StageParticipations, 1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::WeeklyEventScreen));

    // Without a network he is told that nothing is lost.
    game.Show(KWYScreenManager::WeeklyEventScreen);
    game.Tap("RideButton");
    game.Ride([&] {
        *Hub::IS_QUIET = false;
        for (const char* path : {"/leaderboards", "/scores"})
            game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, path});
    });
    game.WaitForMessage("ID_EVENT_SENT_LATER");
    game.Backend()->ClearFaults();
    const int victories = record()->Yellow.Value(), sprintPoints = record()->Green.Value();

    // The event ends while he rides. This race comes too late, the earlier ones count.
    game.Show(KWYScreenManager::WeeklyEventScreen);
    game.Tap("RideButton");
    game.Ride([&] { ServerTime::SetTime(ServerTime::UtcNow() + TimeSpan::FromDays(7)); });
    game.WaitForMessage("ID_EVENT_TOO_LATE");
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
    EXPECT_EQ(record()->Yellow.Value(), victories);
    EXPECT_EQ(record()->Green.Value(), sprintPoints);
}

// The disk is full, and the backend takes his point, but not his record. So the point must wait for
// the record: else he would ride the forgotten race again and get it twice.
TEST(Contest, CountsNoRaceWithoutItsRecord) {
    for (const bool isRemembered : {false, true}) {
        SCOPED_TRACE(isRemembered);
        Contestant game;
        game.Show(KWYScreenManager::DailyChallengeScreen);
        const auto record = [] {
            return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
        };
        game.WaitUntil([&] { return record() && record()->Rank() > 0; });
        game.Phone().facts->diskIsFull = true;
        if (!isRemembered)
            game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/profiles"});
        record()->CountStage(1);
        record()->SubmitScores(1);
        game.Step(5);
        game.Phone().facts->diskIsFull = false;
        game.Backend()->ClearFaults();
        game.KillAndStart();
        game.Show(KWYScreenManager::DailyChallengeScreen);
        game.WaitUntil([&] { return record() && record()->Board.wasRead; });
        EXPECT_EQ(record()->Participations, isRemembered);
        EXPECT_EQ(record()->Score(), isRemembered);
    }
}

// His place may have changed between two requests, and a newer game may have more jerseys.
TEST(Boards, KnowHimByHisProfile) {
    StartedGame game;
    auto& jerseys = GameDataManager::Instance().JerseysStaticDataList;
    const int newest = int(jerseys.size()) + 1;
    jerseys.push_back(std::make_shared<JerseyStaticData>(*jerseys.front()));
    jerseys.back()->JerseyDataId = newest;
    const auto score = [](const std::string& profile, int rank, int jersey) {
        BoardList::Score score;
        score.ProfileId = profile;
        score.Rank = rank;
        score.Profile.emplace().Properties = Value::Object({{"Jersey", jersey}});
        return score;
    };
    const std::vector<BoardEntry> entries = FirstAndNeighbours(
        {score("somebody", 1, newest), score(PlayerSide::ProfileId(), 2, newest + 1)}, {});
    EXPECT_FALSE(entries[0].isOwn);
    EXPECT_TRUE(entries[1].isOwn);
    EXPECT_EQ(entries[0].jersey, newest);
    EXPECT_EQ(entries[1].jersey, -1) << "unknown";
}

} // namespace Kwy
