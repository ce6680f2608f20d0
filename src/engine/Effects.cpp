#include "base/PerRun.h"
#include "base/Random.h"
#include "engine/App.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Kwy {

REGISTER_COMPONENT(Particles);
REGISTER_COMPONENT(Line);

namespace {

// Has its own random numbers, so that sparks never change those of a race or a reward.
PerRun<Random> sparks{Random(7)};

} // namespace

void Particles::Wire(Wiring& w) {
    WIRE_OPTIONAL(sprite, most, rate, burst);
    const auto range = [&w](const char* name, float& from, float& to) {
        Vector2 both{from, to};
        w.Optional(name, both);
        from = both.x;
        to = both.y;
    };
    range("life", lifeFrom, lifeTo);
    range("sizes", sizeFrom, sizeTo);
    range("speeds", speedFrom, speedTo);
    w.Optional("direction", angle);
    WIRE_OPTIONAL(spread, gravity, turn, simulationSpeed, loops, playsAtStart, colors);
}

void Particles::OnEnable() {
    if (playsAtStart)
        Play();
}

void Particles::Play() {
    playing = true;
    due += float(burst);
}
void Particles::Stop() {
    playing = false;
}
void Particles::Restart() {
    specks.clear();
    due = 0;
    Play();
}
bool Particles::IsIdle() const {
    return !playing && specks.empty();
}

void Particles::OnUpdate() {
    bool onGameTime = false;
    for (const Object* at = object; at; at = at->Parent())
        onGameTime |= at->onGameTime;
    const float seconds = (onGameTime ? FrameSeconds() : RealFrameSeconds()) * simulationSpeed;
    for (Speck& speck : specks) {
        speck.age += seconds;
        speck.velocity.y -= gravity * seconds;
        speck.position += speck.velocity * seconds;
        speck.angle += turn * seconds;
    }
    std::erase_if(specks, [](const Speck& speck) { return speck.age >= speck.life; });
    if (playing)
        due += rate * seconds;
    for (; due >= 1 && int(specks.size()) < most; --due) {
        const float direction =
            (angle + sparks->Between(-spread / 2, spread / 2)) * std::numbers::pi_v<float> / 180;
        const float speed = sparks->Between(speedFrom, speedTo);
        specks.push_back({{},
                          Vector2{std::cos(direction), std::sin(direction)} * speed,
                          sparks->Between(sizeFrom, sizeTo),
                          sparks->Between(0.0f, 360.0f),
                          0,
                          sparks->Between(lifeFrom, lifeTo),
                          colors.empty() ? Color{} : sparks->Choice(colors)});
    }
    due = std::min(due, 1.0f); // those that did not fit are left out
    if (!loops)
        playing = false;
}

void Particles::Draw(Painter& painter, const Transform& toScreen, const Rect& area, float opacity) {
    const Vector2 middle = area.Middle();
    for (const Speck& speck : specks) {
        Color color = speck.color;
        const float left = 1 - speck.age / speck.life;
        color.a *= opacity * std::min(1.0f, left * 4); // fades over its last quarter
        const Transform own =
            toScreen * Transform::Of(middle + speck.position, speck.angle, {1, 1});
        const Rect box{-speck.size / 2, -speck.size / 2, speck.size, speck.size};
        if (sprite)
            painter.DrawPicture(*sprite, own, box, {color});
        else
            painter.DrawRectangle(box, color, own);
    }
}

void Line::Wire(Wiring& w) {
    WIRE_OPTIONAL(points, width, color, across, closed);
}

void Line::Draw(Painter& painter, const Transform& toScreen, const Rect&, float opacity) {
    if (points.size() < 2)
        return;
    std::vector<Color> colors = across.empty() ? std::vector{color} : across;
    for (Color& one : colors)
        one.a *= opacity;
    std::vector<Vector2> way = points;
    if (closed)
        way.push_back(points.front());
    painter.DrawLine(way, width, colors, toScreen);
}

} // namespace Kwy
