#include "engine/Painter.h"

#include <array>

namespace Kwy {

void Painter::DrawRectangle(const Rect& area, const Color& color, const Transform& toScreen) {
    const Vertex low{{area.x, area.y}, color, {}}, right{{area.Right(), area.y}, color, {}};
    const Vertex high{{area.Right(), area.Top()}, color, {}}, left{{area.x, area.Top()}, color, {}};
    DrawTriangles(std::array{low, right, high, low, high, left}, nullptr, toScreen);
}

namespace {

class SilentPainter : public Painter {
    void Begin(Vector2, Color) override {}
    void End() override {}
    void DrawPicture(const Picture&, const Transform&, const Rect&, const PictureLook&) override {}
    void DrawText(const TextLayout&, const Transform&, Vector2,
                  const std::array<Color, 4>&) override {}
    void DrawTriangles(std::span<const Vertex>, const Picture*, const Transform&) override {}
    void DrawLine(std::span<const Vector2>, float, std::span<const Color>,
                  const Transform&) override {}
    void PushClip(const Rect&) override {}
    void PopClip() override {}
};

} // namespace

std::unique_ptr<Painter> MakeSilentPainter() {
    return std::make_unique<SilentPainter>();
}

} // namespace Kwy
