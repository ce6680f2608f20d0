#include "race/view/PointsLabel.h"

#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace Kwy {

REGISTER_COMPONENT(PointsLabel);

namespace {

constexpr float SECONDS = 1.9f;
constexpr Vector2 PLATE{230, 88}; // pixels
constexpr float JERSEY = 64, EDGE = 18;
constexpr float PIXEL = 0.01f;               // in units, like the rest
constexpr float HEAD = 3.7f;                 // over the rider's wheels
constexpr float LOWEST = 0.7f, RISES = 0.8f; // over his head
constexpr float ROW = 0.94f, COLUMN = 2.4f;  // from one label to the next

PerRun<std::vector<Ref<PointsLabel>>> labels;

// Labels do not grow when the camera comes closer, or there would be room for only one.
float Zoom() {
    const Camera* camera = Camera::Main();
    return camera ? std::min(1.0f, camera->size / Globals::SCENE_ORTHOGRAPHIC_SIZE) : 1;
}

std::string JerseyOf(EtapeGateType gate, CompetitionType rules) {
    const char* const lands[] = {"velmarre", "ostrana", "brenzia"};
    const bool isMountain =
        gate >= EtapeGateType::GATE_TYPE_MOUNTAIN_HC && gate <= EtapeGateType::GATE_TYPE_MOUNTAIN_4;
    return std::string("icons/jersey-") + (isMountain ? "mountain-" : "sprint-") +
           lands[std::size_t(rules)];
}

} // namespace

void PointsLabel::Show(EtapeGateType gate, int points, CompetitionType rules) {
    plate = Picture::Named("message");
    jersey = Picture::Named(JerseyOf(gate, rules));
    layer = WorldLayer::FOREGROUND;
    TextStyle style;
    style.font = Font::TITLE;
    style.size = 54;
    text.Set("+" + std::to_string(points), style, {PLATE.x - JERSEY - 2 * EDGE, PLATE.y});
    height = FreeHeight();
    if (secondsLeft <= 0)
        labels->push_back(this);
    secondsLeft = SECONDS;
}

// All rise equally fast, so what is apart now stays apart.
float PointsLabel::FreeHeight() const {
    float free = LOWEST;
    std::erase_if(*labels,
                  [](const Ref<PointsLabel>& label) { return !label || label->secondsLeft <= 0; });
    std::sort(labels->begin(), labels->end(), [](const auto& a, const auto& b) {
        return a->height + a->Rise() < b->height + b->Rise();
    });
    for (const Ref<PointsLabel>& label : *labels) {
        const float other = label->height + label->Rise();
        if (label.Get() != this && std::abs(other - free) < ROW &&
            std::abs(label->ShownPosition().x - ShownPosition().x) < COLUMN)
            free = other + ROW;
    }
    return free;
}

float PointsLabel::Rise() const {
    return RISES * (1 - secondsLeft / SECONDS);
}

Rect PointsLabel::PlateArea() const {
    const float pixel = PIXEL * Zoom();
    return {-PLATE.x / 2 * pixel, HEAD + (height + Rise()) * Zoom(), PLATE.x * pixel,
            PLATE.y * pixel};
}

Rect PointsLabel::Bounds() const {
    const Rect plateArea = PlateArea();
    const float scale = object->Scale().y; // riders on far lanes are smaller
    return {plateArea.x * scale, plateArea.y * scale, plateArea.width * scale,
            plateArea.height * scale};
}

void PointsLabel::OnUpdate() {
    secondsLeft = std::max(0.0f, secondsLeft - FrameSeconds());
}

void PointsLabel::Draw(Painter& painter, const Transform& toScreen, float opacity) {
    if (secondsLeft <= 0 || !plate || !jersey)
        return;
    const float passed = SECONDS - secondsLeft;
    const float shown = opacity * std::min({1.0f, passed * 2.5f, secondsLeft * 3});
    const Rect area = PlateArea();
    const float pixel = area.height / PLATE.y;
    const Transform pixels = toScreen * Transform::Of({0, area.y}, 0, {pixel, pixel});
    const Color color{1, 1, 1, shown};
    PictureLook look{color};
    look.sliced = true;
    painter.DrawPicture(*plate, pixels, {-PLATE.x / 2, 0, PLATE.x, PLATE.y}, look);
    painter.DrawPicture(*jersey, pixels,
                        {EDGE - PLATE.x / 2, (PLATE.y - JERSEY) / 2, JERSEY, JERSEY}, {color});
    const Color sun = Theme::ColorNamed("sun").WithOpacity(shown);
    painter.DrawText(text, pixels, {EDGE + JERSEY - PLATE.x / 2, 0}, {sun, sun, sun, sun});
}

} // namespace Kwy
