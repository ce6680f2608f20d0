#include "team/BikePicture.h"

#include "base/Texts.h"
#include "data/BikeTables.h"
#include "engine/Object.h"
#include "online/SpriteLoader.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(BikePicture);

// The centres of the wheels in the drawing, which shows bikes without them, and the wheels' radius.
constexpr Vector2 REAR_WHEEL{74, 142}, FRONT_WHEEL{266, 142};
constexpr float WHEEL_RADIUS = 66;

void BikePicture::Show(const BikeStaticData& bike) {
    frame = wheel = nullptr;
    SpriteLoader::LoadSprite(Bind([this](PicturePtr picture) { frame = picture; }),
                             bike.ImageBundle, bike.ImageName);
    SpriteLoader::LoadSprite(Bind([this](PicturePtr picture) { wheel = picture; }),
                             bike.ImageBundle, ReplaceAll(bike.ImageName, "Bike_", "Wheel_"));
}

Rect BikePicture::AreaOf(Rect inDrawing, const Rect& area) const {
    const float scale = std::min(area.width / SIZE.x, area.height / SIZE.y);
    const float left = area.Middle().x - SIZE.x * scale / 2;
    const float top = area.Middle().y + SIZE.y * scale / 2;
    return {left + inDrawing.x * scale, top - (inDrawing.y + inDrawing.height) * scale,
            inDrawing.width * scale, inDrawing.height * scale};
}

Vector2 BikePicture::PlaceOf(Vector2 inDrawing) const {
    const Rect area = object->Area();
    return AreaOf({inDrawing.x, inDrawing.y, 0, 0}, {0, 0, area.width, area.height}).Middle();
}

void BikePicture::Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                       float opacity) {
    PictureLook look;
    look.color = {1, 1, 1, opacity};
    for (const Vector2 middle : {REAR_WHEEL, FRONT_WHEEL})
        if (wheel)
            painter.DrawPicture(*wheel, toScreen,
                                AreaOf({middle.x - WHEEL_RADIUS, middle.y - WHEEL_RADIUS,
                                        2 * WHEEL_RADIUS, 2 * WHEEL_RADIUS},
                                       area),
                                look);
    if (frame)
        painter.DrawPicture(*frame, toScreen, AreaOf({0, 0, SIZE.x, SIZE.y}, area), look);
}

} // namespace Kwy
