#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

class InteractiveElement;
class ScreenManager;

using Callbacks = std::vector<Callback<>>;

namespace UIManager {

// What appears, is used and disappears: a full screen or a popup.
class IInteractiveElement {
public:
    virtual ~IInteractiveElement() = default;
    virtual void TransitionIn() = 0;
    // Towards the next one, or none; the callbacks run once it has gone.
    virtual void TransitionOut(IInteractiveElement* next, const Callbacks& callbacks) = 0;
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    virtual void Open() = 0;
    virtual void Close() = 0;
    virtual Ref<Canvas> getContainer() = 0;
};

// Another way for a popup to come and go than the clips of an animator. It sits on the same object
// and switches the popup off when that has gone.
class ITransition {
public:
    virtual ~ITransition() = default;
    virtual void Build(InteractiveElement& target) = 0;
    virtual void TransitionIn() = 0;
    virtual void TransitionOut() = 0;
};

} // namespace UIManager

// Keeps taps away from a screen or popup that is on its way out, and from what lies below it: a
// second tap on a closing question must not answer it again.
class LeavingCover {
public:
    void Spread(Object& over);
    void Remove();

private:
    Ref<Object> cover;
};

// The base of all popups and overlays. The screen manager builds it once and keeps it switched off
// until it is opened.
class InteractiveElement : public Component, public UIManager::IInteractiveElement {
public:
    virtual void Build();
    void Open() override;
    void Close() override;
    Ref<Canvas> getContainer() override { return container; }
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    void Enable() override;
    void Disable() override;

    bool IsStillOpen() const { return opened; }

    bool opened = false;
    Ref<Kwy::ScreenManager> ScreenManager; // that has opened it

protected:
    void Wire(Wiring& w) override; // the actions "Open POPUP" and "Change SCREEN" for what is in it

    Ref<Canvas> container;
    Ref<Animator> animator;

private:
    void ChangeTo(std::string screen);
    void OpenOther(std::string popup);

    TaskHandle leaving;
    Callbacks afterLeaving;
    LeavingCover cover;
};

} // namespace Kwy
