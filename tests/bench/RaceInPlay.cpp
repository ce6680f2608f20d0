#include "DrawnFrames.h"
#include "Figure.h"
#include "StartedGame.h"
#include "base/Clock.h"
#include "career/CareerStateData.h"
#include "career/RankingController.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Window.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"

#include <algorithm>

// What the screen shows while 110 riders cross the mountains, and afterwards.
namespace Kwy {

namespace {

constexpr std::int64_t MOUNTAIN = 100205;

RaceSetup MountainRace() {
    return SampleRace(MOUNTAIN, 3, 1);
}

struct RaceInWindow {
    Window window{{"Race", {2048, 1536}, false}};
    StartedGame game;

    RaceInWindow() : game(OptionsFor(window)) {
        GameplayController::Enter(MountainRace(), true);
        game.WaitUntil([] {
            return GameplayController::Instance() && GameplayController::Instance()->IsStarted();
        });
    }
    static StartedGame::Options OptionsFor(Window& window) {
        StartedGame::Options options;
        options.painter = window.Painter();
        return options;
    }
    GameplayController& Controller() { return *GameplayController::Instance(); }
    Race& TheRace() { return *Controller().TheRace(); }
    bool IsBeforeLine(float tiles) {
        const Map& map = TheRace().Map;
        return TheRace().Cyclists.front()->Position().x <
               map.FinishingLine->Position.x - tiles * map.RoadElementWidthInSceneValues;
    }
};

double MedianFrame(RaceInWindow& race) {
    std::vector<double> frames;
    for (int frame = 0; frame < 300; ++frame)
        frames.push_back(FrameMilliseconds(race.window, race.game.TheApp()));
    return Median(std::move(frames));
}

} // namespace

LONG_FIGURE("race in play, longest frame", "ms") {
    constexpr int FRAMES = 1200;
    constexpr float TILES = 60; // that are ridden in FRAMES
    RaceInWindow race;
    App& app = race.game.TheApp();
    race.window.Frame(app, 1.0 / 60); // loads what the scene shows
    double longest = LongestFrame(race.window, app, FRAMES);
    race.Controller().SetFastForwardingSpeed(12);
    while (race.IsBeforeLine(TILES))
        longest = std::max(longest, FrameMilliseconds(race.window, app));
    race.Controller().SetFastForwardingSpeed(1);
    return std::max(longest, LongestFrame(race.window, app, FRAMES));
}

LONG_FIGURE("race in play, screen elements", "ms") {
    RaceInWindow race;
    race.game.Step(5);
    const double with = MedianFrame(race);
    GameplayUI::Instance()->object->SetActive(false);
    return with - MedianFrame(race);
}

FIGURE("rankings of 110 riders, longest frame", "ms") {
    Window window({"Rankings", {2048, 1536}, false});
    StartedGame game(RaceInWindow::OptionsFor(window));
    CareerStateData& career = Career();
    CompetitionStateData& tour = *career.GetCompetition(1, 1002);
    tour.InitializeWithTeam(nullptr, false);
    tour.StageObjectives.front()->UpdateObjectives(1, 10, 10);
    tour.CheckIfRankingsGenerationNeeded();
    Object& panel = game.Build("<Panel at=\"stretch\" margins=\"24 200 24 200\"/>");
    App& app = game.TheApp();
    window.Frame(app, 1.0 / 60);
    RankingController* rankings = nullptr;
    double longest = LongestFrame(window, app, 60, [&] {
        rankings = Template::Named("Rankings").Make(panel).Find<RankingController>();
        rankings->Show(std::make_shared<CareerStandings>(tour.EtapesDataList.front(), 1));
    });
    for (const JerseyType tab :
         {JerseyType::MOUNTAIN_RANKING_JERSEY, JerseyType::SPRINT_RANKING_JERSEY,
          JerseyType::ADDITIONAL_RANKING_JERSEY, JerseyType::TEAM_JERSEY,
          JerseyType::UNKNOWN_JERSEY, JerseyType::TIME_RANKING_JERSEY})
        longest = std::max(longest, LongestFrame(window, app, 30, [&] { rankings->Reload(tab); }));
    ScrollView& scroll = *rankings->object->Find<ScrollView>();
    for (int frame = 60; frame >= 0; --frame) {
        scroll.SetNormalisedPosition({0, float(frame) / 60});
        longest = std::max(longest, FrameMilliseconds(window, app));
    }
    return longest;
}

// The phone rings while the picture fades out: the rest of the race is ridden and saved at once.
FIGURE("race ended by a phone call", "ms") {
    StartedGame game;
    GameplayController::Enter(MountainRace(), true);
    game.WaitUntil([] {
        return GameplayController::Instance() && GameplayController::Instance()->IsStarted();
    });
    GameplayController& race = *GameplayController::Instance();
    race.SetFastForwardingSpeed(12);
    game.WaitUntil([&] { return race.EtapeFasterFinishTriggered(); }, 300);
    const double begin = MeasuredSeconds();
    game.TheApp().Pause(true);
    return (MeasuredSeconds() - begin) * 1000;
}

} // namespace Kwy
