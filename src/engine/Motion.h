#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Wiring.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Kwy {

struct SceneElement;

enum class Ease { LINEAR, IN, OUT_QUAD, OUT_CUBIC, OUT_BACK, OUT_ELASTIC, SINE };
template <>
struct EnumNames<Ease> {
    static constexpr std::pair<std::string_view, Ease> ALL[] = {
        {"linear", Ease::LINEAR},     {"in", Ease::IN},
        {"out-quad", Ease::OUT_QUAD}, {"out-cubic", Ease::OUT_CUBIC},
        {"out-back", Ease::OUT_BACK}, {"out-elastic", Ease::OUT_ELASTIC},
        {"sine", Ease::SINE}};
};
float Eased(Ease ease, float share);

// A value that changes while a share goes from 0 to 1. Before and after that it keeps its first and
// last value. In scene files "ease-in-out", or "0 0, 0.5 1, 1 0".
class Curve {
public:
    struct Key {
        float at, value;
    };
    Curve() = default; // always 0
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}
    static Curve EaseInOut(); // 3t² - 2t³

    float At(float share) const;
    bool IsEmpty() const { return keys.empty() && !smooth; }

private:
    std::vector<Key> keys;
    bool smooth = false;
};

// The same for a colour. In scene files "0 chalk, 0.5 sun, 1 ember".
class Gradient {
public:
    struct Key {
        float at;
        Color color;
    };
    Gradient() = default; // always white
    explicit Gradient(std::vector<Key> keys) : keys(std::move(keys)) {}

    Color At(float share) const;

private:
    std::vector<Key> keys;
};

// One field of an object or component on its way to a value:
//
//     Tween::Opacity(*panel, 1, 0.3f).From(0).Delay(0.1f).OnEnd(Bind([this] { Opened(); }));
//
// It runs on game time with an out-cubic easing unless told otherwise, goes on while its object is
// switched off, and ends without calling OnEnd when its object is destroyed or another tween of the
// same value begins. Copies are the same tween.
class Tween {
public:
    static Tween Opacity(Object& object, float to, float seconds);
    static Tween Position(Object& object, Vector2 to, float seconds); // as Object::Position
    static Tween LocalPosition(Object& object, Vector2 to, float seconds);
    static Tween ScreenPosition(Object& object, Vector2 to, float seconds);
    static Tween Size(Object& object, Vector2 to, float seconds);
    static Tween Scale(Object& object, Vector2 to, float seconds);
    static Tween Scale(Object& object, float to, float seconds) {
        return Scale(object, Vector2{to, to}, seconds);
    }
    static Tween Angle(Object& object, float to, float seconds);
    static Tween AnchorMin(Object& object, Vector2 to, float seconds);
    static Tween AnchorMax(Object& object, Vector2 to, float seconds);
    // Any plain field of a component: a colour, a fill, a volume.
    template <typename T>
    static Tween Field(Component& owner, T& field, T to, float seconds) {
        if constexpr (std::is_arithmetic_v<T>)
            return OfNumbers(
                *owner.object, &field, {float(to), float(to)}, seconds,
                [&field] { return Vector2{float(field), float(field)}; },
                [&field](Vector2 value) { field = T(value.x); });
        else
            return Make(*owner.object, &field, seconds, [&field, to] {
                return [&field, from = field, to](float share) { field = Mix(from, to, share); };
            });
    }
    // Swings around the present scale by this much, and ends there.
    static Tween Punch(Object& object, float amount, float seconds);

    Tween() = default;
    Tween& From(float value); // for one number, or both parts of a pair
    Tween& From(Vector2 value);
    Tween& Delay(float seconds);
    Tween& With(Ease ease);
    Tween& InRealTime();
    Tween& OnStart(Callback<> call); // when the delay is over
    Tween& OnEnd(Callback<> call);

    bool IsRunning() const;
    void Stop();     // leaves the value where it is, without a call
    void Complete(); // goes to the end and calls

    static void StopAll(Object& object);
    static void CompleteAll(Object& object);

    struct State; // in Motion.cpp

private:
    friend class Tweens;
    friend class Sequence;
    static Tween Add(std::shared_ptr<State> state);
    static Tween OfNumbers(Object& object, const void* value, Vector2 to, float seconds,
                           std::function<Vector2()> read, std::function<void(Vector2)> write);
    // Made when the tween begins, since it starts from the value at that time.
    using Mover = std::function<void(float share)>;
    static Tween Make(Object& object, const void* value, float seconds,
                      std::function<Mover()> begin);
    std::shared_ptr<State> state;
};

// Tweens one after another, or at set times from the start.
class Sequence {
public:
    Sequence& Then(Tween tween);
    Sequence& At(float seconds, Tween tween);
    Sequence& Pause(float seconds);
    Sequence& OnEnd(Callback<> call);
    void Stop();

private:
    std::vector<Tween> tweens;
    float end = 0;
};

// All tweens of an App.
class Tweens {
public:
    void RunFrame(float gameSeconds, float realSeconds);

private:
    friend class Tween;
    std::vector<std::shared_ptr<Tween::State>> running;
};

// Plays clips: short movements of its object and of what lies below it. A file of content/clips
// holds one for each state. One that ends leads on to its `next` state; a trigger or a switch
// changes the state at once:
//
//     <Animator>
//       <State name="transitionIn" seconds="0.3" next="idle">
//         <Part field="opacity" from="0" to="1"/>
//         <Part object="Card" field="position" from="100 0" to="0 0" ease="out-cubic"/>
//       </State>
//       <State name="idle"/>
//       <When trigger="ToPause" to="paused"/>
//       <When switch="Selected" is="true" to="Highlighted"/>
//     </Animator>
//
// Positions are offsets from where the scene has put an object, scales are factors of its own.
class Animator : public Component {
public:
    bool IsInitialised() const { return file != nullptr; }
    void Play(std::string_view state); // from its start; an unknown state is logged
    void CrossFade(std::string_view state, float seconds);
    void SetTrigger(std::string_view trigger);
    void SetBool(std::string_view name, bool value);
    bool IsPlaying() const { return playing; }
    std::string CurrentClip() const { return current; } // "" before the first state

    float speed = 1;
    Event<std::string> stateEntered;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Rest { // how the scene has left an object that a clip moves
        Ref<Object> object;
        Vector2 position, scale;
        float angle, opacity;
    };
    const SceneElement* StateNamed(std::string_view state) const;
    void Follow(std::string_view attribute, std::string_view name, std::string_view is);
    void Apply(const SceneElement& state, float share);
    Rest& RestOf(Object& moved);

    std::shared_ptr<const SceneElement> file;
    std::string current;
    std::vector<Rest> rests;
    float seconds = 0;
    bool playing = false;
};

} // namespace Kwy
