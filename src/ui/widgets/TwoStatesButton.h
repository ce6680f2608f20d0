#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// A button with an on and an off look. This base only remembers the state; derived classes show it.
class TwoStatesButton : public Component {
public:
    Ref<Button> button; // that it wraps; found on its own object when the scene names none
    bool active = false;

    virtual void Enable() { active = true; }
    virtual void Disable() { active = false; }
    virtual void Toggle() { active ? Disable() : Enable(); }
    virtual void OnTouch() {}
    virtual void OnPress() {}
    virtual void Reset() { active = true; }
    virtual void ActiveTab() { active = true; }
    virtual void InactiveTab() {}
    virtual void DeactiveTab() { active = false; }

    // The middle of the button on the screen, for pointing at it. The width is its share of the
    // screen's, or 0 while it is not wholly in view.
    Vector2 GetButtonPosition(float& widthOfRectangle) const;

protected:
    void Wire(Wiring& w) override;
};

} // namespace Kwy
