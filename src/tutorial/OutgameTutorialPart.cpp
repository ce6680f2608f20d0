#include "tutorial/OutgameTutorialPart.h"

#include "base/Log.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/SoundManager.h"
#include "tutorial/IngameTutorialStepUI.h"
#include "tutorial/LessonLight.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <vector>

namespace Kwy {

REGISTER_COMPONENT(OutgameTutorialPart);

namespace {

constexpr float PATIENCE = 3; // seconds until a highlighted element counts as missing
// The coach is placed so that he does not cover the highlighted element. He stays hidden until it
// appears, but at most for so many seconds.
constexpr float LONGEST_SILENCE = 1;
// Possible positions of the coach, from the upper edge. The first one that does not cover the
// highlighted element is used.
constexpr float PLACES[] = {204, 1176, 684};
constexpr float ABOVE_POPUP = 86;   // above a popup, whose title must stay visible
constexpr float CAP = 70, GAP = 24; // his cap is visible above the sentence

} // namespace

void OutgameTutorialPart::Wire(Wiring& w) {
    WIRE_OPTIONAL(TextLabel, coach, anywhere, appearOnlyWhenThisNotActive, light, lights,
                  letsThrough, rectangleHeight, bottomOffset);
    w.Action("Tapped", &OutgameTutorialPart::Tapped);
    w.Raises("does", does);
}

void OutgameTutorialPart::OnEnable() {
    object->opacity = 1;
    missing = 0;
    if (coach)
        coach->opacity = lights.empty() ? 1 : 0;
    if (!light)
        return;
    SetRectangleAndFades({}, 0);
    light->LetThrough(letsThrough);
    light->tapped = Bind([this] { done.Raise(); });
    if (anywhere)
        anywhere->SetActive(true);
}

bool OutgameTutorialPart::WaitsForLight() const {
    return !lights.empty() && missing <= PATIENCE;
}

void OutgameTutorialPart::Tapped() {
    if (WaitsForLight())
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    done.Raise();
}

void OutgameTutorialPart::SetRectangleAndFades(Vector2 position, float width) {
    if (!light)
        return;
    if (!std::exchange(positionUpdated, true) || position == Vector2{})
        return HideRectangleAndFades();
    const Vector2 screen = App::Current().PictureSize();
    const float x = position.x / screen.x, y = position.y / screen.y;
    light->SetRectangleAndFades({x - width / 2, y - rectangleHeight / 2 - bottomOffset, width,
                                 rectangleHeight + bottomOffset});
    UpdateRectangle();
    PlaceCoach();
}

void OutgameTutorialPart::UpdateRectangle() {
    if (light && appearOnlyWhenThisNotActive && appearOnlyWhenThisNotActive->IsActive())
        HideRectangleAndFades();
}

bool OutgameTutorialPart::IsRectangleVisible() const {
    return light && light->IsRectangleVisible();
}

void OutgameTutorialPart::HideRectangleAndFades() {
    if (light)
        light->HideRectangleAndFades();
}

void OutgameTutorialPart::PointAt(const Object& lit) {
    const Rect place = LessonLight::PlaceOf(lit);
    const Vector2 screen = App::Current().PictureSize();
    rectangleHeight = place.height;
    missing = 0;
    coach->opacity = 1;
    SetRectangleAndFades({place.Middle().x * screen.x, place.Middle().y * screen.y}, place.width);
    anywhere->SetActive(!IsRectangleVisible());
}

const Object* OutgameTutorialPart::Lit() const {
    const Object* lit = given.Get();
    if (!lit && !lights.empty()) {
        const auto slash = lights.find('/');
        lit = App::Current().ById(lights.substr(0, slash));
        if (lit && slash != std::string::npos)
            lit = lit->ById(lights.substr(slash + 1));
    }
    return lit && lit->IsActive() ? lit : nullptr;
}

void OutgameTutorialPart::OnUpdate() {
    if (lights.empty())
        return;
    if (const Object* lit = Lit())
        PointAt(*lit);
    else
        WaitForLit();
}

// If the element that should be highlighted is missing, a tap anywhere goes on, so that the player
// does not get stuck.
void OutgameTutorialPart::WaitForLit() {
    const bool waited = WaitsForLight();
    const bool isCovered = !object->Parent()->takesTouches; // by a popup, which may stay open
    missing = isCovered ? 0 : missing + LessonSeconds();
    if (missing > LONGEST_SILENCE)
        coach->opacity = 1;
    HideRectangleAndFades();
    anywhere->SetActive(true);
    if (!waited || WaitsForLight())
        return;
    Log::Warning(fmt::format("OutgameTutorialPart::WaitForLit - {} has nothing to light: {}",
                             object->Parent()->id, lights));
}

void OutgameTutorialPart::PlaceCoach() {
    const Rect lit = light->Area();
    const float height = coach->Area().height;
    std::vector<float> places(std::begin(PLACES), std::end(PLACES));
    if (const Object* shown = Lit(); shown && shown->FindAbove<AbstractModalController>())
        places.insert(places.begin(), ABOVE_POPUP);
    for (const float place : places) {
        coach->SetPosition({0, -place});
        const auto corners = coach->Corners();
        const float unit = (corners[1].y - corners[0].y) / height; // one unit in pixels
        const Rect taken{corners[0].x, corners[0].y - GAP * unit, corners[2].x - corners[0].x,
                         (height + CAP + 2 * GAP) * unit};
        if (!taken.Touches(lit))
            return;
    }
}

} // namespace Kwy
