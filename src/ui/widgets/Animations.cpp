#include "ui/widgets/Animations.h"

#include "base/Clock.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Kwy {

REGISTER_COMPONENT(GenericAnimationColorChange);
REGISTER_COMPONENT(GenericAnimationColorChangeSingle);
REGISTER_COMPONENT(GenericAnimationColorChangeOneWay);
REGISTER_COMPONENT(GenericAnimationScaleChange);
REGISTER_COMPONENT(GenericAnimationAppearAfterFade);
REGISTER_COMPONENT(GenericAnimationPositionChange);
REGISTER_COMPONENT(GenericAnimationRotate);
REGISTER_COMPONENT(GenericAnimationShake);
REGISTER_COMPONENT(DeleyedFader);
REGISTER_COMPONENT(Text3PointsAnimation);

constexpr float SHORTEST = 0.001f; // seconds that a movement takes at least

// --- Colours, opacities and sizes

void GenericAnimationColorChange::Wire(Wiring& w) {
    WIRE_OPTIONAL(ImageReference, PanelGroupReference, ScaleTarget, AnimationTime, delay, Loop,
                  Reverse, PlayOnEnable, unscaledTime, WaitForStart, SynchronizeWithServerTime,
                  ColorA, ColorB, scaleA, scaleB);
}

void GenericAnimationColorChange::OnEnable() {
    waiting = WaitForStart;
    if (PlayOnEnable)
        Restart();
}

void GenericAnimationColorChange::Restart() {
    SetColor(ColorA);
    SetScale(scaleA);
    if (ImageReference || PanelGroupReference || ScaleTarget) {
        waiting = false;
        ResetTimer(true);
    }
}

void GenericAnimationColorChange::ResetTimer(bool withDelay) {
    timer = AnimationTime + (withDelay ? delay : 0);
}

void GenericAnimationColorChange::SetColor(Color color) {
    if (ImageReference)
        ImageReference->color = color;
    if (PanelGroupReference)
        PanelGroupReference->opacity = color.a;
}

void GenericAnimationColorChange::SetScale(float scale) {
    if (ScaleTarget)
        ScaleTarget->SetScale(scale);
}

// Image and opacity run in opposite directions.
void GenericAnimationColorChange::SetNeededColor(float share) {
    if (ImageReference)
        ImageReference->color = Mix(ColorA, ColorB, share);
    if (PanelGroupReference)
        PanelGroupReference->opacity = Mix(ColorA.a, ColorB.a, 1 - share);
}

void GenericAnimationColorChange::SetNeededScale(float share) {
    SetScale(Mix(scaleB, scaleA, share));
}

