#include "race/engine/Race.h"
#include "DrawnFrames.h"
#include "Figure.h"
#include "StartedGame.h"
#include "base/Clock.h"
#include "content/ShippedGame.h"
#include "engine/Window.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"

#include <ctime>

namespace Kwy {

namespace {

constexpr const char* TODAY = "2026-06-15 12:00:00Z";
constexpr std::int64_t STAGES[] = {100201, 100202, 100205}; // a flat one and two mountains
constexpr double ENOUGH_SECONDS = 2;

double ThreadSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// How many steps of single riders a second of computing does, over whole races.
double AgentSteps(std::size_t teams) {
    double seconds = 0, agentSteps = 0;
    for (std::uint64_t seed = 1; seconds < ENOUGH_SECONDS; ++seed) {
        RaceSetup setup = SampleRace(STAGES[seed % std::size(STAGES)], 3, seed);
        const std::vector<StartingTeam> once = setup.Teams;
        for (std::size_t i = once.size(); i < teams; ++i)
            setup.Teams.push_back(once[1 + i % (once.size() - 1)]);
        Race race(std::move(setup));
        const double begin = ThreadSeconds();
        std::size_t finished = 0;
        while (!race.Finished) {
            agentSteps += double(race.Cyclists.size() - finished);
            race.Step();
            finished = race.Map.LastGateData().Ranking.size();
        }
        seconds += ThreadSeconds() - begin;
    }
    return agentSteps / seconds;
}

} // namespace

// At the start, and on a climb at twelve times the speed, then at the normal one.
FIGURE("longest frame, Gameplay", "ms") {
    Window window({"Race", {2048, 1536}, false});
    StartedGame::Options options;
    options.painter = window.Painter();
    StartedGame game(options);
    GameplayController::Enter(SampleRace(100205, 3, 1));
    game.WaitUntil([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->TheRace();
    });
    GameplayController& controller = *GameplayController::Instance();
    const Race& race = *controller.TheRace();
    window.Frame(game.TheApp(), 1.0 / 60); // loads what the scene shows
    controller.StartGame();
    double longest = LongestFrame(window, game.TheApp(), 120);
    controller.SetFastForwardingSpeed(12);
    game.WaitUntil([&] { return race.CameraFollowedCyclist->IsGoingUpHill(); });
    longest = std::max(longest, LongestFrame(window, game.TheApp(), 60));
    controller.SetFastForwardingSpeed(1);
    return std::max(longest, LongestFrame(window, game.TheApp(), 60));
}

FIGURE("simulation", "agent-steps/s") {
    ShippedGame game(TODAY);
    game.Load();
    return AgentSteps(0);
}

FIGURE("crowded simulation", "agent-steps/s") {
    ShippedGame game(TODAY);
    game.Load();
    return AgentSteps(200);
}

} // namespace Kwy
