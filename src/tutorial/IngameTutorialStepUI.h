#pragma once

#include "engine/Component.h"
#include "engine/Motion.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

class LessonLight;

// What one step of a scripted race says. It reports once that it is done, however often the player
// taps.
class IngameTutorialStepUI : public Component {
public:
    virtual void Tapped();
    std::string does; // in the race: the name of a RACE_STEP, or none

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { isDone = false; }

    Ref<Text> tutorialText;

private:
    bool isDone = false;
};

// A remark that needs no tap: it leaves after its time.
class IngameTutorialRemark : public IngameTutorialStepUI {
protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    Ref<Object> coach;
    TaskHandle leaving;
};

// A sentence that waits: until its time is over, or for a tap on what it lights, and from then on
// the race waits as well.
class IngameTutorialStepUIWithTimer : public IngameTutorialStepUI {
public:
    void ResetTimer() { timer = 0; }

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    Ref<LessonLight> light;
    Ref<Object> anywhere; // takes a tap where nothing is lit
    int tutorialStepForRectanglePositioning = -1;
    float waitingTime = 0; // seconds
    bool pauseAfterTimeEnds = true;
    float timer = 0;
    bool isLogged = false;
};

// Shows how a card is carried to a rider, again and again.
class IngameTutorialStepUIWithFinger : public IngameTutorialStepUI {
protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void GetStartAndEndPosition();

    Ref<Image> Finger;
    float animationTime = 1, breakBetweenAnimations = 0.25f; // seconds
    Vector2 offsetOfFinger{0, -0.5f};
    Gradient colorGradient;
    Curve sizeCurve, positionCurve;
    Vector2 startPosition, endPosition; // in pixels
    float timer = 0;
};

// Real seconds of this frame, for countdowns. The first frame after a phone call would last
// minutes, and end the sentence unread, so it is cut.
float LessonSeconds();

} // namespace Kwy
