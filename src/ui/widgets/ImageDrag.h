#pragma once

#include "engine/Component.h"
#include "engine/Input.h"
#include "engine/Names.h"

namespace Kwy {

// Lets the player drag a copy of an image across the screen. Listeners of `EndDrag` decide what
// happens where it is dropped.
class ImageDrag : public Component, public TouchTarget {
public:
    static ImageDrag& Provide(Image& image); // the one it has, or a new one

    Event<Touch> EndDrag;
    Event<> Tapped;             // and not dragged
    bool dragOnSurfaces = true; // the copy is turned like what lies below it
    bool hideOriginal = false;  // while it is dragged
    Vector2 scaleFactor{1, 1};

    bool TakesDrags(Vector2) const override { return true; }
    void OnTap(const Touch&) override { Tapped.Raise(); }
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    void Wire(Wiring& w) override;
    void OnDisable() override; // nothing stays under a finger whose image is gone

private:
    void Carry(const Touch& touch);
    void LetGo();
    Ref<Object> m_DraggingIcon, m_DraggingPlane;
};

} // namespace Kwy
