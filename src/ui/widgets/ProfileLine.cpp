#include "ui/widgets/ProfileLine.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ProfileLine);

namespace {
constexpr int MOST_STEPS_BETWEEN = 6; // so that the line bends instead of breaking
constexpr float LEAST_STEP = 3;       // a bend in a shorter one cannot be seen
constexpr float LAND_BELOW = 8;       // the lowest place
} // namespace

void ProfileLine::Wire(Wiring& w) {
    WIRE_OPTIONAL(heights, width);
    WIRE(line);
    w("landTop", top);
    w("landBottom", bottom);
    end = Picture::Named("disc");
}

std::vector<Vector2> ProfileLine::PointsIn(Rect area) const {
    area.y += LAND_BELOW;
    area.height -= LAND_BELOW;
    const auto [lowest, highest] = std::minmax_element(heights.begin(), heights.end());
    const bool isFixed = range.y > range.x;
    const float low = isFixed ? range.x : *lowest;
    const float span = std::max((isFixed ? range.y : *highest) - low, 1.0f);
    const auto at = [&](std::size_t i) { return heights[std::min(i, heights.size() - 1)]; };
    const float distance = area.width / float(heights.size() - 1);
    const int steps = std::clamp(int(distance / LEAST_STEP), 1, MOST_STEPS_BETWEEN);
    std::vector<Vector2> points;
    for (std::size_t i = 0; i + 1 < heights.size(); ++i)
        for (int step = 0; step < steps; ++step) {
            // A smooth curve through all heights (a cubic spline).
            const float t = float(step) / float(steps);
            const float a = at(i ? i - 1 : 0), b = at(i), c = at(i + 1), d = at(i + 2);
            const float height =
                b +
                0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
            const float share = (float(i) + t) / float(heights.size() - 1);
            points.push_back(
                {area.x + share * area.width,
                 area.y + std::clamp((height - low) / span, 0.0f, 1.0f) * area.height});
        }
    points.push_back({area.Right(), area.y + std::clamp((heights.back() - low) / span, 0.0f, 1.0f) *
                                                 area.height});
    return points;
}

std::vector<Vertex> ProfileLine::LandBelow(const std::vector<Vector2>& points,
                                           const Rect& area) const {
    const auto landAt = [&](float y) {
        return Mix(bottom, top, (y - area.y) / std::max(area.height, 1.0f));
    };
    std::vector<Vertex> land;
    land.reserve(6 * points.size());
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vertex a{{points[i].x, area.y}, landAt(area.y), {}},
            b{points[i], landAt(points[i].y), {}};
        const Vertex c{points[i + 1], landAt(points[i + 1].y), {}};
        const Vertex d{{points[i + 1].x, area.y}, landAt(area.y), {}};
        land.insert(land.end(), {a, b, c, a, c, d});
    }
    return land;
}

const ProfileLine::Shape& ProfileLine::ShapeIn(const Rect& area) const {
    if (shape.heights != heights || !(shape.area == area)) {
        std::vector<Vector2> points = PointsIn(area);
        std::vector<Vertex> land = LandBelow(points, area);
        shape = {area, heights, std::move(points), std::move(land)};
    }
    return shape;
}

float ProfileLine::HeightAt(float share) const {
    if (heights.size() < 2)
        return 0;
    const Rect area = object->Area();
    const std::vector<Vector2>& points = ShapeIn(area).points;
    const float place = std::clamp(share, 0.0f, 1.0f) * float(points.size() - 1);
    const std::size_t i = std::min(std::size_t(place), points.size() - 2);
    return Mix(points[i].y, points[i + 1].y, place - float(i)) - area.y;
}

void ProfileLine::Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                       float opacity) {
    if (heights.size() < 2)
        return;
    const Shape& drawn = ShapeIn(area);
    if (opacity < 1) {
        std::vector<Vertex> faded = drawn.land;
        for (Vertex& corner : faded)
            corner.color.a *= opacity;
        painter.DrawTriangles(faded, nullptr, toScreen);
    } else {
        painter.DrawTriangles(drawn.land, nullptr, toScreen);
    }
    Color color = line;
    color.a *= opacity;
    painter.DrawLine(drawn.points, width, std::vector{color}, toScreen);
    if (end)
        for (const Vector2 at : {drawn.points.front(), drawn.points.back()})
            painter.DrawPicture(*end, toScreen, {at.x - width / 2, at.y - width / 2, width, width},
                                {color});
}

} // namespace Kwy
