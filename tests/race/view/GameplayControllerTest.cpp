#include "race/view/GameplayController.h"

#include "OwnFolder.h"
#include "StartedGame.h"
#include "backend/TestClient.h"
#include "base/Formats.h"
#include "base/Value.h"
#include "career/CareerStateData.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/World.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/MultiplayerMode.h"
#include "online/SceneRedirector.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/DebugGD.h"
#include "rewards/PlayerDailyTasks.h"
#include "runtime/Globals.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

namespace Kwy {
namespace {

constexpr std::int64_t STAGE = 100102;
constexpr std::uint64_t SEED = 5;

std::vector<Vector2> PlacesOf(const Race& race) {
    std::vector<Vector2> places;
    for (const Cyclist* cyclist : race.Cyclists)
        places.push_back(cyclist->Position());
    return places;
}

GameplayController& StartRace(StartedGame& game) {
    GameplayController::Enter(SampleRace(STAGE, 1, SEED));
    game.WaitUntil([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->TheRace();
    });
    GameplayController& controller = *GameplayController::Instance();
    controller.StartGame();
    return controller;
}

// Whether the screen is kept bright.
bool StaysAwake(StartedGame& game) {
    const std::vector<std::string>& calls = game.PhoneCalls();
    const auto last = std::find_if(calls.rbegin(), calls.rend(), [](const std::string& call) {
        return call.starts_with("Device.SetNeverSleep");
    });
    return last != calls.rend() && last->ends_with("on");
}

TEST(GameplayController, ShowsTheSameRaceAtEachSpeedAndFrameRate) {
    StartedGame game;
    struct Case {
        float speed;
        double frame;
    };
    for (const Case& c : {Case{1, 1.0 / 16}, Case{12, 1.0 / 64}}) {
        SCOPED_TRACE(c.speed);
        GameplayController& controller = StartRace(game);
        const Race& shown = *controller.TheRace();
        controller.SetFastForwardingSpeed(c.speed);
        while (shown.StepsDone() < 500)
            game.Frame(c.frame);

        Race unseen(SampleRace(STAGE, 1, SEED));
        while (unseen.StepsDone() < shown.StepsDone())
            unseen.Step();
        EXPECT_EQ(PlacesOf(shown), PlacesOf(unseen));
        controller.Quit();
        game.Step(1);
    }
}

TEST(GameplayController, KeepsTheTeamInTheMiddleWhileTimeFlies) {
    StartedGame game;
    GameplayController& controller = StartRace(game);
    controller.SetFastForwardingSpeed(12);
    game.Step(1);
    for (int frame = 0; frame < 240; ++frame) {
        game.Frame();
        const Rect view = Camera::Main()->View();
        const float x = controller.ShownX(*controller.TheRace()->CameraFollowedCyclist);
        ASSERT_NEAR(x, view.Middle().x, view.width / 4) << "in frame " << frame;
    }
}

// One rider gets away meanwhile and is caught again. All in sight have room in a narrow picture
// only if their middle is its middle.
TEST(GameplayController, FollowsTheTeamWithoutALeap) {
    constexpr int FRAMES_TO_REST = 32; // of 1/16 s
    StartedGame game;
    GameplayController& controller = StartRace(game);
    const Race& race = *controller.TheRace();
    const Cyclist& followed = *race.CameraFollowedCyclist;
    const auto place = [&] {
        return Camera::Main()->View().Middle().x - controller.ShownX(followed);
    };
    game.Step(2);
    float before = place();
    std::size_t inSight = 0;
    int rest = 0, changes = 0;
    for (int frame = 0; frame < 600; ++frame) {
        game.Frame(1.0 / 16);
        SCOPED_TRACE(frame);
        ASSERT_NEAR(place(), before, 0.5f);
        before = place();
        const std::size_t now = race.FindPlayerVisibleCyclists().size();
        ++rest;
        if (std::exchange(inSight, now) != now) {
            rest = 0;
            ++changes;
        }
        if (rest >= FRAMES_TO_REST)
            ASSERT_NEAR(place(), race.ViewCentre() - followed.Position().x, 0.3f);
    }
    EXPECT_GT(changes, 1);
}

// The same stage in a land that the game was not shipped with.
EtapePtr OnTheMoon(const EtapeStaticData& stage) {
    GameDataManager::Instance().AvailableEnvironments.push_back("Moon");
    const auto moved = std::make_shared<EtapeStaticData>(stage);
    moved->SetEnvironmentTypeName("Moon");
    return moved;
}

TEST(GameplayController, FetchesALandThatTheBackendHasSince) {
    StartedGame game;
    const std::string bundle =
        MakeZip({{"index.json", R"({"assets": [{"name": "MapSpritesReferences_Moon",
                                                "kind": "template", "file": "moon.xml"}]})"},
                 {"moon.xml", R"(<Panel component="MapSpritesReferences"/>)"}});
    const std::string resource =
        "[" +
        WriteJson(Value::Object({{"id", "moon"},
                                 {"label", "environment-moon-Android"},
                                 {"resource_type", "File"},
                                 {"path", "/files/moon"},
                                 {"version", 1},
                                 {"properties", Value::Object({{"file_size", bundle.size()}})}})) +
        "]";
    game.Phone().http = std::make_shared<DirectHttp>([&, backend = game.Backend()](
                                                         const LocalBackend::Request& request) {
        return request.target.find("environment-moon") != std::string::npos
                   ? LocalBackend::Response{200, {}, resource}
               : request.target.ends_with("/files/moon") ? LocalBackend::Response{200, {}, bundle}
                                                         : backend->Handle(request);
    });
    RaceSetup setup = SampleRace(STAGE, 1, SEED);
    setup.Etape = OnTheMoon(*setup.Etape);

    game.Phone().facts->freeBytes = 3;
    game.Expect("No space left on disk");
    GameplayController::Enter(setup);
    game.Step(3);
    game.WaitForScene(Globals::OUTGAME_SCENE_NAME);
    game.WaitUntil([] {
        const auto popup = ModalManager::Find<AbstractModalController>("NoSpaceAvailableModal");
        return popup && popup->object->IsActive();
    });

    game.Phone().facts->freeBytes = std::nullopt;
    GameplayController::Enter(setup);
    game.WaitUntil([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->TheRace();
    });
}

