#pragma once

#include "engine/Component.h"
#include "engine/Motion.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

class LessonLight;

// The sentence of one step in a scripted race. It reports its end only once, even if the player
// taps again.
class IngameTutorialStepUI : public Component {
public:
    virtual void Tapped();
    std::string does; // in a race: the name of its RACE_STEP, or none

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

// A sentence that ends after its time, or then pauses the race and waits for a tap. It can
// highlight the element to tap.
class IngameTutorialStepUIWithTimer : public IngameTutorialStepUI {
public:
    void ResetTimer() { timer = 0; }

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    Ref<LessonLight> light;
    Ref<Object> anywhere; // takes a tap anywhere if nothing is highlighted
    int tutorialStepForRectanglePositioning = -1;
    float waitingTime = 0; // seconds
    bool pauseAfterTimeEnds = true;
    float timer = 0;
    bool isLogged = false;
};

// Shows again and again how to drag a card onto a rider.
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
