#include "engine/Motion.h"

#include "engine/App.h"
#include "engine/Object.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Kwy {

float Eased(Ease ease, float t) {
    constexpr float PI = std::numbers::pi_v<float>;
    const float left = 1 - t;
    switch (ease) {
    case Ease::LINEAR:
        return t;
    case Ease::IN:
        return t * t;
    case Ease::OUT_QUAD:
        return 1 - left * left;
    case Ease::OUT_CUBIC:
        return 1 - left * left * left;
    case Ease::OUT_BACK: { // goes a tenth too far and comes back
        constexpr float OVER = 1.70158f;
        return 1 - left * left * ((OVER + 1) * left - OVER);
    }
    case Ease::OUT_ELASTIC:
        return t <= 0 || t >= 1
                   ? std::clamp(t, 0.0f, 1.0f)
                   : std::pow(2.0f, -10 * t) * std::sin((t * 10 - 0.75f) * 2 * PI / 3) + 1;
    case Ease::SINE:
        return (1 - std::cos(t * PI)) / 2;
    }
    return t;
}

Curve Curve::EaseInOut() {
    Curve curve;
    curve.smooth = true;
    return curve;
}

float Curve::At(float share) const {
    if (smooth) {
        const float t = std::clamp(share, 0.0f, 1.0f);
        return t * t * (3 - 2 * t);
    }
    if (keys.empty())
        return 0;
    const auto after = std::ranges::find_if(keys, [share](Key key) { return key.at > share; });
    if (after == keys.begin())
        return keys.front().value;
    if (after == keys.end())
        return keys.back().value;
    const Key before = *(after - 1);
    return Mix(before.value, after->value, (share - before.at) / (after->at - before.at));
}

Color Gradient::At(float share) const {
    if (keys.empty())
        return {};
    const auto after =
        std::ranges::find_if(keys, [share](const Key& key) { return key.at > share; });
    if (after == keys.begin())
        return keys.front().color;
    if (after == keys.end())
        return keys.back().color;
    const Key& before = *(after - 1);
    return Mix(before.color, after->color, (share - before.at) / (after->at - before.at));
}

struct Tween::State {
    Ref<Object> object;
    const void* value = nullptr; // the value that it moves: its address, or one of the marks below
    float seconds = 0, delay = 0;
    float passed = 0;
    Ease ease = Ease::OUT_CUBIC;
    bool realTime = false, begun = false, over = false;
    Vector2 from, to; // `to` is where the value rests afterwards
    bool hasFrom = false;
    std::function<void(State&)> begin;
    std::function<void(const State&, float share)> apply;
    Callback<> onStart, onEnd;

    void Begin() {
        begun = true;
        if (begin && !hasFrom)
            begin(*this);
        EndOthers();
        onStart();
    }
    void End() {
        over = true;
        onEnd();
    }
    // Ends other tweens of the same value, without calling their onEnd.
    void EndOthers() const {
        for (const auto& other : App::Current().Tweens().running)
            if (other.get() != this && IsSameValue(*other))
                other->over = true;
    }
    bool IsSameValue(const State& other) const {
        return other.begun && !other.over && other.value == value && other.object == object;
    }
};

namespace {

// Their addresses stand for the values that every object has.
constexpr char POSITION = 0, SIZE = 0, SCALE = 0, ANGLE = 0, OPACITY = 0, ANCHOR_MIN = 0,
               ANCHOR_MAX = 0;

} // namespace

static std::shared_ptr<Tween::State> NewState(Object& object, const void* value, float seconds) {
    auto state = std::make_shared<Tween::State>();
    state->object = &object;
    state->value = value;
    state->seconds = seconds;
    return state;
}

Tween Tween::Add(std::shared_ptr<State> state) {
    Tween tween;
    tween.state = state;
    App::Current().Tweens().running.push_back(std::move(state));
    return tween;
}

Tween Tween::OfNumbers(Object& object, const void* value, Vector2 to, float seconds,
                       std::function<Vector2()> read, std::function<void(Vector2)> write) {
    auto state = NewState(object, value, seconds);
    state->to = to;
    state->begin = [read = std::move(read)](State& self) { self.from = read(); };
    state->apply = [write = std::move(write)](const State& self, float share) {
        write(share >= 1 ? self.to : Mix(self.from, self.to, share));
    };
    return Add(std::move(state));
}

Tween Tween::Make(Object& object, const void* value, float seconds, std::function<Mover()> begin) {
    auto state = NewState(object, value, seconds);
    const auto mover = std::make_shared<Mover>();
    state->begin = [mover, begin = std::move(begin)](State&) { *mover = begin(); };
    state->apply = [mover](const State&, float share) { (*mover)(share); };
    return Add(std::move(state));
}

#define TWEEN_OF(Name, VALUE, READ, WRITE)                                                         \
    Tween Tween::Name(Object& o, Vector2 to, float seconds) {                                      \
        return OfNumbers(                                                                          \
            o, &VALUE, to, seconds, [&o] { return Vector2(READ); }, [&o](Vector2 v) { WRITE; });   \
    }
