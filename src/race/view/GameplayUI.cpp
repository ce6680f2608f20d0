#include "race/view/GameplayUI.h"

#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionSelectionController.h"
#include "race/view/InGameOverlayUIController.h"
#include "race/view/ResultScreen.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(GameplayUI);

static PerRun<Ref<GameplayUI>> shownUI;

GameplayUI* GameplayUI::Instance() {
    return shownUI->Get();
}

void GameplayUI::Wire(Wiring& w) {
    WIRE(ActionSelection, OverlayUI, fadedGroups, winParticles);
}

void GameplayUI::OnCreate() {
    *shownUI = this;
}

void GameplayUI::ShowGameplayUI(bool show) {
    ActionSelection->object->SetActive(show);
    OverlayUI->object->SetActive(show);
}

void GameplayUI::ShowResults() {
    ResultScreen = Template::Named("ResultScreen").Make(*object).Get<Kwy::ResultScreen>();
    ResultScreen->TransitionIn();
}

void GameplayUI::PlayWinAnimation() {
    winParticles->SetActive(true);
}

void GameplayUI::EndWinAnimation(const Cyclist& winner) {
    winParticles->SetActive(false);
    ActionSelection->ShowWinner(winner);
}

void GameplayUI::OnQuitClick() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    GameplayController::Instance()->Quit();
}

void GameplayUI::OnUpdate() {
    GameplayController* race = GameplayController::Instance();
    // The player cannot end a pause while its button is hidden, so it ends here.
    if (race && race->IsPaused() && !OverlayUI->object->IsSwitchedOn() &&
        !RunningLesson::IsMandatoryTutorialInProgress())
        race->Pause(false);
    const float change = race && race->IsWinAnimationPlaying() ? -RealFrameSeconds() : 1;
    for (const Ref<Object>& group : fadedGroups)
        if (group)
            group->opacity = std::clamp(group->opacity + change, 0.0f, 1.0f);
}

// --- Lessons

void GameplayUI::ShowForLesson(bool withOverlay) {
    ActionSelection->object->SetActive(true);
    OverlayUI->object->SetActive(withOverlay);
}

void GameplayUI::TutorialOnly_ShowActionSelection(CyclistActionType actionToShow) {
    ShowForLesson(false);
    ActionSelection->TutorialOnly_ShowActionSelection(actionToShow);
}

void GameplayUI::TutorialOnly_ShowActionSelectionWithGoal(CyclistActionType actionToShow) {
    ShowForLesson(true);
    ActionSelection->TutorialOnly_ShowActionSelection(actionToShow);
    OverlayUI->TutorialOnly_ShowGoal();
}

void GameplayUI::TutorialOnly_ShowActionSelectionWithMinimap(CyclistActionType actionToShow,
                                                             LessonMarks marks) {
    ShowForLesson(true);
    ActionSelection->TutorialOnly_ShowActionSelection(actionToShow, marks.names, marks.autoplay);
    OverlayUI->TutorialOnly_ShowMinimap(marks.fastForward, marks.gates);
}

void GameplayUI::TutorialOnly_ShowActionSelectionWithMinimapFF(CyclistActionType actionToShow) {
    TutorialOnly_ShowActionSelectionWithMinimap(actionToShow, {.fastForward = true});
}

void GameplayUI::TutorialOnly_ShowAlsoAutoplay() {
    ShowForLesson(true);
    ActionSelection->TutorialOnly_ShowAlsoAutoplay();
}

void GameplayUI::TutorialOnly_Reset() {
    ShowForLesson(true);
    ActionSelection->TutorialOnly_Reset();
    OverlayUI->TutorialOnly_Reset();
}

void GameplayUI::TutorialOnly_EverythingExceptMinimap() {
    ShowForLesson(true);
    OverlayUI->HideGatePins();
}

void GameplayUI::TutorialOnly_ShowEmptyCyclistBubbles() {
    ShowForLesson(false);
    ActionSelection->TutorialOnly_ShowEmptyCyclistBubbles();
}

void GameplayUI::TutorialOnly_ShowOnlyCyclistBoxes() {
    ShowForLesson(false);
    ActionSelection->TutorialOnly_ShowOnlyCyclistBoxes();
}

void GameplayUI::TutorialOnly_ShowAlsoActionSelection() {
    ShowForLesson(false);
    ActionSelection->TutorialOnly_ShowAlsoActionSelection();
}

void GameplayUI::TutorialOnly_ShowEverythingExceptGoalAndFF() {
    ShowForLesson(true);
    ActionSelection->TutorialOnly_ShowEverythingExceptGoalAndFF();
    OverlayUI->TutorialOnly_ShowEverythingExceptGoalAndFF();
}

} // namespace Kwy
