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

    float HeightAt(float share) const; // of the drawn line above its lower edge, in units

    bool CatchesTouches() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    std::vector<Vector2> PointsIn(Rect area) const;
    std::vector<Vertex> LandBelow(const std::vector<Vector2>& points, const Rect& area) const;
    struct Shape {
        Rect area;
        std::vector<float> heights;
        std::vector<Vector2> points;
        std::vector<Vertex> land;
    };
    const Shape& ShapeIn(const Rect& area) const;

    Color line, top, bottom;
    PicturePtr end;      // which is round
    mutable Shape shape; // as it was drawn last
};

} // namespace Kwy
