#include "tutorial/TutorialTextBox.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/ContextTutorials.h"
#include "menu/Neighbours.h"
#include "menu/TellInTurn.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "ui/widgets/Animations.h"

namespace Kwy {

REGISTER_COMPONENT(TutorialHandUI);
REGISTER_COMPONENT(TutorialTextBox);

namespace {

constexpr float SECONDS_BETWEEN_LOOKS = 1;
constexpr double SECONDS_BEFORE_HOLDING = 1;
constexpr int RIGHT_SIDE = 4; // the table's value for the right side; all others mean the left side
constexpr float WIDTH = 0.3f, HEIGHT = 0.7f; // of the screen

bool IsRaceOfAnotherKind() {
    const GameplayController* controller = GameplayController::Instance();
    const Race* race = controller ? controller->TheRace() : nullptr;
    return race && race->Setup.Mode != RaceMode::HEAD_TO_HEAD;
}

} // namespace

// --- The hand

void TutorialHandUI::Wire(Wiring& w) {
    int type = 0;
    w.Optional("tutorialTypeToActivate", type);
    tutorialTypeToActivate = TutorialType(type);
    WIRE_OPTIONAL(tutorialStepToActivate);
    WIRE(elementsToActivate);
}

void TutorialHandUI::OnCreate() {
    for (const Ref<Object>& element : elementsToActivate)
        element->SetActive(false);
}

void TutorialHandUI::SetNewValues(TutorialType type, int step) {
    tutorialTypeToActivate = type;
    tutorialStepToActivate = step;
    checkTimer = 0;
}

void TutorialHandUI::OnUpdate() {
    if (!TimeIsUp(checkTimer, SECONDS_BETWEEN_LOOKS))
        return;
    if (tutorialTypeToActivate == TutorialType::ONE_ON_ONE && IsRaceOfAnotherKind())
        return;
    for (const Ref<Object>& element : elementsToActivate)
        element->SetActive(IsWanted());
}

bool TutorialHandUI::IsWanted() const {
    const TutorialData* current = Tutorial::TutorialController::Instance().CurrentTutorialData();
    return current && current->TutorialType() == tutorialTypeToActivate &&
           current->currentTutorialStep == tutorialStepToActivate;
}

// --- The box

void TutorialTextBox::Wire(Wiring& w) {
    WIRE(textLabel, personImage);
    WIRE_OPTIONAL(tutorialHand, keepsPlace);
    w.Action("BoxTapped", &TutorialTextBox::BoxTapped);
}

TutorialData* TutorialTextBox::Shown() const {
    return Tutorial::TutorialStateData::Instance().GetTutorialOfType(tutorialType);
}

void TutorialTextBox::Setup(TutorialData& tutorial) {
    tutorialType = tutorial.TutorialType();
    if (tutorial.CurrentStep())
        InternalSetup(tutorial);
    else
        Hide(false);
}

void TutorialTextBox::Say(TutorialData* tutorial, bool mayBegin) {
    const bool isOn = tutorial && (tutorial->currentTutorialStep == currentlyDisplayedStep ||
                                   (mayBegin && !IsMenuBusy()));
    if (isOn)
        Setup(*tutorial);
    object->SetActive(isOn);
}

bool Neighbours::IsCoachSpeaking() {
    return App::Current().Find<TutorialTextBox>() != nullptr;
}

void TutorialTextBox::Hide(bool show) {
    object->SetActive(show);
    holding.Stop();
    ResumeGameplay();
}

void TutorialTextBox::BoxTapped() {
    if (TutorialData* tutorial = Shown())
        tutorial->BoxTapped();
}

void TutorialTextBox::PauseGameplay() {
    if (GameplayController* race = GameplayController::Instance())
        race->SetFastForwardingSpeed(0);
}

void TutorialTextBox::ResumeGameplay() {
    if (GameplayController* race = GameplayController::Instance())
        race->SetFastForwardingSpeed(1);
}

void TutorialTextBox::EnableNeededObjects(bool shown) {
    for (const auto& child : object->Children())
        child->SetActive(shown);
}

void TutorialTextBox::InternalSetup(const TutorialData& tutorial) {
    if (tutorial.currentTutorialStep == currentlyDisplayedStep)
        return;
    const TutorialStepStaticData& step = *tutorial.CurrentStep();
    currentScreenName = step.ScreenToTriggerOn;
    currentlyDisplayedStep = tutorial.currentTutorialStep;
    const bool hasText = step.TextLocalizationId.size() > 1;
    object->SetActive(true);
    EnableNeededObjects(hasText);
    if (hasText) {
        textLabel->text = App::Current().TextOf(step.TextLocalizationId);
        if (auto* swelling = object->Find<GenericAnimationScaleChange>())
            swelling->Restart();
        if (!keepsPlace)
            StandAt(step.PositionIndex == RIGHT_SIDE);
    }
    if (tutorialHand) {
        tutorialHand->object->SetActive(hasText && !step.IsSpecialActionNeeded);
        // The table counts the sentences of duels from 0, and all others from 1.
        tutorialHand->SetNewValues(step.TutorialType, step.TutorialType == TutorialType::ONE_ON_ONE
                                                          ? step.StepNumber
                                                          : step.StepNumber - 1);
    }
    holding.Stop();
    holding = AfterReal(SECONDS_BEFORE_HOLDING, Bind([this, holds = step.ShouldPauseGameplay] {
                            holds ? PauseGameplay() : ResumeGameplay();
                        }));
}

void TutorialTextBox::StandAt(bool rightSide) {
    object->SetAnchors({rightSide ? 1 - WIDTH : 0, 0}, {rightSide ? 1 : WIDTH, HEIGHT});
    object->SetPosition({});
    personImage->SetScale(Vector2{rightSide ? -1.0f : 1.0f, 1});
}

void TutorialTextBox::OnUpdate() {
    TutorialData* tutorial = Shown();
    if (!tutorial || tutorial->currentTutorialStep == currentlyDisplayedStep)
        return;
    if (tutorial->IsNeededNowForScreen(currentScreenName))
        Setup(*tutorial);
    else
        Hide(false);
}

// When the page opens again, other popups come first, and then the sentence from its beginning.
void TutorialTextBox::OnDisable() {
    currentlyDisplayedStep = -1;
}

} // namespace Kwy
