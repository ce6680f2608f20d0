#include "tutorial/LessonLight.h"

#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "runtime/SoundManager.h"
#include "tutorial/IngameTutorialStepUI.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Kwy {

REGISTER_COMPONENT(LessonLight);

namespace {

constexpr float ROOM = 46;     // units around the highlighted element, where the glow is
constexpr double BEAT = 1.2;   // seconds
constexpr float MOMENT = 0.5f; // seconds for which the screen stays dark without a light
constexpr float DIP = 12;      // how far the hand moves down in each beat, in units
// Where the finger of the hand touches, and how far inside the element that is.
constexpr Vector2 TIP{25, 39}, TIP_DOWN{25, 127}; // from the upper left corner of the hand's image
constexpr float ACROSS = 0.8f, INSIDE = 24, ROOM_BELOW = 190;
// On a broad button the finger is placed lower, so that the hand is beside the caption and does not
// cover anything above.
constexpr float BROAD = 520, DEPTH = 0.65f;

} // namespace

void LessonLight::Wire(Wiring& w) {
    WIRE(Rectangle, LeftFade, RightFade, TopFade, BottomFade, glow, hand, handDown);
    w.Action("TappedLight", &LessonLight::TappedLight);
    w.Action("TappedBeside", &LessonLight::TappedBeside);
}

Rect LessonLight::PlaceOf(const Object& lit) {
    const auto corners = lit.Corners();
    const Vector2 screen = App::Current().PictureSize();
    Vector2 least = corners[0], most = corners[0];
    for (const Vector2& corner : corners) {
        least = {std::min(least.x, corner.x), std::min(least.y, corner.y)};
        most = {std::max(most.x, corner.x), std::max(most.y, corner.y)};
    }
    const Vector2 size = (most - least) / screen;
    return {least.x / screen.x, least.y / screen.y, size.x, size.y};
}

void LessonLight::SetRectangleAndFades(const Rect& lit) {
    for (const Ref<Object>& part : {Rectangle, LeftFade, RightFade, TopFade, BottomFade})
        part->SetActive(true);
    const Rect screen = object->Area();
    const Vector2 room{ROOM / screen.width, ROOM / screen.height};
    const Vector2 low = Vector2{lit.x, lit.y} - room, high = Vector2{lit.Right(), lit.Top()} + room;
    Rectangle->SetAnchors(low, high);
    LeftFade->SetAnchors({0, low.y}, {low.x, high.y});
    RightFade->SetAnchors({high.x, low.y}, {1, high.y});
    TopFade->SetAnchors({0, high.y}, {1, 1});
    BottomFade->SetAnchors({0, 0}, {1, low.y});
    PlaceHand({lit.x * screen.width, lit.y * screen.height, lit.width * screen.width,
               lit.height * screen.height});
}

// Places the hand at the lower edge of the highlighted element. Near the lower edge of the screen
// it points down from above instead, so that it stays visible.
void LessonLight::PlaceHand(const Rect& lit) {
    const bool pointsDown = lit.y + INSIDE < ROOM_BELOW;
    hand->SetActive(hasHand && !pointsDown);
    handDown->SetActive(hasHand && pointsDown);
    const Vector2 size = hand->Size();
    const Vector2 tip = pointsDown ? TIP_DOWN : TIP;
    const float x = lit.x + lit.width * ACROSS - tip.x;
    const float inside = pointsDown && lit.width > BROAD ? lit.height * DEPTH : INSIDE;
    const float y = (pointsDown ? lit.Top() - inside : lit.y + INSIDE) + tip.y;
    const Rect screen = object->Area();
    handAt = {std::clamp(x, 0.0f, screen.width - size.x),
              std::clamp(y, size.y, screen.height)}; // the hand's upper left corner
    Beat();
}

void LessonLight::OnEnable() {
    SwitchOff();
}

void LessonLight::SwitchOff() {
    for (const Ref<Object>& part :
         {Rectangle, LeftFade, RightFade, TopFade, BottomFade, hand, handDown})
        part->SetActive(false);
}

void LessonLight::HideRectangleAndFades() {
    if (!IsRectangleVisible())
        return;
    SwitchOff();
    TopFade->SetActive(true);
    TopFade->SetAnchors({0, 0}, {1, 1});
    darkSeconds = MOMENT;
}

bool LessonLight::IsRectangleVisible() const {
    return Rectangle->IsActive();
}

void LessonLight::LetThrough(bool taps) {
    Rectangle->takesTouches = !taps;
}

Rect LessonLight::Area() const {
    const auto boxOf = [](const Object& part) {
        const auto corners = part.Corners();
        return Rect{corners[0].x, corners[0].y, corners[2].x - corners[0].x,
                    corners[2].y - corners[0].y};
    };
    Rect all = boxOf(*Rectangle);
    for (const Ref<Object>& part : {hand, handDown})
        if (part->IsActive()) {
            const Rect box = boxOf(*part);
            const float x = std::min(all.x, box.x), y = std::min(all.y, box.y);
            all = {x, y, std::max(all.Right(), box.Right()) - x,
                   std::max(all.Top(), box.Top()) - y};
        }
    return all;
}

void LessonLight::OnUpdate() {
    if (IsRectangleVisible())
        return Beat();
    darkSeconds -= LessonSeconds();
    TopFade->SetActive(darkSeconds > 0);
}

// Glow and hand move in the same rhythm, so that they look like one thing.
void LessonLight::Beat() {
    const float beat =
        0.5f - 0.5f * float(std::cos(SecondsSinceStart() / BEAT * 2 * std::numbers::pi));
    glow->opacity = 0.6f + 0.4f * beat;
    hand->SetPosition(handAt - Vector2{0, DIP * beat});
    handDown->SetPosition(handAt - Vector2{0, DIP * beat});
}

void LessonLight::TappedLight() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    tapped.Raise();
}

void LessonLight::TappedBeside() {
    for (const Ref<Object>& part : {hand, handDown})
        if (part->IsActive())
            Tween::Punch(*part, 0.3f, 0.4f).InRealTime();
}

} // namespace Kwy
