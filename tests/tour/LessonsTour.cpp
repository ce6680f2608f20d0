#include "QuietHub.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Tour.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/RaceLessons.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialResultsPopup.h"
#include "ui/ModalManager.h"

// The first hour, as a new player rides it.

using namespace Kwy;

TOUR_STEP("gallery-lessons", 4) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    co_await tour.Tap("GalleryLessons");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-effects", 4) {
    co_await tour.Tap("more");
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

// Rides with as few taps as possible: every 1.5 s, a step that waits for a tap gets one.
static Task RideUntil(Tour& tour, int step) {
    while (Need(GameplayControllerHandlerTutorial::Current()).TutorialStep() < step) {
        const int before = Need(GameplayControllerHandlerTutorial::Current()).TutorialStep();
        int frames = 0;
        while (Need(GameplayControllerHandlerTutorial::Current()).TutorialStep() == before) {
            co_await tour.Frames(1);
            if (++frames % 90 > 0 ||
                Need(GameplayController::Instance()).GetFastForwardingSpeed() > 0)
                continue;
            Need(GameplayControllerHandlerTutorial::Current()).TutorialActionDone();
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

// The lessons between the races, part by part: each opens the screens that it needs.
static AbstractOutgameTutorialScenario* Lesson() {
    return App::Current().Find<AbstractOutgameTutorialScenario>(false);
}

static Task EnterMenuLesson(Tour& tour, GlobalTutorialStep lesson) {
    Player::PlayerProfile::Instance().SetTutorialStep(int(GlobalTutorialStep::END), false);
    co_await QuietHub(tour);
    co_await tour.Frames(60);
    const Ref<TutorialController> road = TutorialController::InMenu();
    road->EnabledTutorial = true;
    *TutorialController::OUTGAME_TUTORIAL_III = lesson == GlobalTutorialStep::OUTGAME_III;
    *TutorialController::OUTGAME_TUTORIAL_I = lesson == GlobalTutorialStep::OUTGAME_I;
    *TutorialController::OUTGAME_TUTORIAL_IV = lesson == GlobalTutorialStep::OUTGAME_IV;
    road->UpdateTutorial(int(lesson));
    co_await tour.Frames(60);
}

static Task ShowPart(Tour& tour, int part) {
    if (!Lesson())
        co_await EnterMenuLesson(tour, GlobalTutorialStep::OUTGAME_III);
    Need(Lesson()).GoToStep(part);
    co_await tour.Frames(90);
}

TOUR_STEP("lesson-podium", 280) {
    co_await EnterMenuLesson(tour, GlobalTutorialStep::OUTGAME_I);
}

TOUR_STEP("lesson-reward", 281) {
    ModalManager::Find<TutorialResultsPopup>()->Setup(
        int(GlobalTutorialStep::OUTGAME_II_RESULT_SCREEN));
    co_await tour.Frames(90);
}

TOUR_STEP("lesson-house", 282) {
    co_await EnterMenuLesson(tour, GlobalTutorialStep::OUTGAME_III);
    co_await ShowPart(tour, 10);
}

TOUR_STEP("lesson-way-in", 282) {
    co_await ShowPart(tour, 24);
}

TOUR_STEP("lesson-rider", 283) {
    co_await ShowPart(tour, 2);
    co_await ShowPart(tour, 4);
}

TOUR_STEP("lesson-train", 284) {
    co_await ShowPart(tour, 5); // it goes on by itself
}

TOUR_STEP("lesson-pedals", 285) {
    co_await ShowPart(tour, 14);
    co_await ShowPart(tour, 15);
}

TOUR_STEP("lesson-builders", 286) {
    co_await ShowPart(tour, 19);
    co_await ShowPart(tour, 21);
}

TOUR_STEP("lesson-sprint", 287) {
    co_await ShowPart(tour, 25);
}

TOUR_STEP("lesson-booster", 288) {
    co_await ShowPart(tour, 31);
}

TOUR_STEP("lesson-drawer", 289) {
    ModalManager::Find<AbstractModalController>("BuyBoosterPopup")->Close();
    co_await ShowPart(tour, 35);
}

TOUR_STEP("lesson-booster-drag", 289) {
    co_await ShowPart(tour, 36);
    co_await tour.Frames(90);
}

TOUR_STEP("lesson-tasks", 289) {
    co_await EnterMenuLesson(tour, GlobalTutorialStep::OUTGAME_IV);
    co_await ShowPart(tour, 1);
}

TOUR_STEP("lesson-daily", 149) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    auto* lesson = Template::Named("DailyChallengeTutorialScenario")
                       .Make(*TutorialController::InMenu()->object)
                       .Find<AbstractOutgameTutorialScenario>();
    lesson->ActiveTutorial();
    lesson->Next();
    co_await tour.Frames(30);
    lesson->Next();
    co_await tour.Frames(150);
}
