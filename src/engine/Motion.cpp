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

// Curves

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
    const auto after =
        std::find_if(keys.begin(), keys.end(), [share](Key key) { return key.at > share; });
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
        std::find_if(keys.begin(), keys.end(), [share](const Key& key) { return key.at > share; });
    if (after == keys.begin())
        return keys.front().color;
    if (after == keys.end())
        return keys.back().color;
    const Key& before = *(after - 1);
    return Mix(before.color, after->color, (share - before.at) / (after->at - before.at));
}

// Tweens

struct Tween::State {
    Ref<Object> object;
    float seconds = 0, delay = 0;
    float passed = 0;
    Ease ease = Ease::OUT_CUBIC;
    bool realTime = false, begun = false, over = false;
    Vector2 from; // of tweens that read their start when they begin
    bool hasFrom = false;
    std::function<void(State&)> begin;
    std::function<void(const State&, float share)> apply;
    Callback<> onStart, onEnd;

    void Begin() {
        begun = true;
        if (begin && !hasFrom)
            begin(*this);
        onStart();
    }
    void End() {
        over = true;
        onEnd();
    }
};

namespace {

// A tween of two numbers (or one, as both) that an object offers to read and to write.
template <typename Read, typename Write>
std::pair<std::function<void(Tween::State&)>, std::function<void(const Tween::State&, float)>>
Between(Vector2 to, Read read, Write write) {
    return {[read](Tween::State& state) { state.from = read(*state.object); },
            [write, to](const Tween::State& state, float share) {
                write(*state.object, share >= 1 ? to : Mix(state.from, to, share));
            }};
}

} // namespace

static std::shared_ptr<Tween::State> NewState(Object& object, float seconds) {
    auto state = std::make_shared<Tween::State>();
    state->object = &object;
    state->seconds = seconds;
    return state;
}

Tween Tween::Add(std::shared_ptr<State> state) {
    Tween tween;
    tween.state = state;
    App::Current().Tweens().running.push_back(std::move(state));
    return tween;
}

#define TWEEN_OF(Name, READ, WRITE)                                                                \
    Tween Tween::Name(Object& object, Vector2 to, float seconds) {                                 \
        auto state = NewState(object, seconds);                                                    \
        std::tie(state->begin, state->apply) = Between(                                            \
            to, [](Object& o) { return Vector2(READ); }, [](Object& o, Vector2 v) { WRITE; });     \
        return Add(std::move(state));                                                              \
    }
TWEEN_OF(Position, o.Position(), o.SetPosition(v))
TWEEN_OF(LocalPosition, o.LocalPosition(), o.SetLocalPosition(v))
TWEEN_OF(ScreenPosition, o.ScreenPosition(), o.SetScreenPosition(v))
TWEEN_OF(Size, o.Size(), o.SetSize(v))
TWEEN_OF(Scale, o.Scale(), o.SetScale(v))
TWEEN_OF(AnchorMin, o.GetPlace().anchorMin, o.SetAnchors(v, o.GetPlace().anchorMax))
TWEEN_OF(AnchorMax, o.GetPlace().anchorMax, o.SetAnchors(o.GetPlace().anchorMin, v))
#undef TWEEN_OF

Tween Tween::Opacity(Object& object, float to, float seconds) {
    auto state = NewState(object, seconds);
    std::tie(state->begin, state->apply) = Between(
        {to, to},
        [](Object& o) {
            return Vector2{o.opacity, o.opacity};
        },
        [](Object& o, Vector2 v) { o.opacity = v.x; });
    return Add(std::move(state));
}

Tween Tween::Angle(Object& object, float to, float seconds) {
    auto state = NewState(object, seconds);
    std::tie(state->begin, state->apply) = Between(
        {to, to},
        [](Object& o) {
            return Vector2{o.Angle(), o.Angle()};
        },
        [](Object& o, Vector2 v) { o.SetAngle(v.x); });
    return Add(std::move(state));
}

Tween Tween::Punch(Object& object, float amount, float seconds) {
    auto state = NewState(object, seconds);
    state->ease = Ease::LINEAR;
    state->begin = [](State& s) { s.from = s.object->Scale(); };
    state->apply = [amount](const State& s, float share) {
        const float swing = std::sin(share * std::numbers::pi_v<float> * 3) * (1 - share);
        s.object->SetScale(s.from * (1 + amount * (share >= 1 ? 0 : swing)));
    };
    return Add(std::move(state));
}

Tween Tween::Make(Object& object, float seconds, std::function<void(float)> apply) {
    auto state = NewState(object, seconds);
    state->apply = [apply = std::move(apply)](const State&, float share) { apply(share); };
    return Add(std::move(state));
}

Tween& Tween::From(float value) {
    return From(Vector2{value, value});
}
Tween& Tween::From(Vector2 value) {
    state->from = value;
    state->hasFrom = true;
    state->apply(*state, 0); // seen at once, not only after the delay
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
    const std::size_t count = running.size(); // those that are made meanwhile begin next frame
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

// Sequences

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
    const auto last =
        std::max_element(tweens.begin(), tweens.end(), [](const Tween& a, const Tween& b) {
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
