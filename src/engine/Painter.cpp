#include "engine/Painter.h"

#include <array>

namespace Kwy {

void Painter::DrawRectangle(const Rect& area, const Color& color, const Transform& toScreen) {
    const Vertex low{{area.x, area.y}, color, {}}, right{{area.Right(), area.y}, color, {}};
    const Vertex high{{area.Right(), area.Top()}, color, {}}, left{{area.x, area.Top()}, color, {}};
    DrawTriangles(std::array{low, right, high, low, high, left}, nullptr, toScreen);
}

} // namespace Kwy
