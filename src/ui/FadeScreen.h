#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

// A screen that fades in and out as a whole instead of playing clips. It stays built.
class FadeScreen : public AbstractScreen {
public:
    void Build() override;
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    void endTransitionOut() override;

    float transitionOutFadeTime = 0.5f, transitionInFadeTime = 0.5f; // seconds

protected:
    void Wire(Wiring& w) override;
    void DropExit() override;
};

} // namespace Kwy
