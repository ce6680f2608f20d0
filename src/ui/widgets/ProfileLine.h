#pragma once

#include "engine/Widgets.h"

#include <vector>

namespace Kwy {

// The heights of a stage from start to finish as a yellow line over blue land.
class ProfileLine : public Widget {
public:
    std::vector<float> heights; // at even distances
    Vector2 range;              // heights at the lower and upper edge; both 0: its own
    float width = 9;

    bool CatchesTouches() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    std::vector<Vector2> PointsIn(Rect area) const;
    Color line, top, bottom;
    PicturePtr end; // which is round
};

} // namespace Kwy
