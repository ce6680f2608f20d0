#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(Row);
REGISTER_COMPONENT(Column);
REGISTER_COMPONENT(Grid);
REGISTER_COMPONENT(LayoutSize);
REGISTER_COMPONENT(AspectFit);

template <>
struct EnumNames<AspectFit::Mode> {
    static constexpr std::pair<std::string_view, AspectFit::Mode> ALL[] = {
        {"height-controls-width", AspectFit::Mode::HEIGHT_CONTROLS_WIDTH},
        {"width-controls-height", AspectFit::Mode::WIDTH_CONTROLS_HEIGHT},
        {"fit-in-parent", AspectFit::Mode::FIT_IN_PARENT},
        {"cover-parent", AspectFit::Mode::COVER_PARENT}};
};

void LayoutSize::Wire(Wiring& w) {
    w.Optional("least", least);
    w.Optional("preferred", preferred);
    w.Optional("share", share);
    w.Optional("ignored", ignored);
}

void LayoutGroup::Wire(Wiring& w) {
    std::vector<float> sides;
    w.Optional("padding", sides);
    if (sides.size() == 1)
        padding = {sides[0], sides[0], sides[0], sides[0]};
    else if (sides.size() == 4)
        padding = {sides[0], sides[1], sides[2], sides[3]};
    else if (!sides.empty())
        w.Mistake("padding", "it takes one number, or left, top, right, bottom");
    w.Optional("spacing", spacing);
    w.Optional("alignChildren", alignment);
    w.Optional("verticalChildren", vertical);
    w.Optional("setsWidth", setsWidth);
    w.Optional("setsHeight", setsHeight);
    w.Optional("fitsContent", fitsContent);
}

void LayoutGroup::OnLayout() {
    if (fitsContent) {
        const Vector2 content = ContentSize();
        object->SetSize(GrowsAcross() ? Vector2{content.x, object->Size().y}
                                      : Vector2{object->Size().x, content.y});
    }
    const Vector2 size = object->Area().Size();
    Arrange({padding.left, padding.bottom, size.x - padding.left - padding.right,
             size.y - padding.top - padding.bottom});
}

std::vector<Object*> LayoutGroup::Shown() const {
    std::vector<Object*> shown;
    for (const auto& child : object->Children()) {
        const LayoutSize* wish = child->Get<LayoutSize>();
        if (child->IsSwitchedOn() && !(wish && wish->ignored))
            shown.push_back(child.get());
    }
    return shown;
}

Vector2 LayoutGroup::Wish(const Object& child) {
    Vector2 wish = child.Size();
    Vector2 content;
    if (const LayoutGroup* group = child.Get<LayoutGroup>())
        content = group->ContentSize();
    else if (const Widget* widget = child.Get<Widget>())
        content = widget->PreferredSize();
    // A text's own width changes with the text, whatever was set before.
    if (wish.x <= 0 || child.Get<Text>())
        wish.x = content.x;
    if (wish.y <= 0)
        wish.y = content.y;
    if (const LayoutSize* size = child.Get<LayoutSize>()) {
        wish.x = std::max(size->preferred.x > 0 ? size->preferred.x : wish.x, size->least.x);
        wish.y = std::max(size->preferred.y > 0 ? size->preferred.y : wish.y, size->least.y);
    }
    return wish;
}

void LayoutGroup::Put(Object& child, Rect cell) const {
    Place place = child.GetPlace();
    place.anchorMin = place.anchorMax = {0, 0};
    if (setsWidth)
        place.size.x = cell.width;
    if (setsHeight)
        place.size.y = cell.height;
    place.position = Vector2{cell.x, cell.y} + place.pivot * cell.Size();
    child.SetPlace(place);
}

namespace {

float Offset(Alignment alignment, float room, float used) {
    return alignment == Alignment::LEFT ? 0
                                        : (room - used) / (alignment == Alignment::CENTER ? 2 : 1);
}
float Offset(VerticalAlignment alignment, float room, float used) {
    return alignment == VerticalAlignment::BOTTOM   ? 0
           : alignment == VerticalAlignment::MIDDLE ? (room - used) / 2
                                                    : room - used;
}

// Lengths along one direction: wishes, and what is left over by shares.
std::vector<float> Lengths(const std::vector<Object*>& children, const std::vector<float>& wishes,
                           float room, bool horizontal, bool sets) {
    std::vector<float> lengths = wishes;
    if (!sets)
        return lengths;
    std::vector<float> shares;
    float left = room, all = 0;
    for (std::size_t i = 0; i < children.size(); ++i) {
        const LayoutSize* size = children[i]->Get<LayoutSize>();
        shares.push_back(size ? (horizontal ? size->share.x : size->share.y) : 0);
        left -= wishes[i];
        all += shares.back();
    }
    for (std::size_t i = 0; i < children.size(); ++i)
        lengths[i] += all > 0 ? std::max(0.0f, left) * shares[i] / all
                              : std::max(0.0f, left) / float(children.size());
    return lengths;
}

} // namespace

