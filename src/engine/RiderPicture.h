#pragma once

#include "engine/Widgets.h"
#include "engine/World.h"

namespace Kwy {

// A rider on a canvas, as large as the element allows: for cards, lists and podiums.
class RiderPicture : public Widget {
public:
    RiderPose pose;
    float frameRate = 12;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
};

} // namespace Kwy