// The player does not wait for a race that never comes, and is told why.
TEST(GameplayController, LeadsBackFromWhatCannotBeRaced) {
    StartedGame game;
    RaceSetup withoutMap = SampleRace(STAGE, 1, SEED), withoutRiders = withoutMap,
              withoutLand = withoutMap;
    withoutMap.MapText.clear();
    withoutRiders.Teams.clear();
    withoutLand.Etape = OnTheMoon(*withoutLand.Etape);
    game.Expect("GetResourceFail");
    struct Case {
        const RaceSetup& setup;
        std::vector<const char*> complaints;
        const char* popup = "ServerErrorModal";
    };
    const Case CASES[] = {{withoutMap, {"has no map"}},
                          {withoutRiders, {"nobody is at"}},
                          {withoutLand, {"MapBuilder::EnvironmentDownloadFailed"}},
                          {withoutLand,
                           {"MapBuilder::EnvironmentDownloadFailed", "Can't connect to server",
                            "Can't connect to server"},
                           "NoInternetModal"}};
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.complaints.front());
        for (const char* complaint : c.complaints)
            game.Expect(complaint);
        const auto http = std::dynamic_pointer_cast<DirectHttp>(game.Phone().http);
        http->isOut = c.popup == std::string_view("NoInternetModal");
        GameplayController::Enter(c.setup);
        game.Step(3);
        game.WaitForScene(Globals::OUTGAME_SCENE_NAME);
        EXPECT_FALSE(RaceIsRunning());
        const auto popup = ModalManager::Find<AbstractModalController>(c.popup);
        game.WaitUntil([&] { return popup->IsStillOpen(); });
        popup->Close();
        http->isOut = false;
    }
}

