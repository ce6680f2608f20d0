#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

// Small movements that scene files put on an element: it blinks, swells, slides, turns or fades by
// itself. Each moves only what it is given. One that has ended keeps writing its last value: switch
// it off before something else moves the same thing.
namespace Kwy {

// Blinks between two colours, opacities and sizes.
class GenericAnimationColorChange : public Component {
public:
    void Restart();
    void ResetTimer(bool withDelay);
    void SetColor(Color color);
    void SetScale(float scale);
    void SetNeededColor(float share);
    void SetNeededScale(float share);

    Ref<Image> ImageReference;
    Ref<Object> PanelGroupReference; // takes the opacity of the colours
    Ref<Object> ScaleTarget;
    float AnimationTime = 1, delay = 0; // seconds
    bool Loop = true, Reverse = false, PlayOnEnable = false;
    bool unscaledTime = false;
    bool WaitForStart = false;              // until Restart
    bool SynchronizeWithServerTime = false; // all that loop blink together, by the device's clock
    Color ColorA, ColorB;
    float scaleA = 1, scaleB = 1;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    float ShareByClock() const;
    float timer = 0;
    bool goingBack = false, waiting = false;
};

// From one colour to the other, once. The opacity runs from A to B; the image runs from B to A and
// jumps to B at its end.
class GenericAnimationColorChangeSingle : public Component {
public:
    void Restart();

    Ref<Image> ImageReference;
    Ref<Object> PanelGroupReference;
    float AnimationTime = 1;
    bool PlayOnEnable = false;
    Color ColorA, ColorB;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Show(Color color, float opacity);
    float timer = 0;
    bool running = false;
};

// A label's colour comes ever closer to another one.
class GenericAnimationColorChangeOneWay : public Component {
public:
    Ref<Text> LabelReference;
    float AnimationSpeed = 1; // the share of the way that it goes in a second
    Color TargetColor;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
};

// Swells and shrinks.
class GenericAnimationScaleChange : public Component {
public:
    void Restart();
    void ImmediateEnd();

    bool Paused = false;
    Ref<Object> scaleTarget;
    float animationTime = 0.5f, delay = 0; // seconds
    bool loop = false;
    bool finishAsStarted = true; // goes back to scaleA once
    bool playOnEnable = false;
    float scaleA = 1, scaleB = 1;
    bool power = false; // begins slowly
    bool xOnly = false, yOnly = false;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Apply(float scale);
    float timer = 0, delayTimer = 0;
    bool goingBack = false, running = false;
};

class GenericAnimationPositionChange : public Component {
public:
    void Restart();
    void ResetTimer(bool withDelay);
    void SetPosition(Vector2 position);
    void SetNeededPosition(float share);

    Ref<Object> MoveTarget;
    float AnimationTime = 1, delay = 0; // seconds
    bool Loop = true, Reverse = false, PlayOnEnable = false;
    bool unscaledTime = false;
    Vector2 PositionA, PositionB;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    float timer = 0;
    bool goingBack = false;
};

class GenericAnimationRotate : public Component {
public:
    Ref<Object> RectReference;
    bool UseDeltaTime = true;   // off: the same angle each frame
    float RotationSpeed = -120; // degrees a second

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
};

// Wobbles to both sides.
class GenericAnimationShake : public Component {
public:
    Ref<Object> RectReference;
    bool UseUnscaledDeltaTime = true;
    float Speed = 0.2f;           // degrees a second
    float ShakeStrength = 20;     // degrees to each side
    float ShakeMod = 2;           // how much faster it may be at times
    float AnimationTotalTime = 0; // seconds; 0: without end

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    float runTimer = 0;
    bool goingBack = false;
};

// Covers the first frames of a scene and fades away.
class DeleyedFader : public Component {
public:
    Ref<Image> fade;
    bool isEnabled = false;
    int framesCount = 0;
    float fadeTime = 0; // seconds

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    int framesLeft = 0;
    float timeLeft = 0;
};

// "Loading" with one, two, three dots behind it. The label needs markup.
class Text3PointsAnimation : public Component {
public:
    const std::string& OriginalText() const { return originalText; }
    void SetOriginalText(const std::string& text); // without its dots
    void UpdateText();

protected:
    void OnStart() override;

private:
    Ref<Text> textLabel;
    std::string originalText;
    int counter = 0;
};

// Shows something once an image has become opaque.
class GenericAnimationAppearAfterFade : public Component {
public:
    Ref<Image> FadingImage;
    Ref<Object> ObjectToEnable;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
};

} // namespace Kwy
