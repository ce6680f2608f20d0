#pragma once

#include "engine/Component.h"
#include "engine/Input.h"

namespace Kwy {

// An element that the player can drag. It glides back to its place when he lets go.
class Draggable : public Component, public TouchTarget {
public:
    bool TakesDrags(Vector2) const override { return true; }
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

private:
    Vector2 home;
};

} // namespace Kwy
