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
    WIRE_OPTIONAL(least, preferred, share, ignored);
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
    WIRE_OPTIONAL(spacing);
    w.Optional("alignChildren", alignment);
    w.Optional("verticalChildren", vertical);
    WIRE_OPTIONAL(setsWidth, setsHeight, fitsContent);
}

// Asks each child for its wish only once, so that groups within groups stay fast.
void LayoutGroup::OnLayout() {
    const Items items = Shown();
    if (fitsContent) {
        const Vector2 content = SizeOf(items);
        object->SetSize(GrowsAcross() ? Vector2{content.x, object->Size().y}
                                      : Vector2{object->Size().x, content.y});
    }
    const Vector2 size = object->Area().Size();
    Arrange({padding.left, padding.bottom, size.x - padding.left - padding.right,
             size.y - padding.top - padding.bottom},
            items);
}

LayoutGroup::Items LayoutGroup::Shown() const {
    Items shown;
    for (const auto& child : object->Children()) {
        const LayoutSize* wish = child->Get<LayoutSize>();
        if (child->IsSwitchedOn() && !(wish && wish->ignored))
            shown.push_back({child.get(), AsksForWishes() ? Wish(*child) : Vector2{}});
    }
    return shown;
}

Vector2 LayoutGroup::Wish(const Object& child) {
    Vector2 wish = child.OwnSize();
    const LayoutGroup* group = child.Get<LayoutGroup>();
    const Text* text = child.Get<Text>();
    // The width of a text changes with what it says, and so does that of a group that fits its
    // content. So a width that was set does not count.
    if (text || (group && group->fitsContent && group->GrowsAcross()))
        wish.x = 0;
    if (group && group->fitsContent && !group->GrowsAcross())
        wish.y = 0;
    if (wish.x <= 0 || wish.y <= 0) {
        const Widget* widget = group ? nullptr : child.Get<Widget>();
        const Vector2 content = group    ? group->ContentSize()
                                : widget ? widget->PreferredSize()
                                         : Vector2{};
        if (wish.x <= 0)
            wish.x = content.x;
        if (wish.y <= 0)
            wish.y = content.y;
    }
    if (const LayoutSize* size = child.Get<LayoutSize>()) {
        wish.x = std::max(size->preferred.x > 0 ? size->preferred.x : wish.x, size->least.x);
        wish.y = std::max(size->preferred.y > 0 ? size->preferred.y : wish.y, size->least.y);
    }
    return wish;
}

void LayoutGroup::Put(Object& child, Rect cell) const {
    Place place = child.GetPlace();
    place.anchorMin = place.anchorMax = {0, 0};
    place.position = Vector2{cell.x, cell.y} + place.pivot * cell.Size();
    child.SetPlace(place);
    child.Stretch({setsWidth ? cell.width : place.size.x, setsHeight ? cell.height : place.size.y});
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

float Gaps(float spacing, std::size_t count) {
    return spacing * float(std::max<std::size_t>(count, 1) - 1);
}

} // namespace

// The wishes along one direction, and what is left over by shares.
std::vector<float> LayoutGroup::Lengths(const Items& items, float room, bool across) const {
    std::vector<float> lengths, shares;
    float left = room, all = 0;
    for (const Item& item : items) {
        lengths.push_back(across ? item.wish.x : item.wish.y);
        left -= lengths.back();
        const LayoutSize* size = item.child->Get<LayoutSize>();
        shares.push_back(size ? (across ? size->share.x : size->share.y) : 0);
        all += shares.back();
    }
    if (across ? setsWidth : setsHeight)
        for (std::size_t i = 0; i < items.size(); ++i)
            lengths[i] += all > 0 ? std::max(0.0f, left) * shares[i] / all
                                  : std::max(0.0f, left) / float(items.size());
    return lengths;
}

Vector2 Row::SizeOf(const Items& items) const {
    Vector2 size{padding.left + padding.right + Gaps(spacing, items.size()), 0};
    for (const Item& item : items) {
        size.x += item.wish.x;
        size.y = std::max(size.y, item.wish.y);
    }
    return {size.x, size.y + padding.top + padding.bottom};
}

void Row::Arrange(const Rect& inside, const Items& items) {
    const float gaps = Gaps(spacing, items.size());
    std::vector<float> widths = Lengths(items, inside.width - gaps, true);
    float used = gaps, ofTexts = 0;
    for (std::size_t i = 0; i < items.size(); ++i) {
        used += widths[i];
        ofTexts += items[i].child->Get<Text>() ? widths[i] : 0;
    }
    const float missing = std::min(used - inside.width, ofTexts);
    const bool isNarrow = missing > 0.01f && inside.width > 0;
    float x = inside.x + Offset(alignment, inside.width, isNarrow ? used - missing : used);
    for (std::size_t i = 0; i < items.size(); ++i) {
        Object& child = *items[i].child;
        if (child.Get<Text>()) {
            if (isNarrow)
                widths[i] -= missing * widths[i] / ofTexts;
            child.SetSize({widths[i], child.Size().y});
        }
        const float height = setsHeight ? inside.height : items[i].wish.y;
        Put(child, {x, inside.y + Offset(vertical, inside.height, height), widths[i], height});
        x += widths[i] + spacing;
    }
}

Vector2 Column::SizeOf(const Items& items) const {
    Vector2 size{0, padding.top + padding.bottom + Gaps(spacing, items.size())};
    for (const Item& item : items) {
        size.x = std::max(size.x, item.wish.x);
        size.y += item.wish.y;
    }
    return {size.x + padding.left + padding.right, size.y};
}

void Column::Arrange(const Rect& inside, const Items& items) {
    const float gaps = Gaps(spacing, items.size());
    const std::vector<float> heights = Lengths(items, inside.height - gaps, false);
    float used = gaps;
    for (const float height : heights)
        used += height;
    float top = inside.y + Offset(vertical, inside.height, used) + used;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const float width = setsWidth ? inside.width : items[i].wish.x;
        Put(*items[i].child, {inside.x + Offset(alignment, inside.width, width), top - heights[i],
                              width, heights[i]});
        top -= heights[i] + spacing;
    }
}

void Grid::Wire(Wiring& w) {
    LayoutGroup::Wire(w);
    WIRE_OPTIONAL(cellSize);
    gaps = {spacing, spacing};
    WIRE_OPTIONAL(gaps, columns);
}

int Grid::Columns() const {
    if (columns > 0)
        return columns;
    const float room = object->Area().width - padding.left - padding.right;
    return std::max(1, int((room + gaps.x) / std::max(1.0f, cellSize.x + gaps.x)));
}

Vector2 Grid::SizeOf(const Items& items) const {
    const int count = int(items.size());
    const int across = std::min(Columns(), std::max(1, count));
    const int down = (count + Columns() - 1) / Columns();
    return {padding.left + padding.right + float(across) * (cellSize.x + gaps.x) - gaps.x,
            padding.top + padding.bottom +
                std::max(0.0f, float(down) * (cellSize.y + gaps.y) - gaps.y)};
}

void Grid::Arrange(const Rect& inside, const Items& items) {
    const int across = Columns();
    int i = 0;
    for (const auto& [child, wish] : items) {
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
    WIRE_OPTIONAL(ratio);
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
