#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionButton.h"
#include "race/view/InGameBoosterButton.h"
#include "race/view/InGameCyclistNameBubble.h"

#include <algorithm>

// What the player sees while he gives orders: a booster at work, a card dragged to a rider, and the
// pause.

using namespace Kwy;

TOUR_STEP("race-card", 41) {
    GameplayController& controller = Need(GameplayController::Instance());
    if (controller.TheRace()->AutoplayOn())
        controller.TheRace()->ToggleAutoplay();
    const auto cards = App::Current().FindAll<InGameActionButton>();
    const auto found = std::find_if(cards.begin(), cards.end(), [](const auto* card) {
        return card->Action() == CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON;
    });
    const InGameActionButton& escape = Need(found == cards.end() ? nullptr : *found);
    co_await tour.Wait([&escape] { return escape.IsVisible(); });
    co_await tour.Frames(60);
    Input& finger = App::Current().Input();
    const Vector2 booster =
        Need(App::Current().Find<InGameBoosterButton>()).object->ScreenPosition();
    finger.PointerPressed(booster);
    co_await tour.Frames(2);
    finger.PointerReleased(booster);
    co_await tour.Frames(2);
    finger.PointerPressed(escape.object->ScreenPosition());
    co_await tour.Frames(2);
    const Vector2 target =
        Need(App::Current().Find<InGameCyclistNameBubble>()).object->ScreenPosition();
    for (int step = 1; step <= 10; ++step) {
        finger.PointerMoved(Mix(escape.object->ScreenPosition(), target, float(step) / 10));
        co_await tour.Frames(1);
    }
    co_await tour.Frames(20);
}

TOUR_STEP("race-pause", 41) {
    App::Current().Input().PointerReleased(App::Current().Input().Position());
    co_await tour.Frames(60);
    Need(GameplayController::Instance()).Pause(true);
    co_await tour.Frames(30);
}

TOUR_STEP("race-resumed", 41) {
    Need(GameplayController::Instance()).Pause(false);
    Need(GameplayController::Instance()).TheRace()->ToggleAutoplay();
    co_await tour.Frames(30);
}
