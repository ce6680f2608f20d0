#pragma once

#include "engine/Motion.h"
#include "engine/Wiring.h"
#include "ui/InteractiveElement.h"

// Other ways for popups to come and go than the clips of an animator.
namespace Kwy {

// Fades in and out. If it is half visible already, it needs half the time.
class FadeTransition : public Component, public UIManager::ITransition {
public:
    void Build(InteractiveElement& element) override;
    void TransitionIn() override;
    void TransitionOut() override;

    float transitionOutFadeTime = 0.5f, transitionInFadeTime = 0.5f; // seconds

protected:
    void Wire(Wiring& w) override;

private:
    Ref<InteractiveElement> target;
    Tween currentTween;
};

// Slides its panel in from a side of the screen and out to a side, while the backdrop fades.
class PositionTransition : public Component, public UIManager::ITransition {
public:
    enum class TransitionType { TOP, RIGHT, DOWN, LEFT, RANDOM };

    void Build(InteractiveElement& element) override;
    void TransitionIn() override;
    void TransitionOut() override;
    Vector2 getCoords(TransitionType type) const; // just outside the screen on that side

    TransitionType entry = TransitionType::TOP, exit = TransitionType::TOP;
    float transitionInTime = 0.5f, transitionOutTime = 0.5f; // seconds
    Ref<Object> background;                                  // may be none
    Ref<Object> mainContainer;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<InteractiveElement> target;
    Vector2 initialPosition;
    Tween slide, fade;
};
template <>
struct EnumNames<PositionTransition::TransitionType> {
    using Type = PositionTransition::TransitionType;
    static constexpr std::pair<std::string_view, Type> ALL[] = {{"top", Type::TOP},
                                                                {"right", Type::RIGHT},
                                                                {"down", Type::DOWN},
                                                                {"left", Type::LEFT},
                                                                {"random", Type::RANDOM}};
};

namespace Fader {

// Shows an element and takes its opacity from one value to the other.
Tween Fade(Object& group, float startValue, float endValue, float time, float delay);
// The same; an element that has faded away is switched off.
Tween AutoFade(Object& group, float startValue, float endValue, float time, float delay);

} // namespace Fader

// Plays a sound whenever the animator beside it enters a state.
class AnimatorPlaySound : public Component {
public:
    std::string state, SoundName;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
};

} // namespace Kwy
