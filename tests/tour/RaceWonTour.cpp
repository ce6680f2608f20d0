#include "EventRace.h"
#include "QuietHub.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/ResultScreen.h"

// A race of an event is won: the slow motion at the line, the name of the winner, and the result.

using namespace Kwy;

static GameplayController& Controller() {
    return Need(GameplayController::Instance());
}

TOUR_STEP("race-won", 44) {
    GameplayController::Enter(EventRace(), true);
    co_await tour.Wait([] { // the race before it may still be there
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->IsStarted() && controller->IngameResultsNeeded();
    });
    SetTimeScale(FAST);
    co_await tour.Wait([] { return Controller().IsWinAnimationPlaying(); });
    co_await tour.Frames(180);
}

TOUR_STEP("race-winner", 45) {
    co_await tour.Wait([] { return !Controller().IsWinAnimationPlaying(); });
    co_await tour.Frames(40);
}

TOUR_STEP("race-result", 46) {
    SetTimeScale(FAST); // until the others come in
    co_await tour.Wait([] {
        const ResultScreen* result = Need(GameplayUI::Instance()).ResultScreen.Get();
        return result && Need(result->object->ById("ContinueButton")).IsActive();
    });
    co_await tour.Frames(60); // the picture has come out of the dark
}

TOUR_STEP("race-result-rankings", 47) {
    co_await tour.Tap("ButtonRanking");
    co_await tour.Frames(90);
}
