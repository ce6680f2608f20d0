#include "ui/FadeScreen.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(FadeScreen);

void FadeScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE_OPTIONAL(transitionOutFadeTime, transitionInFadeTime);
}

void FadeScreen::Build() {
    AbstractScreen::Build();
    object->ignoresOpacityAbove = true;
}

void FadeScreen::TransitionIn() {
    DropExit();
    Enable();
    object->opacity = 0;
    if (container)
        container->visible = false;
    Tween::Opacity(*object, 1, transitionInFadeTime).Delay(0.01f).OnStart(Bind([this] {
        if (container)
            container->visible = true;
    }));
    if (screenManager)
        screenManager->startTransitionIn();
}

void FadeScreen::TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) {
    DropExit();
    nextScreen = dynamic_cast<AbstractScreen*>(next);
    afterLeaving = callbacks;
    if (!object->IsActive()) { // it has not come yet
        EndExit();
        return;
    }
    cover.Spread(*object);
    Tween::Opacity(*object, 0, transitionOutFadeTime).OnEnd(Bind([this] { EndExit(); }));
}

void FadeScreen::DropExit() {
    Tween::StopAll(*object);
    AbstractScreen::DropExit();
}

void FadeScreen::endTransitionOut() {
    Disable();
    EnterNext();
}

} // namespace Kwy
