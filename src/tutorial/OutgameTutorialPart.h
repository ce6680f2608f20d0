#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Object.h"

#include <string>

namespace Kwy {

class LessonLight;

// Lives as long as a step: callbacks that are bound to it are silent afterwards.
class PartLife final : public Tracked {};

// One sentence of a lesson in the menu. It may highlight an element by its id and take the tap on
// it: then the lesson does what that element would have done.
class OutgameTutorialPart : public Component {
public:
    // Highlights the element at this position: its middle in pixels, and its share of the screen's
    // width. The very first call only clears the screen, since the element has not reached its
    // place yet.
    void SetRectangleAndFades(Vector2 position, float width);
    void UpdateRectangle();
    bool IsRectangleVisible() const;
    void HideRectangleAndFades();

    void PointAt(const Object& lit);
    const Object* Lit() const;                       // none while it is not on the screen
    void Light(const Object* made) { given = made; } // for elements without an id

    Event<> done;
    Event<> does; // raised in each frame while it is shown; the file names the lesson's method

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Tapped();
    void PlaceCoach();
    void WaitForLit();
    bool WaitsForLight() const; // otherwise a tap anywhere goes on

    Ref<Text> TextLabel;
    Ref<Object> coach, appearOnlyWhenThisNotActive;
    Ref<Object> anywhere;   // takes all taps until the element is highlighted
    Ref<LessonLight> light; // all parts of a lesson share one
    // The id of the element to highlight. That of a parent may stand before it: "buyPanel/button".
    // If it is empty, a tap anywhere goes on.
    std::string lights;
    Ref<const Object> given;
    bool letsThrough = false;                    // the element itself gets the taps
    float rectangleHeight = 0, bottomOffset = 0; // shares of the screen's height
    bool positionUpdated = false;
    float missing = 0; // seconds for which the element has been missing
};

} // namespace Kwy
