#include "engine/Stage.h"

#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "engine/World.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace Kwy {

namespace {

constexpr float LEAST_TARGET = 170; // units

PerRun<bool> waitsForWhole;

// The upright box around a turned area.
Rect Around(const Transform& toScreen, const Rect& area) {
    const Vector2 corners[] = {
        toScreen * Vector2{area.x, area.y}, toScreen * Vector2{area.Right(), area.y},
        toScreen * Vector2{area.x, area.Top()}, toScreen * Vector2{area.Right(), area.Top()}};
    const auto [left, right] =
        std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, low, right - left, high - low};
}

// How far from a target's box the tap is; infinite if that is too far to count.
float WayBeside(const Rect& box, Vector2 pixels, float leastSize) {
    const Vector2 way = pixels - box.Middle();
    const auto outside = [leastSize](float away, float size) {
        return away <= std::max(size, leastSize) / 2 ? std::max(0.0f, away - size / 2) : INFINITY;
    };
    return Vector2{outside(std::abs(way.x), box.width), outside(std::abs(way.y), box.height)}
        .Length();
}

// The object that takes a tap on this one. Lists take only drags. An object that fills nearly the
// whole picture is there for taps that hit nothing else, so it does not count either.
Object* TapTaker(Object* object, Vector2 picture) {
    while (object && !object->Get<TouchTarget>())
        object = object->Parent();
    if (!object || object->Get<ScrollView>())
        return nullptr;
    const Vector2 share = Around(object->ToScreen(), object->Area()).Size() / picture;
    return std::min(share.x, share.y) < 0.9f ? object : nullptr;
}

// A disabled button has a dark picture. Texts and icons in ink or white are drawn on it in the
// colour "mist", so that they can be seen.
class Mist {
public:
    explicit Mist(Widget& widget) {
        if (auto* text = dynamic_cast<Text*>(&widget))
            color = &text->color;
        else if (auto* image = dynamic_cast<Image*>(&widget))
            color = &image->color;
        if (!color)
            return;
        before = *color;
        if (before == Color() || before == Theme::Current().FindColor("ink"))
            *color = Theme::Current().FindColor("mist").value_or(before);
    }
    ~Mist() {
        if (color)
            *color = before;
    }
    Mist(const Mist&) = delete;
    Mist& operator=(const Mist&) = delete;

private:
    Color* color = nullptr;
    Color before;
};

} // namespace

Stage& Stage::Look() {
    shown.clear();
    world.clear();
    for (const auto& scene : app.Scenes())
        Walk(scene->Root(), {});
    // Mostly they stand in the right order already.
    const auto isBehind = [](const InWorld& a, const InWorld& b) {
        return a.widget->layer != b.widget->layer ? a.widget->layer < b.widget->layer
                                                  : a.widget->order < b.widget->order;
    };
    if (!std::is_sorted(world.begin(), world.end(), isBehind))
        std::ranges::stable_sort(world, isBehind);
    const auto isBelow = [](const Shown& a, const Shown& b) { return a.order < b.order; };
    if (!std::is_sorted(shown.begin(), shown.end(), isBelow))
        std::ranges::stable_sort(shown, isBelow);
    return *this;
}

void Stage::Walk(const Object& object, const Above& above) {
    if (!object.switchedOn || object.destroyed)
        return;
    if (object.arranges)
        object.Arrange();
    const float opacity =
        object.ignoresOpacityAbove ? object.opacity : above.opacity * object.opacity;
    // What is still invisible may be about to fade in. A change of screens waits for its pictures,
    // too.
    if (opacity <= 0 && !*waitsForWhole)
        return;
    const Transform toScreen = object.space == Object::Space::PARENT
                                   ? above.toScreen * object.ToParentIn(above.area)
                                   : object.ToScreen();
    // A shortcut for objects that are only a sprite: a race has thousands of them.
    if (object.children.empty() && object.components.size() == 1)
        if (WorldWidget* sprite = object.components.front()->AsWorldWidget()) {
            if (sprite->visible && sprite->IsEnabled())
                world.push_back({sprite, toScreen, opacity});
            return;
        }
    const Rect area = object.AreaIn(above.area);
    if (object.canvas && !object.canvas->visible)
        return;
    const int order =
        object.canvas && object.canvas->order != 0 ? object.canvas->order : above.order;
    const bool takesTouches = above.takesTouches && object.takesTouches && opacity > 0;
    const bool clipped = above.clipped || object.clips;
    Rect clip = above.clip;
    if (object.clips) {
        const Rect own = Around(toScreen, area);
        clip = above.clipped ? above.clip.Shared(own) : own;
    }
    const bool isGroup = object.fadesAsOne && opacity > 0 && opacity < 1;
    if (isGroup)
        shown.push_back({nullptr, order, toScreen, area, opacity, clip, clipped, false, false});
    const float opacityInside = isGroup ? 1 : opacity;
    bool isOff = above.isOff;
    for (const auto& component : object.components) {
        if (!component->IsEnabled())
            continue;
        if (WorldWidget* sprite = component->AsWorldWidget()) {
            if (sprite->visible)
                world.push_back({sprite, toScreen, opacity});
        } else if (Widget* widget = component->AsWidget(); widget && widget->visible) {
            shown.push_back({widget, order, toScreen, area, opacityInside, clip, clipped,
                             takesTouches, above.isOff});
            const auto* button = dynamic_cast<const Button*>(widget);
            isOff |= button && !button->interactable && button->disabledSprite;
        }
    }
    if (!object.children.empty()) {
        const Above here{toScreen, area, opacityInside, order, clip, clipped, takesTouches, isOff};
        for (const auto& child : object.children)
            Walk(*child, here);
    }
    if (isGroup)
        shown.push_back({nullptr, order, toScreen, area, 0, clip, clipped, false, false});
}

