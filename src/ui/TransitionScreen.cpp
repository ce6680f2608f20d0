#include "ui/TransitionScreen.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/AnimatorHandler.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(TransitionScreen);

constexpr int ABOVE_ALL_SCREENS = 1000;

void TransitionScreen::Change(Ref<AbstractScreen> next) {
    object->SetActive(true);
    nextScreen = next;
    if (screenManager)
        screenManager->nextScreen = next;
    TransitionIn();
    if (container)
        container->order = ABOVE_ALL_SCREENS;
    if (screenManager) {
        screenManager->ChangeScreenDetected(screenManager->currentScreen, next);
        screenManager->currentScreen = next;
    }
}

void TransitionScreen::TransitionIn() {
    DropExit();
    Enable();
    if (!animator) {
        afterTransitionIn();
        return;
    }
    animator->SetEnabled(true);
    animator->Play("transitionIn");
    Start(moving, AnimatorHandler::endTransition(animator, {Bind([this] { afterTransitionIn(); })},
                                                 "transitionIn"));
}

void TransitionScreen::afterTransitionIn() {
    if (parentScreen)
        parentScreen->Disable();
    EnterNext();
    TransitionOut(nullptr, {});
}

void TransitionScreen::TransitionOut(UIManager::IInteractiveElement*, const Callbacks& callbacks) {
    Callbacks all{Bind([this] { afterTransitionOut(); })};
    all.insert(all.end(), callbacks.begin(), callbacks.end());
    if (!animator) {
        for (const Callback<>& callback : all)
            callback();
        return;
    }
    if (parentScreen && parentScreen != nextScreen)
        parentScreen->Disable();
    animator->SetEnabled(true);
    animator->Play("transitionOut");
    Start(moving, AnimatorHandler::endTransition(animator, all, "out", false));
}

void TransitionScreen::afterTransitionOut() {
    Disable();
    if (animator)
        animator->SetEnabled(false);
}

} // namespace Kwy