// Only the millisecond within the second counts. So the blink jumps at each full second, unless a
// second holds a whole number of blinks.
float GenericAnimationColorChange::ShareByClock() const {
    const int period = std::max(1, int(AnimationTime * 1000));
    const int millisecond = int(DeviceClock::UtcNow().ticks / 10'000 % 1000);
    const float at = float(millisecond % (2 * period)) / period;
    return at <= 1 ? at : 2 - at;
}

void GenericAnimationColorChange::OnUpdate() {
    if (waiting)
        return;
    float share = 0;
    if (SynchronizeWithServerTime && Loop) {
        share = ShareByClock();
    } else {
        timer -= unscaledTime ? RealFrameSeconds() : FrameSeconds();
        if (timer <= 0 && Loop) {
            ResetTimer(false);
            goingBack = !goingBack;
        } else if (timer <= 0) {
            SetColor(ColorB);
            SetScale(scaleB);
            return;
        }
        share = timer / std::max(AnimationTime, SHORTEST);
        if (goingBack || Reverse)
            share = 1 - share;
    }
    SetNeededColor(share);
    SetNeededScale(share);
}

void GenericAnimationColorChangeSingle::Wire(Wiring& w) {
    WIRE_OPTIONAL(ImageReference, PanelGroupReference, AnimationTime, PlayOnEnable, ColorA, ColorB);
}

void GenericAnimationColorChangeSingle::OnEnable() {
    Show(ColorA, ColorA.a);
    running = false;
    if (PlayOnEnable)
        Restart();
}

void GenericAnimationColorChangeSingle::Restart() {
    Show(ColorA, ColorA.a);
    timer = AnimationTime;
    running = true;
}

void GenericAnimationColorChangeSingle::Show(Color color, float opacity) {
    if (ImageReference)
        ImageReference->color = color;
    if (PanelGroupReference)
        PanelGroupReference->opacity = opacity;
}

void GenericAnimationColorChangeSingle::OnUpdate() {
    if (!running)
        return;
    timer -= FrameSeconds();
    const float share = timer / AnimationTime;
    if (timer <= 0)
        Show(ColorB, ColorB.a);
    else
        Show(Mix(ColorA, ColorB, share), Mix(ColorA.a, ColorB.a, 1 - share));
}

void GenericAnimationColorChangeOneWay::Wire(Wiring& w) {
    WIRE(LabelReference);
    WIRE_OPTIONAL(AnimationSpeed, TargetColor);
}

void GenericAnimationColorChangeOneWay::OnUpdate() {
    if (LabelReference)
        LabelReference->color =
            Mix(LabelReference->color, TargetColor, FrameSeconds() * AnimationSpeed);
}

// --- Sizes

void GenericAnimationScaleChange::Wire(Wiring& w) {
    WIRE_OPTIONAL(scaleTarget, animationTime, delay, loop, finishAsStarted, playOnEnable, scaleA,
                  scaleB, power, xOnly, yOnly);
}

void GenericAnimationScaleChange::Apply(float scale) {
    if (!scaleTarget)
        return;
    const Vector2 now = scaleTarget->Scale();
    scaleTarget->SetScale(Vector2{yOnly ? now.x : scale, xOnly ? now.y : scale});
}

void GenericAnimationScaleChange::OnEnable() {
    Apply(scaleA);
    running = false;
    if (playOnEnable)
        Restart();
}

void GenericAnimationScaleChange::Restart() {
    if (!scaleTarget)
        return;
    Apply(scaleA);
    goingBack = false;
    running = true;
    timer = animationTime;
    delayTimer = delay;
}

void GenericAnimationScaleChange::ImmediateEnd() {
    timer = delayTimer = 0;
    running = false;
    Apply(scaleB);
}

void GenericAnimationScaleChange::OnUpdate() {
    if (Paused || !running || !scaleTarget)
        return;
    delayTimer -= FrameSeconds();
    if (delayTimer > 0)
        return;
    timer -= FrameSeconds();
    if (timer <= 0 && (loop || (finishAsStarted && !goingBack))) {
        timer = animationTime;
        goingBack = !goingBack;
    }
    if (timer <= 0) {
        Apply(finishAsStarted ? scaleA : scaleB);
        return;
    }
    const float left = timer / animationTime;
    const float share = goingBack ? left : 1 - left;
    Apply(Mix(scaleA, scaleB, power ? share * share * share : share));
}

// --- Places and angles

void GenericAnimationPositionChange::Wire(Wiring& w) {
    WIRE_OPTIONAL(MoveTarget, AnimationTime, delay, Loop, Reverse, PlayOnEnable, unscaledTime,
                  PositionA, PositionB);
}

void GenericAnimationPositionChange::OnEnable() {
    if (PlayOnEnable)
        Restart();
}

void GenericAnimationPositionChange::Restart() {
    if (!MoveTarget)
        return;
    SetPosition(PositionA);
    ResetTimer(true);
}

void GenericAnimationPositionChange::ResetTimer(bool withDelay) {
    timer = AnimationTime + (withDelay ? delay : 0);
}

void GenericAnimationPositionChange::SetPosition(Vector2 position) {
    if (MoveTarget)
        MoveTarget->SetLocalPosition(position);
}

void GenericAnimationPositionChange::SetNeededPosition(float share) {
    SetPosition(Mix(PositionA, PositionB, share));
}

void GenericAnimationPositionChange::OnUpdate() {
    timer -= unscaledTime ? RealFrameSeconds() : FrameSeconds();
    if (timer <= 0 && Loop) {
        ResetTimer(false);
        goingBack = !goingBack;
    } else if (timer <= 0) {
        SetPosition(PositionB);
        return;
    }
    const float share = timer / std::max(AnimationTime, SHORTEST);
    SetNeededPosition(goingBack || Reverse ? 1 - share : share);
}

void GenericAnimationRotate::Wire(Wiring& w) {
    WIRE(RectReference);
    WIRE_OPTIONAL(UseDeltaTime, RotationSpeed);
}

void GenericAnimationRotate::OnUpdate() {
    const float seconds = UseDeltaTime ? RealFrameSeconds() : 0.0166f;
    if (RectReference)
        RectReference->SetAngle(std::fmod(RectReference->Angle() + RotationSpeed * seconds, 360));
}

void GenericAnimationShake::Wire(Wiring& w) {
    WIRE(RectReference);
    WIRE_OPTIONAL(UseUnscaledDeltaTime, Speed, ShakeStrength, ShakeMod, AnimationTotalTime);
}

void GenericAnimationShake::OnEnable() {
    if (AnimationTotalTime > 0)
        runTimer = AnimationTotalTime;
}

void GenericAnimationShake::OnUpdate() {
    if (!RectReference)
        return;
    const float seconds = UseUnscaledDeltaTime ? RealFrameSeconds() : FrameSeconds();
    if (AnimationTotalTime > 0 && runTimer <= 0) {
        RectReference->SetAngle(0);
        return;
    }
    runTimer -= seconds;
    const float angle = RectReference->Angle360();
    const bool isPastRight = goingBack && angle > 180 && angle < 360 - ShakeStrength;
    const bool isPastLeft = !goingBack && angle > ShakeStrength && angle < 180;
    if (isPastRight || isPastLeft) {
        goingBack = !goingBack; // and stands still for this frame
        return;
    }
    static PerRun<Random> random;
    const float step = seconds * Speed * (1 + random->Between(0.0f, ShakeMod));
    RectReference->SetAngle(goingBack ? angle - step : angle + step);
}

// --- Coming and going

void DeleyedFader::Wire(Wiring& w) {
    WIRE(fade);
    WIRE_OPTIONAL(isEnabled, framesCount, fadeTime);
}

void DeleyedFader::OnCreate() {
    framesLeft = framesCount;
    timeLeft = fadeTime;
    if (!isEnabled)
        object->SetActive(false);
}

void DeleyedFader::OnUpdate() {
    framesLeft = std::max(0, framesLeft - 1);
}

void DeleyedFader::OnLateUpdate() {
    if (framesLeft > 0 || timeLeft < 0)
        return;
    timeLeft -= RealFrameSeconds();
    if (fade && fadeTime > 0)
        fade->color.a = std::max(0.0f, timeLeft / fadeTime);
    if (timeLeft <= 0)
        object->SetActive(false);
}

// --- Dots. Those that are still to come are there already, but transparent, so that the text keeps
// its place.

constexpr const char* STATES[] = {"<color=#00000000>...</color>", ".<color=#00000000>..</color>",
                                  "..<color=#00000000>.</color>", "..."};
constexpr double UPDATE_FREQUENCY = 0.4; // seconds

void Text3PointsAnimation::OnStart() {
    textLabel = object->Get<Text>();
    if (!textLabel)
        return;
    SetOriginalText(textLabel->text);
    Every(UPDATE_FREQUENCY, Bind([this] { UpdateText(); }));
}

void Text3PointsAnimation::SetOriginalText(const std::string& text) {
    originalText = text.ends_with("...") ? text.substr(0, text.size() - 3) : text;
}

void Text3PointsAnimation::UpdateText() {
    if (!textLabel || textLabel->text.empty())
        return;
    if (originalText.empty() || !textLabel->text.starts_with(originalText))
        SetOriginalText(textLabel->text); // other code has set a new text
    counter = (counter + 1) % int(std::size(STATES));
    textLabel->text = originalText + STATES[counter];
}

void GenericAnimationAppearAfterFade::Wire(Wiring& w) {
    WIRE(FadingImage, ObjectToEnable);
}

void GenericAnimationAppearAfterFade::OnUpdate() {
    if (FadingImage && ObjectToEnable)
        ObjectToEnable->SetActive(FadingImage->color.a > 0.99f);
}

} // namespace Kwy
