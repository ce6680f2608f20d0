#pragma once

#include "engine/Widgets.h"

namespace Kwy {

struct BikeStaticData;

// A bike on its wheels, as large as the element allows.
class BikePicture : public Widget {
public:
    void Show(const BikeStaticData& bike);

    static constexpr Vector2 SIZE{340, 216}; // of the drawing; positions on the bike refer to it
    // Converts a position in the drawing into one in this element, from its lower left corner.
    Vector2 PlaceOf(Vector2 inDrawing) const;

protected:
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    Rect AreaOf(Rect inDrawing, const Rect& area) const;
    PicturePtr frame, wheel;
};

} // namespace Kwy
