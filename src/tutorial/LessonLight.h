#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Highlights one element of the screen with a hand that touches it, and darkens everything else. A
// tap on the element goes on with the lesson; a tap beside it only makes the hand jump.
class LessonLight : public Component {
public:
    // Places are shares of the screen, from its lower left. Screens move, so set it in each frame.
    void SetRectangleAndFades(const Rect& lit);
    // The whole screen stays dark for a moment. Usually another element is highlighted next, and
    // the screen would flash in between.
    void HideRectangleAndFades();
    bool IsRectangleVisible() const;
    static Rect PlaceOf(const Object& lit); // its place on the screen, in the same shares

    // Lets taps and drags through to the element, if the player must use it himself.
    void LetThrough(bool taps);
    bool hasHand = true;
    Event<> tapped;
    Rect Area() const; // of the highlighted element and the hand, in pixels

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void SwitchOff();
    void PlaceHand(const Rect& lit);
    void Beat();
    void TappedLight();
    void TappedBeside();

    Ref<Object> Rectangle, LeftFade, RightFade, TopFade, BottomFade;
    Ref<Object> glow, hand, handDown;
    Vector2 handAt;        // the hand's position between two beats
    float darkSeconds = 0; // seconds for which the screen stays dark without a light
};

} // namespace Kwy
