#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Leaves one thing of the screen in the light, with a hand that touches it, and everything else in
// the dark. A tap on it leads on; beside it only the hand jumps.
class LessonLight : public Component {
public:
    // Places are shares of the screen, from its lower left. Screens move, so set it in each frame.
    void SetRectangleAndFades(const Rect& lit);
    void HideRectangleAndFades();
    void Darken(); // all of the picture
    bool IsRectangleVisible() const;
    static Rect PlaceOf(const Object& lit); // on the screen, in such shares

    // For what the player has to touch or to drag himself.
    void LetThrough(bool taps);
    bool hasHand = true;
    Event<> tapped;
    Rect Area() const; // of the light and its hand, in pixels

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void PlaceHand(const Rect& lit);
    void TappedLight();
    void TappedBeside();

    Ref<Object> Rectangle, LeftFade, RightFade, TopFade, BottomFade;
    Ref<Object> glow, hand, handDown;
    Vector2 handAt; // where it rests between two beats
};

} // namespace Kwy
