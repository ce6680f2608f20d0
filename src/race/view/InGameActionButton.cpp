#include "race/view/InGameActionButton.h"

#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/FeatureLessons.h"
#include "online/SpriteLoader.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionSelectionController.h"
#include "runtime/SoundManager.h"
#include "team/ActionsLevelingManager.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(InGameActionButton);

using enum CyclistActionType;

constexpr float LOWERED_Y_POS = -500;
constexpr float DEFAULT_BUTTON_MOVEMENT_SPEED = 800; // units a second, at most
constexpr float LONG_PRESS_SECONDS = 0.75f, STAYS_UP_SECONDS = 0.4f, SINKING_SECONDS = 2;
constexpr float LINES_COLOR_ANIMATION_TIME = 0.5f;
constexpr Vector2 LEAST_NAME{175, 72}; // two lines, or the longest word

void InGameActionButton::Wire(Wiring& w) {
    WIRE(Label, ActionIcon, BackgroundLeft, BackgroundRight, BackgroundPartForIndividualActions,
         pressable, defaultTextColor, warningTextColor);
}

void InGameActionButton::Setup(InGameActionSelectionController& newPanel,
                               CyclistActionType newAction) {
    panel = &newPanel;
    action = newAction;
    nameSize = Label->object->Size();
    SpriteLoader::LoadSprite(ActionIcon, CARD_PICTURES, std::string(GetActionIconName(action)));
    const int level = ActionsLevelingManager::Instance().GetCurrentLevelActionData(action);
    for (const Ref<Image>& half : {BackgroundLeft, BackgroundRight})
        SpriteLoader::LoadSprite(half, CARD_PICTURES, std::to_string(level));
    BackgroundPartForIndividualActions->SetActive(IsIndividualyRegardedAction(action));
    object->SetPosition({0, LOWERED_Y_POS});
    object->SetActive(false);
}

void InGameActionButton::Build(bool aloneInGroup, bool impossibleSoon) {
    canActionBeImpossibleSoon = impossibleSoon;
    Label->text = Localized(GetActionNameId(action, aloneInGroup));
}

void InGameActionButton::AssignPositionAndShow(float index, int count, bool show, bool immediate) {
    if (show) {
        if (!shown && object->Position().y <= LOWERED_Y_POS + 1)
            immediate = true;
        positionIndex = index;
        currentButtonsCount = count;
        object->SetActive(true);
        if (immediate)
            object->SetPosition({GetPosX(index, count), object->Position().y});
    }
    if (shown && !show)
        hiddenTimer = SINKING_SECONDS;
    shown = show;
}

void InGameActionButton::OnLateUpdate() {
    const float seconds = RealFrameSeconds();
    clickedTimer -= seconds;
    Move(std::min(seconds, 2.0f));
    ShowWarning(seconds);
    const bool autoplay = GameplayController::Instance()->TheRace()->AutoplayOn();
    const float share = std::min(1.0f, seconds * 3);
    const float scale = object->Scale().x + ((autoplay ? 0.8f : 1.0f) - object->Scale().x) * share;
    object->SetScale(scale);
    // A small card's name can still be read, and stays on the card.
    Label->object->SetScale(1 / scale);
    const Vector2 room = nameSize * scale;
    Label->object->SetSize({std::max(room.x, LEAST_NAME.x), std::max(room.y, LEAST_NAME.y)});
    const Color wanted = autoplay ? Color{0.5f, 0.5f, 0.5f, 1} : Color{1, 1, 1, 1};
    for (const Ref<Image>& half : {BackgroundLeft, BackgroundRight})
        half->color = Mix(half->color, wanted, share);

    if (showDragObjectTimer > 0) {
        showDragObjectTimer -= seconds;
        if (showDragObjectTimer <= 0 && IsDragEnabled()) {
            isPressedLong = true;
            App::Current().Input().BeginDrag(*object);
        }
    }
    if (!shown && clickedTimer <= 0) {
        hiddenTimer -= seconds;
        if (hiddenTimer <= 0)
            object->SetActive(false);
    }
}

void InGameActionButton::Move(float seconds) {
    const auto step = [seconds](float way) {
        const float most = DEFAULT_BUTTON_MOVEMENT_SPEED * seconds;
        return std::clamp(std::min(1.0f, seconds * 10) * way, -most, most);
    };
    const Vector2 now = object->Position();
    const float height = shown || clickedTimer > 0 ? BUTTON_Y_POS : LOWERED_Y_POS;
    object->SetPosition({now.x + step(GetPosX(positionIndex, currentButtonsCount) - now.x),
                         now.y + step(height - now.y)});
}

// The name pulses while the action may soon be gone.
void InGameActionButton::ShowWarning(float seconds) {
    linesColorTimer = std::fmod(linesColorTimer + seconds, 2 * LINES_COLOR_ANIMATION_TIME);
    const float share = std::abs(linesColorTimer / LINES_COLOR_ANIMATION_TIME - 1);
    const bool warns = canActionBeImpossibleSoon && clickedTimer <= 0;
    Label->color = Mix(defaultTextColor, warningTextColor, warns ? share : 0);
}

bool InGameActionButton::IsDragEnabled() const {
    return IsIndividualyRegardedAction(action) &&
           !GameplayController::Instance()->TheRace()->AutoplayOn() &&
           !FeatureLessons::IsFirstDuelRunning();
}

void InGameActionButton::OnPointerDown(const Touch& touch) {
    showDragObjectTimer = LONG_PRESS_SECONDS;
    isPressedLong = false;
    pressable->SetPosition({0, -8});
}

void InGameActionButton::OnPointerUp(const Touch& touch) {
    showDragObjectTimer = -1;
    pressable->SetPosition({0, 0});
}

void InGameActionButton::OnTap(const Touch& touch) {
    if (!panel)
        return;
    if (GameplayController::Instance()->TheRace()->AutoplayOn())
        return panel->ShowWhoRides();
    SoundManager::Instance().PlaySound(ActionSets::OFFENSIVE.Has(action) ? "ATTACK"
                                                                         : "MENU_SELECT");
    const bool isAskedFor =
        action == SPRINTING_SPRINT_BEHIND_SOMEONE && FeatureLessons::IsFirstSprintToCome();
    if (FeatureLessons::IsFirstDuelRunning() && !isAskedFor)
        return;
    clickedTimer = STAYS_UP_SECONDS;
    panel->CardTapped(action);
}

void InGameActionButton::OnBeginDrag(const Touch& touch) {
    showDragObjectTimer = -1;
    panel->OnActionBeginDrag(*this, touch);
}

void InGameActionButton::OnDrag(const Touch& touch) {
    panel->OnActionDrag(*this, touch);
}

// If the finger is lifted over the card itself, the action is not for a single rider. The drag then
// counts as a tap, unless it began with a long press.
void InGameActionButton::OnEndDrag(const Touch& touch) {
    const auto at = object->FromScreen(touch.position);
    const bool isOverCard = at && object->Area().Contains(*at);
    panel->OnActionDragEnd(*this, touch, !isOverCard);
    if (isOverCard && !isPressedLong)
        OnTap(touch);
}

} // namespace Kwy