TWEEN_OF(Position, POSITION, o.Position(), o.SetPosition(v))
TWEEN_OF(LocalPosition, POSITION, o.LocalPosition(), o.SetLocalPosition(v))
TWEEN_OF(ScreenPosition, POSITION, o.ScreenPosition(), o.SetScreenPosition(v))
TWEEN_OF(Size, SIZE, o.Size(), o.SetSize(v))
TWEEN_OF(Scale, SCALE, o.Scale(), o.SetScale(v))
TWEEN_OF(AnchorMin, ANCHOR_MIN, o.GetPlace().anchorMin, o.SetAnchors(v, o.GetPlace().anchorMax))
TWEEN_OF(AnchorMax, ANCHOR_MAX, o.GetPlace().anchorMax, o.SetAnchors(o.GetPlace().anchorMin, v))
#undef TWEEN_OF

Tween Tween::Opacity(Object& object, float to, float seconds) {
    return OfNumbers(
        object, &OPACITY, {to, to}, seconds,
        [&object] { return Vector2{object.opacity, object.opacity}; },
        [&object](Vector2 value) { object.opacity = value.x; });
}

Tween Tween::Angle(Object& object, float to, float seconds) {
    return OfNumbers(
        object, &ANGLE, {to, to}, seconds,
        [&object] { return Vector2{object.Angle(), object.Angle()}; },
        [&object](Vector2 value) { object.SetAngle(value.x); });
}

// If another tween of the scale is running, this one ends where that one would have ended.
Tween Tween::Punch(Object& object, float amount, float seconds) {
    auto state = NewState(object, &SCALE, seconds);
    state->ease = Ease::LINEAR;
    state->begin = [](State& self) {
        self.to = self.object->Scale();
        for (const auto& other : App::Current().Tweens().running)
            if (self.IsSameValue(*other))
                self.to = other->to;
    };
    state->apply = [amount](const State& self, float share) {
        const float swing = std::sin(share * std::numbers::pi_v<float> * 3) * (1 - share);
        self.object->SetScale(self.to * (1 + amount * (share >= 1 ? 0 : swing)));
    };
    return Add(std::move(state));
}

Tween& Tween::From(float value) {
    return From(Vector2{value, value});
}
Tween& Tween::From(Vector2 value) {
    state->from = value;
    state->hasFrom = true;
    state->apply(*state, 0); // the first value shows already during the delay
    state->EndOthers();
    return *this;
}
Tween& Tween::Delay(float seconds) {
    state->delay += seconds;
    return *this;
}
Tween& Tween::With(Ease ease) {
    state->ease = ease;
    return *this;
}
Tween& Tween::InRealTime() {
    state->realTime = true;
    return *this;
}
Tween& Tween::OnStart(Callback<> call) {
    state->onStart = std::move(call);
    return *this;
}
Tween& Tween::OnEnd(Callback<> call) {
    state->onEnd = std::move(call);
    return *this;
}

bool Tween::IsRunning() const {
    return state && !state->over && state->object;
}
void Tween::Stop() {
    if (state)
        state->over = true;
}
void Tween::Complete() {
    if (!IsRunning())
        return;
    const auto held = state;
    if (!held->begun)
        held->Begin();
    held->apply(*held, 1);
    held->End();
}

void Tween::StopAll(Object& object) {
    for (const auto& state : App::Current().Tweens().running)
        if (state->object == &object)
            state->over = true;
}
void Tween::CompleteAll(Object& object) {
    const auto running = App::Current().Tweens().running;
    for (const auto& state : running)
        if (state->object == &object) {
            Tween tween;
            tween.state = state;
            tween.Complete();
        }
}

void Tweens::RunFrame(float gameSeconds, float realSeconds) {
    const std::size_t count = running.size(); // tweens made by these begin in the next frame
    for (std::size_t i = 0; i < count; ++i) {
        const auto state = running[i];
        if (state->over || !state->object)
            continue;
        try {
            state->passed += state->realTime ? realSeconds : gameSeconds;
            if (state->passed < state->delay)
                continue;
            if (!state->begun)
                state->Begin();
            if (state->over || !state->object)
                continue;
            const float share =
                state->seconds > 0 ? (state->passed - state->delay) / state->seconds : 1;
            state->apply(*state, share >= 1 ? 1 : Eased(state->ease, share));
            if (share >= 1)
                state->End();
        } catch (...) {
            state->over = true;
            App::LogCaught("tween", nullptr);
        }
    }
    std::erase_if(running, [](const auto& state) { return state->over || !state->object; });
}

Sequence& Sequence::At(float seconds, Tween tween) {
    end = std::max(end, seconds + tween.state->delay + tween.state->seconds);
    tweens.push_back(tween.Delay(seconds));
    return *this;
}
Sequence& Sequence::Then(Tween tween) {
    return At(end, std::move(tween));
}
Sequence& Sequence::Pause(float seconds) {
    end += seconds;
    return *this;
}
Sequence& Sequence::OnEnd(Callback<> call) {
    const auto last = std::ranges::max_element(tweens, [](const Tween& a, const Tween& b) {
        return a.state->delay + a.state->seconds < b.state->delay + b.state->seconds;
    });
    if (last != tweens.end())
        last->OnEnd(std::move(call));
    return *this;
}
void Sequence::Stop() {
    for (Tween& tween : tweens)
        tween.Stop();
}

} // namespace Kwy
