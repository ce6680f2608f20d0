#include "tutorial/NewPlayer.h"

#include "TapTwice.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionSelectionController.h"
#include "shop/boosters/BoosterCardView.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/IngameTutorialStepUI.h"
#include "tutorial/LessonLight.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

namespace Kwy {

constexpr double LOOK_SECONDS = 0.25; // from one check of the screen to the next

void NewPlayer::PlayUntil(const std::function<bool()>& condition, double seconds) {
    const double end = game.TheApp().RealTime() + seconds;
    std::string last;
    double seenAt = game.TheApp().RealTime();
    while (!condition()) {
        if (game.TheApp().RealTime() > end)
            throw std::runtime_error("a new player gets stuck: " + Where());
        for (double passed = 0; passed < LOOK_SECONDS && !condition(); passed += 1.0 / 32)
            game.Frame(1.0 / 32);
        if (const std::string now = Where(); now != last) {
            last = now;
            seenAt = game.TheApp().RealTime();
        }
        if (game.TheApp().RealTime() - seenAt >= habits.readingSeconds && Act()) {
            ++taps;
            seenAt = game.TheApp().RealTime();
        }
    }
}

std::string NewPlayer::Where() const {
    if (const auto* race = GameplayControllerHandlerTutorial::Current())
        return fmt::format("race, step {}", race->TutorialStep());
    for (const AbstractOutgameTutorialScenario* lesson :
         game.TheApp().FindAll<AbstractOutgameTutorialScenario>())
        return fmt::format("{}, part {}", lesson->object->id, lesson->CurrentStep());
    return fmt::format("{}, step {}", game.TheApp().ActiveScene(),
                       Player::PlayerProfile::Instance().GetTutorialStep());
}

bool NewPlayer::Act() {
    return AnswerPopup() || DragCard() || DragBooster() || TapLight() || TapAnywhere() ||
           ClosePopup();
}

// Whether the player can see and tap this.
static bool IsThere(const Object& object) {
    for (const Object* at = &object; at; at = at->Parent())
        if (!at->IsSwitchedOn() || !at->takesTouches || at->opacity <= 0)
            return false;
    return true;
}

void NewPlayer::Tap(Vector2 pixels) {
    habits.tapsTwice ? TapTwice(game, pixels) : game.TapAt(pixels);
}

bool NewPlayer::TapLight() {
    for (const LessonLight* light : game.TheApp().FindAll<LessonLight>()) {
        const Object& lit = *light->object->ById("Rectangle");
        if (!light->IsRectangleVisible() || !IsThere(*light->object))
            continue;
        const auto corners = lit.Corners();
        const Vector2 middle = (corners[0] + corners[2]) / 2;
        if (habits.tapsBeside)
            game.TapAt(corners[2] + Vector2{30, 30});
        Tap(middle);
        return true;
    }
    return false;
}

bool NewPlayer::TapAnywhere() {
    const Object* anywhere = game.TheApp().ById("anywhere");
    if (!anywhere || !IsThere(*anywhere))
        return false;
    Tap(game.MiddleOf("anywhere"));
    return true;
}

bool NewPlayer::DragCard() {
    const auto lessons = game.TheApp().FindAll<IngameTutorialStepUIWithFinger>();
    if (lessons.empty())
        return false;
    const auto& panel = *GameplayUI::Instance()->ActionSelection;
    const Vector2 from =
        panel.GetPositionOfAction(CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE).middle;
    const Vector2 to =
        panel.GetBubblePosition(*GameplayController::Instance()->TheRace()->PlayerLeader).middle;
    Drag(from, to);
    return true;
}

bool NewPlayer::DragBooster() {
    const Object* hand = game.TheApp().ById("boosterDragAndDropAnimation");
    if (!hand || !hand->IsActive())
        return false;
    const auto middleOf = [](const Object& shown) {
        const auto corners = shown.Corners();
        return (corners[0] + corners[2]) / 2;
    };
    const BoosterCardView& card = *game.TheApp().FindAll<BoosterCardView>().front();
    Drag(middleOf(*card.Icon()->object), middleOf(*game.Find("selectedBoosters").ById("slots")));
    return true;
}

void NewPlayer::Drag(Vector2 from, Vector2 to) {
    game.PressAt(from);
    for (int i = 0; i < 16; ++i) {
        game.Move((to - from) / 16);
        game.Frame();
    }
    game.Release();
    game.Frame();
}

// Closes a popup that has nothing to do with the lesson.
bool NewPlayer::ClosePopup() {
    const Object* close = game.TheApp().ById("buttonClose");
    if (!close || !IsThere(*close) || !close->FindAbove<AbstractModalController>())
        return false;
    Tap(game.MiddleOf("buttonClose"));
    return true;
}

bool NewPlayer::AnswerPopup() {
    for (const char* id : {"claimButtonReference", "button", "confirmButton", "confirm"})
        if (const Object* found = game.TheApp().ById(id);
            found && found->Get<Button>() && IsThere(*found) &&
            found->FindAbove<AbstractModalController>()) {
            Tap(game.MiddleOf(id));
            return true;
        }
    return false;
}

} // namespace Kwy
