#include "engine/Object.h"
#include "engine/World.h"

#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(Sprite);

namespace {
constexpr float UNITS_OF_A_PICTURE = 100; // to one of the world
}

void Sprite::Wire(Wiring& w) {
    WorldWidget::Wire(w);
    WIRE_OPTIONAL(sprite, tint);
    w.Optional("spriteSize", size);
}

Vector2 Sprite::ShownSize() const {
    return size != Vector2{} || !sprite ? size : sprite->Size() / UNITS_OF_A_PICTURE;
}

Rect Sprite::Bounds() const {
    const Vector2 shown = ShownSize() * object->Scale();
    const Vector2 pivot = object->GetPlace().pivot;
    const Vector2 full{std::abs(shown.x), std::abs(shown.y)};
    if (object->Angle() == 0)
        return {-pivot.x * full.x, -pivot.y * full.y, full.x, full.y};
    const float reach = full.Length(); // at any angle
    return {-reach, -reach, 2 * reach, 2 * reach};
}

void Sprite::Draw(Painter& painter, const Transform& toScreen, float opacity) {
    if (!sprite)
        return;
    const Vector2 shown = ShownSize();
    const Vector2 pivot = object->GetPlace().pivot;
    Color color = tint;
    color.a *= opacity;
    painter.DrawPicture(*sprite, toScreen,
                        {-pivot.x * shown.x, -pivot.y * shown.y, shown.x, shown.y}, {color});
}

} // namespace Kwy