TEST(GameplayController, WaitsForAPlayerWhoIsCalledAway) {
    StartedGame game;
    GameplayController& controller = StartRace(game);
    game.Step(1);
    EXPECT_TRUE(StaysAwake(game));
    game.TheApp().Pause(true);
    game.TheApp().Pause(false);
    const int steps = controller.TheRace()->StepsDone();
    game.Step(1);
    EXPECT_TRUE(controller.IsPaused());
    EXPECT_FALSE(StaysAwake(game));
    EXPECT_EQ(controller.TheRace()->StepsDone(), steps);
    controller.Pause(false);
    game.Step(1);
    EXPECT_GT(controller.TheRace()->StepsDone(), steps);
    EXPECT_TRUE(StaysAwake(game));
    controller.Quit();
    game.WaitForScene(Globals::OUTGAME_SCENE_NAME);
    EXPECT_FALSE(StaysAwake(game));
}

CompetitionStateData& FirstCompetition() {
    return *Career().GetCurrentCompetition();
}

// The first stage of the player's career.
GameplayController& StartCareerRace(StartedGame& game) {
    CompetitionStateData& competition = FirstCompetition();
    if (competition.TourTeams.empty())
        competition.InitializeWithTeam(nullptr, true);
    Career().SelectedEtapeId = competition.EtapesDataList[0]->StaticData->EtapeId;
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
    game.WaitUntil([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->TheRace();
    });
    GameplayController::Instance()->StartGame();
    return *GameplayController::Instance();
}

TEST(GameplayController, LeadsAStageOfTheCareerBackToTheMenu) {
    StartedGame game;
    const CareerStateData& career = Career();
    const auto isInMenu = [&] {
        return game.TheApp().ActiveScene() == Globals::OUTGAME_SCENE_NAME;
    };

    // If he leaves, he has ridden nothing.
    StartCareerRace(game).Quit();
    game.WaitUntil(isInMenu);
    const CompetitionStateData* competition = &FirstCompetition();
    EXPECT_EQ(competition->StageObjectives[0]->BeTopXRank, 0);

    StartCareerRace(game).SetFastForwardingSpeed(12);
    game.WaitUntil(isInMenu, 200);
    EXPECT_GT(competition->StageObjectives[0]->BeTopXRank, 0);
    EXPECT_EQ(career.LastPlayedGameplayStage, career.SelectedEtapeId);
    EXPECT_EQ(TimeScale(), 1);
    EXPECT_FALSE(RaceIsRunning());
}

// BACK leads to the page that he has come from, whether the race is ready or still on its way, and
// nothing has been spent or counted.
TEST(GameplayController, LeadsBackFromTheCardBeforeARace) {
    using Menu = KWYScreenManager;
    using State = MultiplayerStateData;
    StartedGame game;
    PlayerState().SetXP(400); // more than enough for events
    game.Step(1);
    PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
    tasks.CurrentDailyTasks = {
        {DailyTaskType::SPENT_X_STAMINA, tasks.TasksForDayHandled, 99},
        {DailyTaskType::PLAY_X_DAILY_CHALLENGE, tasks.TasksForDayHandled, 99},
        {DailyTaskType::PLAY_X_MULTI_EVENTS, tasks.TasksForDayHandled, 99}};
    const bool hasFirstCup = MultiplayerState().CompetitionEventIsOngoing(false);
    const std::pair<std::string_view, const char*> RACES[] = {
        {"", Menu::StageScreen},
        {State::WEEKLY_EVENT, Menu::WeeklyEventScreen},
        {State::DAILY_CHALLENGE, Menu::DailyChallengeScreen},
        {State::PACK_EVENT, Menu::EventsScreen},
        {State::BIKE_PARTS_EVENT, Menu::EventsScreen},
        {State::CYCLIST_EVENT, Menu::EventsScreen},
        {hasFirstCup ? State::COMPETITION_EVENT : State::COMPETITION_EVENT_SECOND_SLOT,
         Menu::SpecialEventsScreen}};
    const int stamina = PlayerState().TourTickets();
    bool isReady = false;
    for (const auto& [section, screen] : RACES) {
        SCOPED_TRACE(screen);
        const MultiplayerMode* mode = FindMultiplayerMode(section); // none: the career
        const auto attempts = [mode] {
            return mode ? mode->launch(MultiplayerState()).attempts : 0;
        };
        MultiplayerState().Refresh(section);
        const int before = attempts();
        if (mode) {
            ASSERT_TRUE(MultiplayerState().Launch(section));
            SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME,
                                       Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
        } else {
            Menu::Instance()->GoTo(screen);
            game.Step(1);
            game.TheApp().Find<StagesScreen>()->toGame(1, false);
        }
        EXPECT_LT(PlayerState().TourTickets(), stamina);
        isReady = !isReady;
        game.WaitUntil([isReady] {
            const GameplayController* race = GameplayController::Instance();
            return race && (race->TheRace() || !isReady);
        });
        game.Back();
        game.WaitForScene(Globals::OUTGAME_SCENE_NAME);
        EXPECT_TRUE(Menu::Instance()->IsCurrent(screen));
        EXPECT_EQ(PlayerState().TourTickets(), stamina);
        EXPECT_EQ(attempts(), before);
        for (const DailyTaskData& task : tasks.CurrentDailyTasks)
            EXPECT_EQ(task.CurrentAmount, 0) << int(task.DailyTaskType);
    }
}

