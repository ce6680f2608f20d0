#include "tutorial/IngameTutorialStepUI.h"

#include "base/Log.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionSelectionController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/LessonLight.h"
#include "tutorial/TutorialUI.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(IngameTutorialStepUI);
REGISTER_COMPONENT(IngameTutorialRemark);
REGISTER_COMPONENT(IngameTutorialStepUIWithTimer);
REGISTER_COMPONENT(IngameTutorialStepUIWithFinger);

constexpr float LONGEST_FRAME = 0.1f, SHORTEST_ANIMATION = 0.01f; // seconds

float LessonSeconds() {
    return std::min(RealFrameSeconds(), LONGEST_FRAME);
}

// --- A sentence

void IngameTutorialStepUI::Wire(Wiring& w) {
    WIRE_OPTIONAL(tutorialText, does);
    if (!does.empty() && !GameplayControllerHandlerTutorial::HasDeed(does))
        w.Mistake("does", "no scripted race knows how to " + does);
    w.Action("Tapped", &IngameTutorialStepUI::Tapped);
}

void IngameTutorialStepUI::Tapped() {
    if (TutorialUI* lessons = TutorialUI::Instance(); lessons && !std::exchange(isDone, true))
        lessons->Tapped();
}

// --- A remark

void IngameTutorialRemark::Wire(Wiring& w) {
    IngameTutorialStepUI::Wire(w);
    WIRE(coach);
}

void IngameTutorialRemark::OnEnable() {
    IngameTutorialStepUI::OnEnable();
    constexpr float SECONDS = 5;
    coach->opacity = 1;
    leaving.Stop();
    leaving = AfterReal(SECONDS, Bind([this] { Tween::Opacity(*coach, 0, 0.3f).InRealTime(); }));
}

// --- A sentence that waits

void IngameTutorialStepUIWithTimer::Wire(Wiring& w) {
    IngameTutorialStepUI::Wire(w);
    WIRE_OPTIONAL(light, anywhere, tutorialStepForRectanglePositioning, waitingTime,
                  pauseAfterTimeEnds);
}

void IngameTutorialStepUIWithTimer::OnEnable() {
    IngameTutorialStepUI::OnEnable();
    ResetTimer();
    if (!light)
        return; // it has no text
    light->tapped = Bind([this] { Tapped(); });
    anywhere->SetActive(tutorialStepForRectanglePositioning < 0);
}

void IngameTutorialStepUIWithTimer::OnUpdate() {
    timer += LessonSeconds();
    const bool isOver = timer >= waitingTime;
    if (isOver && !pauseAfterTimeEnds)
        return Tapped();
    if (GameplayController& race = *GameplayController::Instance();
        isOver && race.GetFastForwardingSpeed() != 0)
        race.SetFastForwardingSpeed(0);
    if (tutorialStepForRectanglePositioning < 0)
        return;
    // A fast reader may tap while the race still rolls.
    const Object* lit = TutorialUI::FindObject(tutorialStepForRectanglePositioning);
    if (lit)
        return light->SetRectangleAndFades(LessonLight::PlaceOf(*lit));
    constexpr float PATIENCE = 2; // seconds, since a card takes a moment to appear
    if (timer < waitingTime + PATIENCE)
        return;
    anywhere->SetActive(true);
    if (!std::exchange(isLogged, true))
        Log::Warning(fmt::format("IngameTutorialStepUIWithTimer::OnUpdate - {} has nothing to "
                                 "light: element {}",
                                 does, tutorialStepForRectanglePositioning));
}

// --- A sentence that shows a drag

void IngameTutorialStepUIWithFinger::Wire(Wiring& w) {
    IngameTutorialStepUI::Wire(w);
    WIRE(Finger);
    WIRE_OPTIONAL(animationTime);
    animationTime = std::max(animationTime, SHORTEST_ANIMATION);
    WIRE_OPTIONAL(breakBetweenAnimations, offsetOfFinger, colorGradient, sizeCurve, positionCurve);
}

void IngameTutorialStepUIWithFinger::OnEnable() {
    IngameTutorialStepUI::OnEnable();
    timer = 0;
}

void IngameTutorialStepUIWithFinger::GetStartAndEndPosition() {
    const InGameActionSelectionController& panel = *GameplayUI::Instance()->ActionSelection;
    startPosition =
        panel.GetPositionOfAction(CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE).middle;
    endPosition =
        panel.GetBubblePosition(*GameplayController::Instance()->TheRace()->PlayerLeader).middle;
}

void IngameTutorialStepUIWithFinger::OnUpdate() {
    GetStartAndEndPosition();
    timer += LessonSeconds();
    const float share = std::max(0.0f, timer) / animationTime;
    Finger->color = colorGradient.At(share);
    Finger->object->SetScreenPosition(Mix(startPosition, endPosition, positionCurve.At(share)));
    Finger->object->SetPosition(Finger->object->Position() + offsetOfFinger);
    Finger->object->SetScale(sizeCurve.At(share));
    if (timer > animationTime)
        timer = -breakBetweenAnimations;
}

} // namespace Kwy