Vector2 Row::ContentSize() const {
    Vector2 size{padding.left + padding.right, 0};
    const std::vector<Object*> shown = Shown();
    for (const Object* child : shown) {
        const Vector2 wish = Wish(*child);
        size.x += wish.x;
        size.y = std::max(size.y, wish.y);
    }
    return {size.x + spacing * float(std::max<std::size_t>(shown.size(), 1) - 1),
            size.y + padding.top + padding.bottom};
}

void Row::Arrange(const Rect& inside) {
    const std::vector<Object*> shown = Shown();
    std::vector<float> wishes;
    for (const Object* child : shown)
        wishes.push_back(Wish(*child).x);
    const float gaps = spacing * float(std::max<std::size_t>(shown.size(), 1) - 1);
    const std::vector<float> widths = Lengths(shown, wishes, inside.width - gaps, true, setsWidth);
    float used = gaps;
    for (const float width : widths)
        used += width;
    float x = inside.x + Offset(alignment, inside.width, used);
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const float height = setsHeight ? inside.height : Wish(*shown[i]).y;
        Put(*shown[i], {x, inside.y + Offset(vertical, inside.height, height), widths[i], height});
        x += widths[i] + spacing;
    }
}

Vector2 Column::ContentSize() const {
    Vector2 size{0, padding.top + padding.bottom};
    const std::vector<Object*> shown = Shown();
    for (const Object* child : shown) {
        const Vector2 wish = Wish(*child);
        size.x = std::max(size.x, wish.x);
        size.y += wish.y;
    }
    return {size.x + padding.left + padding.right,
            size.y + spacing * float(std::max<std::size_t>(shown.size(), 1) - 1)};
}

void Column::Arrange(const Rect& inside) {
    const std::vector<Object*> shown = Shown();
    std::vector<float> wishes;
    for (const Object* child : shown)
        wishes.push_back(Wish(*child).y);
    const float gaps = spacing * float(std::max<std::size_t>(shown.size(), 1) - 1);
    const std::vector<float> heights =
        Lengths(shown, wishes, inside.height - gaps, false, setsHeight);
    float used = gaps;
    for (const float height : heights)
        used += height;
    float top = inside.y + Offset(vertical, inside.height, used) + used;
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const float width = setsWidth ? inside.width : Wish(*shown[i]).x;
        Put(*shown[i], {inside.x + Offset(alignment, inside.width, width), top - heights[i], width,
                        heights[i]});
        top -= heights[i] + spacing;
    }
}

void Grid::Wire(Wiring& w) {
    LayoutGroup::Wire(w);
    w.Optional("cellSize", cellSize);
    gaps = {spacing, spacing};
    w.Optional("gaps", gaps);
    w.Optional("columns", columns);
}

int Grid::Columns() const {
    if (columns > 0)
        return columns;
    const float room = object->Area().width - padding.left - padding.right;
    return std::max(1, int((room + gaps.x) / std::max(1.0f, cellSize.x + gaps.x)));
}

Vector2 Grid::ContentSize() const {
    const int count = int(Shown().size());
    const int across = std::min(Columns(), std::max(1, count));
    const int down = (count + Columns() - 1) / Columns();
    return {padding.left + padding.right + float(across) * (cellSize.x + gaps.x) - gaps.x,
            padding.top + padding.bottom +
                std::max(0.0f, float(down) * (cellSize.y + gaps.y) - gaps.y)};
}

void Grid::Arrange(const Rect& inside) {
    const int across = Columns();
    int i = 0;
    for (Object* child : Shown()) {
        const Vector2 cell{float(i % across), float(i / across)};
        const Vector2 corner = cell * (cellSize + gaps);
        Put(*child,
            {inside.x + corner.x, inside.Top() - corner.y - cellSize.y, cellSize.x, cellSize.y});
        child->SetSize(cellSize);
        ++i;
    }
}

void AspectFit::Wire(Wiring& w) {
    w.Optional("fit", mode);
    w.Optional("ratio", ratio);
}

void AspectFit::OnLayout() {
    const Object* parent = object->Parent();
    if (ratio <= 0)
        return;
    if (mode == Mode::HEIGHT_CONTROLS_WIDTH || mode == Mode::WIDTH_CONTROLS_HEIGHT) {
        const Vector2 now = object->Area().Size();
        const Vector2 wanted = mode == Mode::HEIGHT_CONTROLS_WIDTH ? Vector2{now.y * ratio, now.y}
                                                                   : Vector2{now.x, now.x / ratio};
        object->SetSize(object->Size() + wanted - now);
    } else if (parent) {
        const Vector2 room = parent->Area().Size();
        const bool byHeight = (room.x / room.y > ratio) == (mode == Mode::FIT_IN_PARENT);
        object->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        object->SetSize(byHeight ? Vector2{room.y * ratio, room.y}
                                 : Vector2{room.x, room.x / ratio});
    }
}

} // namespace Kwy