// A tool for balancing races.
TEST(GameplayController, RidesARaceAnewWhenItsDebuggerIsTouched) {
    const OwnFolder folder;
    StartedGame game;
    const Race& race = *StartRace(game).TheRace();
    const Cyclist& rider = *race.PlayerCyclists.front();
    game.Build(fmt::format(R"(<DebugGD id="debug" CyclistsIds="{}" TeamsIds="1" TimeScale="25"/>)",
                           rider.StaticData().CyclistId));
    game.Frame();
    EXPECT_EQ(TimeScale(), 10);
    EXPECT_GT(rider.VirtualEnergy(), 12000); // a full one, and a night's rest
    game.Step(1);
    DebugGD& debug = game.Find<DebugGD>("debug");
    debug.SaveLogs();
    ASSERT_TRUE(std::filesystem::exists("DebugGD"));
    const std::filesystem::directory_iterator tables("DebugGD");
    ASSERT_NE(tables, std::filesystem::directory_iterator());
    EXPECT_NE(ReadFile(tables->path()).find("\n20, 124"), std::string::npos);

    debug.ForcedRoadType = 1;
    game.Frame();
    game.WaitUntil([] {
        const GameplayController* next = GameplayController::Instance();
        return next && next->TheRace() && next->TheRace()->StepsDone() < 100;
    });
    EXPECT_FALSE(game.TheApp().Find<DebugGD>());
}

// Phones end games in the background. A race under way is lost then, but it counts once its end
// could be seen.
TEST(GameplayController, KeepsAStageWhoseEndThePlayerHasSeen) {
    enum class Moment { ON_THE_ROAD, OWN_WIN, FADING };
    struct Case {
        Moment moment;
        bool isCalledAway, counts;
    };
    for (const Case& c : {Case{Moment::ON_THE_ROAD, true, false}, Case{Moment::OWN_WIN, true, true},
                          Case{Moment::FADING, true, true}, Case{Moment::FADING, false, false}}) {
        SCOPED_TRACE(int(c.moment));
        StartedGame game;
        GameplayController& controller = StartCareerRace(game);
        game.Step(1);
        if (c.moment == Moment::OWN_WIN) {
            const Race& race = *controller.TheRace();
            for (Cyclist* rider : race.PlayerCyclists)
                rider->SetPosition({race.Map.FinishingLine->Position.x - 5, rider->Position().y});
            game.WaitUntil([&] { return controller.IsWinAnimationPlaying(); });
        } else if (c.moment == Moment::FADING) {
            controller.SetFastForwardingSpeed(12);
            game.WaitUntil([&] { return controller.EtapeFasterFinishTriggered(); }, 200);
        }
        if (c.isCalledAway)
            game.TheApp().Pause(true);
        game.KillAndStart();
        EXPECT_EQ(FirstCompetition().StageObjectives[0]->BeTopXRank > 0, c.counts);
    }
}

} // namespace
} // namespace Kwy
