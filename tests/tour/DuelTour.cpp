#include "engine/Tour.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "team/TeamData.h"

// The start of a duel.

using namespace Kwy;

static Task EnterRace(Tour& tour, RaceSetup setup) {
    const std::uint64_t seed = setup.Seed;
    GameplayController::Enter(std::move(setup), true);
    co_await tour.Wait([seed] { // the race before it may still be there
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->IsStarted() && controller->TheRace()->Setup.Seed == seed;
    });
}

TOUR_STEP("race-duel", 49) {
    RaceSetup setup = SampleRace(100101, 1, 22);
    setup.Mode = RaceMode::HEAD_TO_HEAD;
    setup.Teams[1].IsHeadToHeadRival = true;
    co_await EnterRace(tour, std::move(setup));
    co_await tour.Frames(10);
}

TOUR_STEP("race-duel-riders", 49) {
    co_await tour.Frames(240);
}
