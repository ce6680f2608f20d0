#include "race/view/GameplayUI.h"

#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionSelectionController.h"
#include "race/view/InGameNotifications.h"
#include "race/view/InGameOverlayUIController.h"
#include "race/view/ResultScreen.h"
#include "runtime/SoundManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(GameplayUI);

static PerRun<Ref<GameplayUI>> instance;

GameplayUI* GameplayUI::Instance() {
    return instance->Get();
}

void GameplayUI::Wire(Wiring& w) {
    w("ActionSelection", ActionSelection);
    w("OverlayUI", OverlayUI);
    w("fadedGroups", fadedGroups);
    w("winParticles", winParticles);
    w("WinNotification", WinNotification);
}

void GameplayUI::OnCreate() {
    *instance = this;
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
    WinNotification->ShowWinner(winner);
}

void GameplayUI::OnQuitClick() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    GameplayController::Instance()->Quit();
}

void GameplayUI::OnUpdate() {
    const GameplayController* race = GameplayController::Instance();
    const float change = race && race->IsWinAnimationPlaying() ? -RealFrameSeconds() : 1;
    for (const Ref<Object>& group : fadedGroups)
        if (group)
            group->opacity = std::clamp(group->opacity + change, 0.0f, 1.0f);
}

} // namespace Kwy
