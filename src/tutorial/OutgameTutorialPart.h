#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

class LessonLight;

// Lives as long as a step: callbacks that are bound to it are silent afterwards.
class PartLife final : public Tracked {};

// One sentence of a lesson in the menu. It may light something there, by its id, and takes the tap
// for it: the lesson then does what that control would have done.
class OutgameTutorialPart : public Component {
public:
    // Places the light on what stands there: its middle in pixels, and the share of the screen's
    // width that it takes. The very first call only clears the screen, since its target is still on
    // its way.
    void SetRectangleAndFades(Vector2 position, float width);
    void UpdateRectangle();
    bool IsRectangleVisible() const;
    void HideRectangleAndFades();

    // Keeps the picture dark until the next light is there, or it would flash.
    void StayDark();
    bool IsDark() const;
    void PointAt(const Object& lit);
    const Object* Lit() const;                       // none while it is not on the screen
    void Light(const Object* made) { given = made; } // what has no id of its own

    Event<> done;
    Event<> does; // in each frame while it is shown: the lesson's method that its file names

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Tapped();
    void PlaceCoach();
    void WaitForLit();
    void LiftDark();            // once its moment is over
    bool WaitsForLight() const; // else a tap anywhere leads on

    Ref<Text> TextLabel;
    Ref<Object> coach, appearOnlyWhenThisNotActive;
    Ref<Object> anywhere; // takes all taps until the light is placed
    Ref<LessonLight> light;
    // The id of what it lights, behind that of whatever holds it: "buyPanel/button". None: a tap
    // anywhere leads on.
    std::string lights;
    Ref<const Object> given;
    bool letsThrough = false;                    // the player touches the real thing
    float rectangleHeight = 0, bottomOffset = 0; // shares of the screen's height
    bool positionUpdated = false;
    float missing = 0;     // seconds without what it should light
    float darkSeconds = 0; // that it stays dark without a light
};

} // namespace Kwy
