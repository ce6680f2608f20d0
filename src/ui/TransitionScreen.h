#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

// A screen that covers the change from one screen to the next with an animation of its own. The old
// screen makes it from its template and lets it carry out each change.
class TransitionScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    void Change(Ref<AbstractScreen> next) override;
    virtual void afterTransitionOut();
    virtual void afterTransitionIn();
};

} // namespace Kwy
