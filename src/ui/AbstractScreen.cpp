#include "ui/AbstractScreen.h"

#include "base/Log.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "ui/AnimatorHandler.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(AbstractScreen);

void AbstractScreen::Wire(Wiring& w) {
    w.Optional("customPrevScreen", prevScreenName);
    w.Optional("transitionScreen", transitionTemplate);
    WIRE_OPTIONAL(screenLabel);
    w.Action("Back", &AbstractScreen::GoBack);
    w.Action("Change", &AbstractScreen::ChangeTo);
    w.Action("Open", &AbstractScreen::OpenPopup);
}

void AbstractScreen::GoBack() {
    if (screenManager)
        screenManager->CustomPrevScreen();
}

void AbstractScreen::ChangeTo(std::string screen) {
    if (screenManager)
        screenManager->GoTo(screen);
}

void AbstractScreen::OpenPopup(std::string popup) {
    if (screenManager)
        screenManager->OpenInteractiveElement(screenManager->getElement(popup));
}

void AbstractScreen::startLoad(Callback<> whenLoaded) {
    Log::Info("The Screen " + label + " have no method to Load");
    whenLoaded();
}

void AbstractScreen::Build() {
    if (built)
        return;
    if (transitionTemplate && !transitionScreen) {
        // Beside this screen, which will be switched off meanwhile.
        transitionScreen = transitionTemplate.Make(*object->Parent()).Get<AbstractScreen>();
        ASSERT(transitionScreen, object->name + " has a transition screen that is no screen");
        transitionScreen->Build();
        transitionScreen->parentScreen = this;
        transitionScreen->screenManager = screenManager;
        transitionScreen->Disable();
    }
    label = object->name;
    container = object->Get<Canvas>();
    animator = object->Get<Animator>();
    if (!container)
        Log::Warning(Describe() + " - canvas needed");
    if (animator)
        animator->SetEnabled(false);
    built = true;
}

Ref<AbstractScreen> AbstractScreen::CustomPrevScreen() {
    if (!customPrevScreen && !prevScreenName.empty() && screenManager)
        customPrevScreen = screenManager->getScreen(prevScreenName);
    return customPrevScreen ? customPrevScreen : this;
}

void AbstractScreen::Change(Ref<AbstractScreen> next) {
    if (!transitionScreen) {
        if (screenManager)
            screenManager->Change(next);
        return;
    }
    transitionScreen->parentScreen = this;
    next->setParams(transitionScreen->screenModel);
    transitionScreen->Change(next);
    if (screenManager)
        screenManager->setPrevScreen(this);
}

void AbstractScreen::Enable() {
    if (!object->IsSwitchedOn())
        Stage::ShowNextWhole();
    if (container)
        container->visible = true;
    object->SetActive(true);
    SetEnabled(true);
}

void AbstractScreen::Disable() {
    cover.Remove();
    if (container)
        container->visible = false;
    object->SetActive(false);
    SetEnabled(false);
}

void AbstractScreen::UpTransition() {
    object->MoveToFront();
    animator->SetEnabled(true);
    object->SetActive(true);
    if (transitionScreen)
        transitionScreen->object->MoveToFront();
}

void AbstractScreen::DropExit() {
    moving.Stop();
    cover.Remove();
    for (const Callback<>& callback : std::exchange(afterLeaving, {}))
        callback();
}

void AbstractScreen::TransitionIn() {
    DropExit();
    Enable();
    if (!animator || !animator->IsInitialised())
        return;
    if (screenManager)
        screenManager->startTransitionIn();
    UpTransition();
    animator->CrossFade("out", 0);
    animator->Play("transitionIn");
    if (nextScreen)
        Start(moving, AnimatorHandler::endTransition(
                          animator, {Bind([this] { endTransitionIn(); })}, "transitionIn"));
}

void AbstractScreen::TransitionOut(UIManager::IInteractiveElement* next,
                                   const Callbacks& callbacks) {
    DropExit();
    nextScreen = dynamic_cast<AbstractScreen*>(next);
    // After two quick changes this screen may not have appeared yet. Then it plays no exit.
    const bool isShown = object->IsActive();
    if (isShown)
        Enable();
    if (isShown && animator && animator->IsInitialised()) {
        cover.Spread(*object);
        UpTransition();
        animator->Play("transitionOut");
        afterLeaving = callbacks;
        Start(moving, AnimatorHandler::endTransition(animator, {Bind([this] { EndExit(); })},
                                                     "transitionOut"));
        return;
    }
    afterLeaving = callbacks;
    EndExit();
}

void AbstractScreen::EndExit() {
    const Callbacks callbacks = std::exchange(afterLeaving, {});
    endTransitionOut();
    for (const Callback<>& callback : callbacks)
        callback();
}

void AbstractScreen::endTransitionOut() {
    Disable();
    Destroy();
    toNext();
}

void AbstractScreen::toNext() {
    if (container)
        container->visible = false;
    if (animator)
        animator->SetEnabled(false);
    EnterNext();
}

void AbstractScreen::EnterNext() {
    // Meanwhile the player may have chosen another one.
    if (nextScreen && (!screenManager || screenManager->nextScreen == nextScreen))
        nextScreen->TransitionIn();
}

} // namespace Kwy
