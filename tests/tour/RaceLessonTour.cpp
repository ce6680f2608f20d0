#include "engine/Tour.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionSelectionController.h"
#include "tutorial/TutorialController.h"

// What a lesson leaves of the race's screen, and the start of a duel.

using namespace Kwy;

static Task EnterRace(Tour& tour, RaceSetup setup) {
    const std::uint64_t seed = setup.Seed;
    GameplayController::Enter(std::move(setup), true);
    co_await tour.Wait([seed] { // the race before it may still be there
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->IsStarted() && controller->TheRace()->Setup.Seed == seed;
    });
}

TOUR_STEP("race-lesson", 48) {
    *TutorialController::INGAME_TUTORIAL_II = true;
    RaceSetup setup = SampleRace(100205, 1, 21);
    setup.Tutorial = 2;
    setup.Autoplay = false;
    co_await EnterRace(tour, std::move(setup));
    GameplayUI& screen = *GameplayUI::Instance();
    screen.TutorialOnly_ShowActionSelectionWithMinimap(
        CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON, {.gates = true, .names = true});
    screen.ActionSelection->ShowSuccessNotification(1);
    co_await tour.Frames(140);
    *TutorialController::INGAME_TUTORIAL_II = false;
}

TOUR_STEP("race-duel", 49) {
    RaceSetup setup = SampleRace(100101, 1, 22);
    setup.Mode = RaceMode::HEAD_TO_HEAD;
    co_await EnterRace(tour, std::move(setup));
    co_await tour.Frames(10);
}
