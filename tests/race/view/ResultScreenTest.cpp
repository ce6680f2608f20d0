#include "race/view/ResultScreen.h"

#include "EventRace.h"
#include "StartedGame.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "race/engine/Race.h"
#include "race/engine/RaceReport.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "runtime/Globals.h"

#include <gmock/gmock.h>

namespace Kwy {
namespace {

struct EventGame : StartedGame {
    explicit EventGame(bool isForVictory = true) {
        RaceSetup setup = EventRace();
        setup.IsForVictory = isForVictory;
        GameplayController::Enter(std::move(setup), true);
        WaitUntil([] {
            return GameplayController::Instance() && GameplayController::Instance()->IsStarted();
        });
        Controller().SetFastForwardingSpeed(12);
    }
    GameplayController& Controller() { return *GameplayController::Instance(); }
    Race& TheRace() { return *Controller().TheRace(); }
    static bool ShowsResult() { return bool(GameplayUI::Instance()->ResultScreen); }
    bool IsInMenu() { return TheApp().ActiveScene() == Globals::OUTGAME_SCENE_NAME; }
    std::vector<std::string> Column(const char* id) {
        std::vector<std::string> texts;
        for (const DetailResultController* row : TheApp().FindAll<DetailResultController>())
            texts.push_back(row->object->ById(id)->Get<Text>()->text);
        return texts;
    }
};

TEST(ResultScreen, ShowsWhatAnEventHasBroughtUntilThePlayerGoesOn) {
    EventGame game;
    game.WaitUntil([&] { return game.Controller().IsWinAnimationPlaying(); }, 200);
    game.PhoneCalls().clear();
    game.WaitUntil(EventGame::ShowsResult, 100);
    EXPECT_THAT(game.PhoneCalls(), testing::Contains("Device.SetNeverSleep off"));
    EXPECT_FALSE(game.Find("ContinueButton").IsActive());
    const float dark = game.Find("fade").opacity;
    game.Step(0.25);
    EXPECT_EQ(game.Find("fade").opacity, dark) << "the road shines through the page";
    game.Step(0.75);
    EXPECT_EQ(game.Find("fade").opacity, 0);

    std::vector<std::string> names, places;
    int place = 0;
    for (const int id : game.TheRace().Map.LastGateData().Ranking) {
        ++place;
        const Cyclist& rider = game.TheRace().GetCyclistById(id);
        if (!rider.IsPlayerCyclist)
            continue;
        names.push_back(rider.StaticData().Name);
        places.push_back(std::to_string(place));
    }
    EXPECT_EQ(places.front(), "1");
    EXPECT_EQ(game.Column("label"), names);
    EXPECT_EQ(game.Column("pos"), places);
    EXPECT_TRUE(game.Find("won").IsActive());

    game.Tap("ButtonRanking");
    game.Step(1);
    EXPECT_THAT(game.Find<Text>("labelRider").text, names.front());
    game.Tap("ButtonResult"); // it is above the other one now
    game.Step(1);
    EXPECT_FALSE(game.IsInMenu());
    game.Tap("ContinueButton");
    game.WaitUntil([&] { return game.IsInMenu(); });
    EXPECT_EQ(TimeScale(), 1);
}

// A rider event has goals of its own, so a lower place may be a victory.
TEST(ResultScreen, SaysWhetherHeHasWon) {
    for (const bool isForVictory : {true, false}) {
        EventGame game(isForVictory);
        game.WaitUntil(EventGame::ShowsResult, 300);
        std::vector<int>& ranking = game.TheRace().Map.LastGateData().Ranking;
        std::ranges::stable_partition(
            ranking, [&](int id) { return !game.TheRace().GetCyclistById(id).IsPlayerCyclist; });
        game.Step(1);
        EXPECT_FALSE(game.Find("won").IsActive());
        EXPECT_EQ(game.Find("lost").IsActive(), isForVictory);
    }
}

// A phone call may come at any moment of the end: the result is there when the player is back.
TEST(ResultScreen, WaitsForAPlayerWhoIsCalledAwayAtTheEnd) {
    struct Case {
        const char* moment;
        std::function<bool(const GameplayController&)> hasCome;
    };
    const Case cases[] = {
        {"slow motion", [](const auto& race) { return race.IsWinAnimationPlaying(); }},
        {"fade", [](const auto& race) { return race.EtapeFasterFinishTriggered(); }},
        {"result", [](const auto&) { return EventGame::ShowsResult(); }}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.moment);
        EventGame game;
        game.WaitUntil([&] { return c.hasCome(game.Controller()); }, 200);
        game.TheApp().Pause(true);
        game.TheApp().Pause(false);
        game.WaitUntil(EventGame::ShowsResult, 60);
        game.Step(1);
        EXPECT_EQ(game.Column("pos").front(), "1");
        EXPECT_TRUE(game.Find("ContinueButton").IsActive());
    }
}

// Whatever the player does during a race, its seed and his orders give the same race again.
TEST(RaceOrders, MakeTheSameRaceAgain) {
    EventGame game;
    GameplayController& controller = game.Controller();
    controller.ToggleAutoplay();
    game.Step(1);
    controller.Order(CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON, *game.TheRace().PlayerLeader,
                     false);
    game.Step(1);
    controller.Order(CyclistActionType::OFFENSIVE_GIVE_ALL_YOU_HAVE,
                     *game.TheRace().PlayerCyclists.back(), true);
    game.Step(1);
    controller.ToggleAutoplay();
    game.WaitUntil(EventGame::ShowsResult, 300);
    EXPECT_GE(controller.Orders().size(), 4u);

    Race again(EventRace()), untold(EventRace());
    RideAgain(again, controller.Orders());
    RideAgain(untold, {});
    EXPECT_EQ(RaceChecksum(again), RaceChecksum(game.TheRace()));
    EXPECT_NE(RaceChecksum(untold), RaceChecksum(game.TheRace()));
}

} // namespace
} // namespace Kwy