void Stage::Draw(Painter& painter) const {
    if (std::exchange(*waitsForWhole, false))
        painter.BeginScene();
    const Camera* camera = Camera::Main();
    painter.Begin(app.PictureSize(), camera ? camera->ground : Color{0, 0, 0, 1});
    if (camera)
        DrawWorld(painter, *camera);
    for (const Shown& item : shown) {
        if (!item.widget) {
            if (item.opacity > 0)
                painter.BeginGroup(item.opacity);
            else
                painter.EndGroup();
            continue;
        }
        if (item.clipped && (item.clip.width <= 0 || item.clip.height <= 0))
            continue;
        if (item.clipped)
            painter.PushClip(item.clip);
        App::Guard("Draw", *item.widget, [&] {
            std::optional<Mist> mist;
            if (item.isOff)
                mist.emplace(*item.widget);
            item.widget->Draw(painter, item.toScreen, item.area, item.opacity);
        });
        if (item.clipped)
            painter.PopClip();
    }
    painter.End();
}

void Stage::ShowNextWhole() {
    *waitsForWhole = true;
}

void Stage::DrawWorld(Painter& painter, const Camera& camera) const {
    const float pixels = camera.ToScreen().a;
    const Vector2 size = app.PictureSize();
    for (const InWorld& item : world) {
        const Vector2 step = item.widget->StepOffset() * pixels;
        Transform toScreen = item.toScreen;
        toScreen.x += step.x;
        toScreen.y += step.y;
        const Rect around = item.widget->Bounds();
        const float left = toScreen.x + around.x * pixels, low = toScreen.y + around.y * pixels;
        if (left < size.x && left + around.width * pixels > 0 && low < size.y &&
            low + around.height * pixels > 0)
            App::Guard("Draw", *item.widget,
                       [&] { item.widget->Draw(painter, toScreen, item.opacity); });
    }
}

Object* Stage::At(Vector2 pixels, const Object* except) const {
    // A touch on the very edge of the picture, or on a bar beside it, counts as one just inside.
    const Vector2 size = app.PictureSize();
    pixels.x = std::max(0.5f, std::min(pixels.x, size.x - 0.5f));
    pixels.y = std::max(0.5f, std::min(pixels.y, size.y - 0.5f));
    for (auto item = shown.rbegin(); item != shown.rend(); ++item) {
        if (!item->takesTouches || !item->widget->CatchesTouches() ||
            (item->clipped && !item->clip.Contains(pixels)) || item->toScreen.Determinant() == 0 ||
            !item->area.Contains(item->toScreen.Inverse() * pixels))
            continue;
        const Object* at = item->widget->object;
        while (at && at != except)
            at = at->Parent();
        if (!except || at != except)
            return item->widget->object;
    }
    return nullptr;
}

Object* Stage::TappedAt(Vector2 pixels) const {
    Object* const hit = At(pixels);
    if (TapTaker(hit, app.PictureSize()))
        return hit;
    Object* nearest = hit;
    float least = INFINITY;
    for (auto item = shown.rbegin(); item != shown.rend(); ++item) {
        if (!item->takesTouches || !item->widget->CatchesTouches() ||
            (item->clipped && !item->clip.Contains(pixels)))
            continue;
        Object* const object = item->widget->object;
        if (object == hit) // it covers all below
            break;
        Rect box = Around(item->toScreen, item->area);
        if (item->clipped)
            box = box.Shared(item->clip);
        if (box.width <= 0 || box.height <= 0) // it cannot be seen
            continue;
        const float way = WayBeside(box, pixels, LEAST_TARGET * app.PixelsPerUnit());
        Object* const taker = way < least ? TapTaker(object, app.PictureSize()) : nullptr;
        const bool isHeard = taker && (taker->Get<Button>() || taker->Get<Toggle>());
        if (!taker || (isHeard && taker != object))
            continue;
        nearest = isHeard ? object : hit; // a near miss of a card or field is no tap on a button
        least = way;
    }
    return nearest;
}

} // namespace Kwy
