#include "ui/Transitions.h"

#include "base/Random.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "runtime/SoundManager.h"

namespace Kwy {

REGISTER_COMPONENT(FadeTransition);
REGISTER_COMPONENT(PositionTransition);

static void ShowCanvas(InteractiveElement& element) {
    if (const Ref<Canvas> canvas = element.getContainer())
        canvas->visible = true;
}

// --- Fading

void FadeTransition::Wire(Wiring& w) {
    WIRE_OPTIONAL(transitionOutFadeTime, transitionInFadeTime);
}

void FadeTransition::Build(InteractiveElement& element) {
    target = &element;
    element.object->opacity = 0; // or its first entry would have nothing left to fade
}

void FadeTransition::TransitionIn() {
    target->Enable();
    currentTween.Stop();
    const float left = 1 - target->object->opacity;
    currentTween = Tween::Opacity(*target->object, 1, transitionInFadeTime * left);
    ShowCanvas(*target);
}

void FadeTransition::TransitionOut() {
    currentTween.Stop();
    const float left = target->object->opacity;
    currentTween =
        Tween::Opacity(*target->object, 0, transitionOutFadeTime * left).OnEnd(Bind([this] {
            target->Disable();
        }));
}

// --- Sliding

void PositionTransition::Wire(Wiring& w) {
    WIRE_OPTIONAL(entry, exit, transitionInTime, transitionOutTime, background);
    WIRE(mainContainer);
}

void PositionTransition::Build(InteractiveElement& element) {
    target = &element;
    initialPosition = mainContainer->LocalPosition();
}

void PositionTransition::TransitionIn() {
    target->Enable();
    ShowCanvas(*target);
    slide.Stop();
    fade.Stop();
    const Vector2 outside = getCoords(entry);
    mainContainer->SetLocalPosition(outside);
    slide = Tween::LocalPosition(*mainContainer, initialPosition, transitionInTime).From(outside);
    if (background)
        fade = Tween::Opacity(*background, 1, transitionInTime).From(0.0f);
}

void PositionTransition::TransitionOut() {
    slide.Stop();
    fade.Stop();
    slide =
        Tween::LocalPosition(*mainContainer, getCoords(exit), transitionOutTime).OnEnd(Bind([this] {
            target->Disable();
        }));
    if (background)
        fade = Tween::Opacity(*background, 0, transitionOutTime);
}

Vector2 PositionTransition::getCoords(TransitionType type) const {
    const Canvas* canvas = Canvas::Above(*mainContainer);
    const float scale = canvas ? canvas->PixelsPerUnit() : 1;
    const Vector2 screen = App::Current().PictureSize() / scale;
    switch (type) {
    case TransitionType::TOP:
        return {0, screen.y};
    case TransitionType::RIGHT:
        return {screen.x, 0};
    case TransitionType::DOWN:
        return {0, -screen.y};
    case TransitionType::LEFT:
        return {-screen.x, 0};
    default: {
        constexpr TransitionType SIDES[] = {TransitionType::TOP, TransitionType::DOWN,
                                            TransitionType::LEFT, TransitionType::RIGHT};
        static PerRun<Random> random;
        return getCoords(SIDES[random->Index(4)]) / scale;
    }
    }
}

Tween Fader::Fade(Object& group, float startValue, float endValue, float time, float delay) {
    group.SetActive(true);
    group.opacity = startValue;
    return Tween::Opacity(group, endValue, time).From(startValue).Delay(delay);
}

Tween Fader::AutoFade(Object& group, float startValue, float endValue, float time, float delay) {
    Tween tween = Fade(group, startValue, endValue, time, delay);
    if (endValue <= 0)
        tween.OnEnd(group.Bind([&group] { group.SetActive(false); }));
    return tween;
}

// --- Sounds of clips

void AnimatorPlaySound::Wire(Wiring& w) {
    WIRE(state, SoundName);
}

void AnimatorPlaySound::OnCreate() {
    if (Animator* animator = object->Get<Animator>())
        animator->stateEntered.Add(Bind([this](const std::string& entered) {
            if (entered == state)
                SoundManager::Instance().PlaySound(SoundName);
        }));
}

} // namespace Kwy
