#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"
#include "race/view/GameplayController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/RaceLessons.h"
#include "tutorial/TutorialController.h"

// The first hour, as a new player rides it.

using namespace Kwy;

TOUR_STEP("gallery-lessons", 4) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    co_await tour.Tap("GalleryLessons");
    co_await tour.Frames(60);
}

static Task EnterLesson(Tour& tour, int lesson) {
    *NEXT_RACE_SEED = 7;
    BeginRaceLesson(lesson);
    co_await tour.Wait([lesson] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->IsStarted() && race->TheRace()->Setup.Tutorial == lesson;
    });
}

// Without a tap more than needed: what waits for one is left after half a second.
static Task RideUntil(Tour& tour, int step) {
    while (GameplayControllerHandlerTutorial::Current()->TutorialStep() < step) {
        const int before = GameplayControllerHandlerTutorial::Current()->TutorialStep();
        int frames = 0;
        while (GameplayControllerHandlerTutorial::Current()->TutorialStep() == before) {
            co_await tour.Frames(1);
            if (++frames % 90 > 0 || GameplayController::Instance()->GetFastForwardingSpeed() > 0)
                continue;
            GameplayControllerHandlerTutorial::Current()->TutorialActionDone();
        }
    }
}

TOUR_STEP("lesson-welcome", 48) {
    co_await EnterLesson(tour, 1);
    co_await tour.Frames(60);
}

TOUR_STEP("lesson-card", 48) {
    co_await RideUntil(tour, 5);
    co_await tour.Frames(60);
}

TOUR_STEP("lesson-drag", 48) {
    *TutorialController::INGAME_TUTORIAL_I = false;
    co_await EnterLesson(tour, 3);
    co_await RideUntil(tour, 4);
    co_await tour.Frames(40);
}
