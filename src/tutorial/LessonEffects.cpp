#include "tutorial/LessonEffects.h"

#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "race/view/GameplayController.h"
#include "tutorial/LessonLight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Kwy {

REGISTER_COMPONENT(IngameTutorialStepUIWithMovingRectangle);
REGISTER_COMPONENT(IngameTutorialFrame);
REGISTER_COMPONENT(IngameTutorialAdvices);
REGISTER_COMPONENT(IngameTutorialFade);
REGISTER_COMPONENT(TutorialAnimatedArrow);
REGISTER_COMPONENT(TutorialAnimatedArrowWithReposition);

// --- A strip in the light

void IngameTutorialStepUIWithMovingRectangle::Wire(Wiring& w) {
    IngameTutorialStepUI::Wire(w);
    WIRE_OPTIONAL(LeftFade, RightFade);
    WIRE(Rectangle);
    WIRE_OPTIONAL(halfWidth);
}

void IngameTutorialStepUIWithMovingRectangle::SetRectangleAndFades(Vector2 lit) {
    const float middle = lit.x / App::Current().PictureSize().x;
    Rectangle->SetAnchors({middle - halfWidth, 0}, {middle + halfWidth, 1});
    if (LeftFade)
        LeftFade->SetAnchors({0, 0}, {middle - halfWidth, 1});
    if (RightFade)
        RightFade->SetAnchors({middle + halfWidth, 0}, {1, 1});
    lastPositionOfObject = lit;
}

void IngameTutorialStepUIWithMovingRectangle::OnUpdate() {
    if (const Vector2 now = GetPositionOfObject(); now != lastPositionOfObject && now != Vector2{})
        SetRectangleAndFades(now);
}

// --- A frame

void IngameTutorialFrame::Wire(Wiring& w) {
    WIRE(Rectangle);
}

void IngameTutorialFrame::SetTarget(const Object* target, std::function<bool()> clearCondition) {
    targetObject = target;
    clearTargetCondition = std::move(clearCondition);
    if (!target)
        Rectangle->SetScale(0);
}

void IngameTutorialFrame::OnUpdate() {
    Rectangle->SetScale(targetObject ? 1 : 0);
    if (!targetObject)
        return;
    const Rect place = LessonLight::PlaceOf(*targetObject);
    Rectangle->SetAnchors({place.x, place.y}, {place.x + place.width, place.y + place.height});
    if (clearTargetCondition && clearTargetCondition())
        targetObject = nullptr;
}

// --- Advice

void IngameTutorialAdvices::Wire(Wiring& w) {
    IngameTutorialStepUI::Wire(w);
    WIRE(Alert, Blocker);
}

// Pauses the race without the pause screen.
void IngameTutorialAdvices::HoldRace(bool held) {
    if (GameplayController* race = GameplayController::Instance())
        race->SetFastForwardingSpeed(held ? 0 : 1);
}

void IngameTutorialAdvices::Setup(std::vector<std::string> ids) {
    localizationIds = std::move(ids);
    currentId = 0;
    object->SetActive(!localizationIds.empty());
    if (localizationIds.empty())
        return;
    HoldRace(true);
    ShowText();
}

void IngameTutorialAdvices::ShowText() {
    tutorialText->text = Localized(localizationIds[currentId]);
}

void IngameTutorialAdvices::Tapped() {
    if (++currentId < localizationIds.size())
        return ShowText();
    object->SetActive(false);
    HoldRace(false);
}

// Hidden while the player himself has paused the race.
void IngameTutorialAdvices::OnUpdate() {
    const GameplayController* race = GameplayController::Instance();
    const bool isShown = !race || !race->IsPaused();
    Alert->SetActive(isShown);
    Blocker->SetActive(isShown);
}

// --- Fade to black

void IngameTutorialFade::Wire(Wiring& w) {
    WIRE(Fade);
}

void IngameTutorialFade::ShowFade(float seconds, Callback<> callback) {
    timer = 0;
    animationTime = seconds;
    isFinished = false;
    finishCallback = std::move(callback);
    Fade->color = {0, 0, 0, 0};
    Fade->object->SetActive(true);
}

void IngameTutorialFade::OnUpdate() {
    if (isFinished)
        return;
    timer += FrameSeconds();
    isFinished = timer >= animationTime;
    Fade->color.a = isFinished ? 1 : timer / animationTime;
    if (isFinished)
        std::exchange(finishCallback, {})();
}

// --- Arrows

void TutorialAnimatedArrow::Wire(Wiring& w) {
    WIRE(container, opacityGroup, animatedArrow);
    WIRE_OPTIONAL(arrowPositioner, animationLength, animatedArrowScale);
}

void TutorialAnimatedArrow::OnCreate() {
    const Vector2 size = container->Size();
    const float slope = std::asin(std::min(1.0f, size.x / std::max(1.0f, size.y)));
    animatedArrow->SetAngle(-slope * 180 / std::numbers::pi_v<float>);
    Show(0);
}

void TutorialAnimatedArrow::OnUpdate() {
    animationTimer += RealFrameSeconds();
    if (animationTimer >= animationLength)
        animationTimer = 0;
    Show(std::max(0.0f, animationTimer) / animationLength);
}

void TutorialAnimatedArrow::Show(float share) {
    opacityGroup->opacity = 4 * share * (1 - share);
    animatedArrow->SetScale(animatedArrowScale * share);
}

void TutorialAnimatedArrowWithReposition::Wire(Wiring& w) {
    TutorialAnimatedArrow::Wire(w);
    WIRE_OPTIONAL(animatedPosFactor, delay);
}

void TutorialAnimatedArrowWithReposition::OnEnable() {
    animationTimer = -delay;
    Show(0);
}

void TutorialAnimatedArrowWithReposition::Show(float share) {
    constexpr float WAY = 0.35f; // the length of its movement, as a share of the container's height
    TutorialAnimatedArrow::Show(share);
    if (arrowPositioner)
        arrowPositioner->SetPosition({0, container->Size().y * WAY * animatedPosFactor * share});
}

} // namespace Kwy
