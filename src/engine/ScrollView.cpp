#include "base/Log.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(ScrollView);

namespace {

constexpr float PULL_PAST_END = 1.0f / 3; // of the finger's way
constexpr float BACK_INSIDE_SECONDS = 0.2f;
constexpr float STANDS_STILL = 5; // units a second
constexpr float UNITS_A_NOTCH = 120;
constexpr float FINGER_MEMORY = 0.05f; // seconds over which the speed of the finger is averaged

} // namespace

void ScrollView::Wire(Wiring& w) {
    WIRE(content);
    WIRE_OPTIONAL(horizontal, vertical, deceleration, horizontalBar, verticalBar);
    object->clips = true;
}

void ScrollView::OnStart() {
    const LayoutGroup* group = content ? content->Get<LayoutGroup>() : nullptr;
    if (group && !group->fitsContent)
        Log::Warning(Describe() +
                     " - its content does not grow with its rows: fitsContent=\"true\"");
}

// Positive where the content's lower left end has come too far in, negative for the upper right
// one. Content that is smaller than the view stays at the top, and in the middle between its sides.
Vector2 ScrollView::Outside() const {
    if (!content || content->Parent() == nullptr)
        return {};
    const Rect view = object->Area();
    const auto corners = content->Corners();
    const auto low = object->FromScreen(corners[0]), high = object->FromScreen(corners[2]);
    if (!low || !high)
        return {};
    const auto past = [this](float from, float to, float begin, float end, bool isUpright) {
        if (to - from <= end - begin)
            return isUpright ? to - end : (from + to - begin - end) / 2;
        return from > begin && !moreAtLowerLeft ? from - begin
               : to < end && !moreAtUpperRight  ? to - end
                                                : 0;
    };
    return {horizontal ? past(low->x, high->x, view.x, view.Right(), false) : 0,
            vertical ? past(low->y, high->y, view.y, view.Top(), true) : 0};
}

void ScrollView::OnLayout() {
    if (!content)
        return;
    content->Arrange();
    const Vector2 outside = Outside();
    if (!dragging && !returning)
        content->SetPosition(content->Position() - outside);
    const Vector2 normalised = NormalisedPosition();
    const Vector2 view = object->Area().Size(), whole = content->Area().Size();
    const auto show = [](Ref<ScrollBar>& bar, float position, float shown) {
        if (!bar)
            return;
        bar->value = position;
        bar->shown = std::min(1.0f, shown);
        bar->visible = shown < 1;
    };
    show(horizontalBar, normalised.x, whole.x > 0 ? view.x / whole.x : 1);
    show(verticalBar, normalised.y, whole.y > 0 ? view.y / whole.y : 1);
}

Vector2 ScrollView::NormalisedPosition() const {
    if (!content)
        return {};
    const Rect view = object->Area();
    const auto low = object->FromScreen(content->Corners()[0]);
    const Vector2 room = content->Area().Size() - view.Size();
    if (!low)
        return {};
    return {room.x > 0 ? (view.x - low->x) / room.x : 0,
            room.y > 0 ? (view.y - low->y) / room.y : 1};
}

void ScrollView::SetNormalisedPosition(Vector2 position) {
    if (!content)
        return;
    const Vector2 room = content->Area().Size() - object->Area().Size();
    const Vector2 way =
        (NormalisedPosition() - position) *
        Vector2{horizontal ? std::max(0.0f, room.x) : 0, vertical ? std::max(0.0f, room.y) : 0};
    content->SetPosition(content->Position() + way);
    returning = false;
}

bool ScrollView::TakesDrags(Vector2 way) const {
    if (way == Vector2{} || horizontal == vertical)
        return IsEnabled();
    return IsEnabled() && (std::abs(way.x) > std::abs(way.y)) == horizontal;
}

void ScrollView::OnBeginDrag(const Touch&) {
    dragging = true;
    velocity = dragged = {};
}

void ScrollView::OnDrag(const Touch& touch) {
    if (!content || !dragging)
        return;
    Vector2 way = touch.movement / object->PixelsPerUnit();
    way = {horizontal ? way.x : 0, vertical ? way.y : 0};
    dragged += way;
    // Beyond the ends the content goes only a part of the finger's way, out as well as back.
    const Vector2 fingers = Outside() * (1 / PULL_PAST_END - 1);
    content->SetPosition(content->Position() + fingers + way);
    content->SetPosition(content->Position() - Outside() * (1 - PULL_PAST_END));
}

// If the finger rests before it lets go, the content does not glide on.
void ScrollView::FollowFinger() {
    const float seconds = std::max(RealFrameSeconds(), 0.001f);
    velocity = Mix(velocity, dragged / seconds, std::min(1.0f, seconds / FINGER_MEMORY));
    dragged = {};
}

void ScrollView::OnEndDrag(const Touch&) {
    if (!dragging)
        return;
    if (dragged != Vector2{})
        FollowFinger();
    dragging = false;
    returning = true;
}

// While it is switched off it is not told when a drag ends, so it forgets the drag.
void ScrollView::OnDisable() {
    dragging = returning = false;
    velocity = dragged = {};
}

// The wheel of a mouse only turns up and down, and moves lists that lie on their side all the same.
bool ScrollView::OnWheel(const Touch&, Vector2 notches) {
    if (!vertical && std::abs(notches.y) > std::abs(notches.x))
        notches.x = -notches.y;
    const Vector2 way{horizontal ? -notches.x : 0, vertical ? -notches.y : 0};
    if (!content || !IsEnabled() || way == Vector2{})
        return false;
    content->SetPosition(content->Position() + way * UNITS_A_NOTCH);
    velocity = {};
    return true;
}

// A finger stops what glides below it.
bool ScrollView::IsTouched() const {
    const Input& input = App::Current().Input();
    const auto point = input.IsPressed() ? object->FromScreen(input.Position()) : std::nullopt;
    return point && object->Area().Contains(*point);
}

void ScrollView::OnLateUpdate() {
    if (dragging)
        FollowFinger();
    if (!content || dragging)
        return;
    const float seconds = RealFrameSeconds();
    velocity = velocity * std::pow(deceleration, seconds);
    if (velocity.Length() < STANDS_STILL || IsTouched())
        velocity = {};
    if (velocity != Vector2{})
        content->SetPosition(content->Position() + velocity * seconds);
    const Vector2 outside = Outside();
    returning = outside.Length() > 0.5f && (returning || velocity != Vector2{});
    if (returning) { // a hundredth of the way is left after the given time
        if (outside.x != 0)
            velocity.x = 0;
        if (outside.y != 0)
            velocity.y = 0;
        const float share = 1 - std::pow(0.01f, seconds / BACK_INSIDE_SECONDS);
        content->SetPosition(content->Position() - outside * share);
    }
}

} // namespace Kwy
