#include "ui/InteractiveElement.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "ui/AnimatorHandler.h"
#include "ui/ScreenManager.h"

#include <utility>

namespace Kwy {

void LeavingCover::Spread(Object& over) {
    Remove();
    cover = &over.AddChild("LeavingCover");
    cover->FillParent();
    cover->Add<Image>().color.a = 0;
}

void LeavingCover::Remove() {
    if (cover)
        cover->DestroyNow();
}

Task AnimatorHandler::endTransition(Ref<Animator> animator, Callbacks callbacks, std::string clip,
                                    bool diff) {
    bool isOver = false;
    while (!isOver) {
        co_await EndOfFrame();
        const std::string current = animator ? animator->CurrentClip() : "";
        isOver = !current.empty() && (current != clip) == diff;
    }
    for (const Callback<>& callback : callbacks)
        callback();
}

void InteractiveElement::Wire(Wiring& w) {
    w.Action("Change", &InteractiveElement::ChangeTo);
    w.Action("Open", &InteractiveElement::OpenOther);
}

void InteractiveElement::ChangeTo(std::string screen) {
    if (const Ref<Kwy::ScreenManager> manager = ScreenManager::Instance())
        manager->GoTo(screen);
}

void InteractiveElement::OpenOther(std::string popup) {
    if (const Ref<Kwy::ScreenManager> manager = ScreenManager::Instance())
        manager->OpenInteractiveElement(manager->getElement(popup));
}

void InteractiveElement::Build() {
    container = object->Get<Canvas>();
    animator = object->Get<Animator>();
    if (animator)
        animator->SetEnabled(false);
    if (UIManager::ITransition* transition = object->Get<UIManager::ITransition>())
        transition->Build(*this);
}

void InteractiveElement::Open() {
    opened = true;
    Enable();
    TransitionIn();
}

void InteractiveElement::Close() {
    if (ScreenManager)
        ScreenManager->CloseInteractiveElement();
    opened = false;
    TransitionOut(nullptr, {});
}

void InteractiveElement::Enable() {
    if (container)
        container->visible = true;
    SetEnabled(true);
    object->SetActive(true);
}

void InteractiveElement::Disable() {
    cover.Remove();
    if (animator) {
        animator->SetEnabled(false);
        object->opacity = 0; // where the next fade begins
    }
    if (container)
        container->visible = false;
    SetEnabled(false);
    object->SetActive(false);
}

void InteractiveElement::TransitionIn() {
    // If it is opened again while it disappears, it stays.
    if (leaving.IsRunning()) {
        leaving.Stop();
        for (const Callback<>& callback : std::exchange(afterLeaving, {}))
            callback();
    }
    cover.Remove();
    Enable();
    Stage::ShowNextWhole();
    if (UIManager::ITransition* transition = object->Get<UIManager::ITransition>()) {
        transition->TransitionIn();
    } else if (animator) {
        animator->SetEnabled(true);
        animator->Play("transitionIn");
    }
}

void InteractiveElement::TransitionOut(UIManager::IInteractiveElement*,
                                       const Callbacks& callbacks) {
    if (!object->IsActive()) {
        Disable();
        return;
    }
    if (leaving.IsRunning())
        return;
    cover.Spread(*object);
    if (UIManager::ITransition* transition = object->Get<UIManager::ITransition>()) {
        transition->TransitionOut();
    } else if (animator) {
        animator->SetEnabled(true);
        animator->Play("transitionOut");
        afterLeaving = callbacks;
        Callbacks all{Bind([this] { Disable(); })};
        all.insert(all.end(), callbacks.begin(), callbacks.end());
        Start(leaving, AnimatorHandler::endTransition(animator, all, "transitionOut"));
    } else {
        Disable();
    }
}

} // namespace Kwy
