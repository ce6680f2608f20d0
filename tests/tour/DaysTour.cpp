#include "QuietHub.h"
#include "app/startup/DaysAhead.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Tour.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "rewards/CustomMessageModal.h"
#include "rewards/PlayerDailyTasks.h"
#include "runtime/Globals.h"
#include "tutorial/TutorialController.h"
#include "ui/AbstractModalController.h"

// What a player finds each morning: the present of the day, his tasks and the wheel.

using namespace Kwy;

// Else a lesson would come first.
static void SkipLessons() {
    Player::PlayerProfile::Instance().SetTutorialStep(int(GlobalTutorialStep::END), true);
}

TOUR_STEP("days-reward", 200) {
    SkipLessons();
    *Hub::IS_QUIET = false; // it opens by itself
    co_await tour.Scene("MainMenu");
    *Hub::IS_QUIET = true;
    co_await tour.Frames(150);
}

TOUR_STEP("days-reward-picked", 200) {
    co_await tour.Tap("extraParents");
    co_await tour.Frames(30);
}

TOUR_STEP("days-reward-claimed", 200) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(120);
    co_await tour.Scene("MainMenu"); // where nothing else opens by itself
    co_await tour.Frames(30);
    KWYScreenManager::Instance()->OpenInteractiveElement("ClaimDailyRewardModal");
    co_await tour.Frames(60);
}

TOUR_STEP("days-tasks", 201) {
    App::Current().Input().KeyPressed(Input::BACK);
    co_await tour.Frames(40);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    co_await tour.Frames(60);
    const DailyTaskData first = PlayerDailyTasks::Current().CurrentDailyTasks.front();
    DailyTasks::Count(first.DailyTaskType, first.Goal); // each day has other tasks
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::MainScreen);
    co_await tour.Frames(60);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    co_await tour.Frames(120);
}

TOUR_STEP("days-tasks-claimed", 201) {
    co_await tour.Tap("claimButton");
    co_await tour.Frames(50);
}

TOUR_STEP("days-wheel", 202) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WheelOfFortuneScreen);
    co_await tour.Frames(60);
}

TOUR_STEP("days-wheel-chances", 202) {
    co_await tour.Tap("probabilitiesButton");
    co_await tour.Frames(20);
}

TOUR_STEP("days-wheel-won", 202) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::MainScreen);
    co_await tour.Frames(60);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WheelOfFortuneScreen);
    co_await tour.Tap("SpinButton");
    co_await tour.Wait([] {
        const Object* claim = App::Current().ById("ClaimRewardButton");
        return claim && claim->IsActive();
    });
    co_await tour.Frames(40);
}

TOUR_STEP("days-wheel-claimed", 202) {
    co_await tour.Tap("ClaimRewardButton");
    co_await tour.Frames(120);
}

// Takes the open present, with a pick, and sleeps until that morning.
static Task WakeOn(Tour& tour, int morning) {
    SkipLessons();
    const Object* picks = App::Current().ById("extraParents"); // none if the tour begins here
    if (picks && picks->IsActive()) {
        co_await tour.Tap("extraParents");
        co_await tour.Frames(30);
        co_await tour.Tap("confirmButton");
        co_await tour.Frames(60);
    }
    DaysAhead::Set(morning - 1);
    App::Current().LoadScene(Globals::START_SCENE_NAME); // his session is over by then
    co_await tour.Frames(1);
    co_await WaitForBackend(
        [] { return App::Current().ActiveScene() == Globals::OUTGAME_SCENE_NAME; });
    co_await QuietHub(tour);
    KWYScreenManager::Instance()->OpenInteractiveElement("ClaimDailyRewardModal");
    co_await tour.Frames(60);
}

#define MORNING(NUMBER)                                                                            \
    TOUR_STEP("days-morning-" #NUMBER, 203) {                                                      \
        co_await WakeOn(tour, NUMBER);                                                             \
    }
MORNING(2)
MORNING(3)
MORNING(4)
MORNING(5)
MORNING(6)
MORNING(7)
MORNING(8)

// --- The small popups, one after the other

static Task ShowAlone(Tour& tour, const char* popup) {
    for (AbstractModalController* open : App::Current().FindAll<AbstractModalController>())
        open->Close();
    co_await tour.Frames(40);
    KWYScreenManager::Instance()->OpenInteractiveElement(popup);
    co_await tour.Frames(40);
}

TOUR_STEP("days-message", 204) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    std::deque<CustomMessageData> messages = MessagesValidToShow();
    if (!messages.empty())
        ModalManager::Find<CustomMessageModal>()->Setup(messages);
    co_await tour.Frames(60);
}

TOUR_STEP("days-rating", 204) {
    co_await ShowAlone(tour, "RateAppModal");
}

TOUR_STEP("days-survey", 204) {
    co_await ShowAlone(tour, "SurveyPopupModal");
}

TOUR_STEP("days-stamina", 204) {
    co_await ShowAlone(tour, "StaminaOfferModal");
}

TOUR_STEP("days-video", 204) {
    co_await ShowAlone(tour, "OpaqueWaitingModal");
}
