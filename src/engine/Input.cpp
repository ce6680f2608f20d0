#include "engine/Input.h"

#include "engine/App.h"
#include "engine/Stage.h"
#include "engine/Taps.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr float DRAG_BEGINS_AFTER = 20;       // units
constexpr double MOVEMENT_IS_FRESH_FOR = 0.1; // seconds
// A second tap within this time may be an echo of the first. Long frames, such as when a screen
// opens, count less.
constexpr float ECHO_SECONDS = 0.5f, LONGEST_FRAME_OF_ECHO = 0.1f;
constexpr float ECHO_REACH = 100; // units from the first one

// The components of the nearest object at or above this one that take such touches.
template <typename Takes>
std::vector<Ref<Component>> TargetsFrom(const Object* object, Takes takes) {
    std::vector<Ref<Component>> found;
    for (; object && found.empty(); object = object->Parent())
        for (const auto& component : object->Components())
            if (const auto* target = dynamic_cast<TouchTarget*>(component.get()))
                if (component->IsActive() && takes(*target))
                    found.emplace_back(component.get());
    return found;
}
std::vector<Ref<Component>> TargetsFrom(const Object* object) {
    return TargetsFrom(object, [](const TouchTarget&) { return true; });
}

template <typename Call>
void Tell(const std::vector<Ref<Component>>& targets, const char* what, Call call) {
    for (const Ref<Component>& component : targets)
        if (component && component->IsActive())
            App::Guard(what, *component, [&] { call(dynamic_cast<TouchTarget&>(*component)); });
}

struct Tap {
    Vector2 position = {};
    std::vector<Ref<Component>> targets = {};
    float echoes = 0; // seconds in which a second tap may be an echo
    bool hasLedOn = false;
};
const PerRun<Tap> lastTap;
const PerRun<bool> isTouched, hasTapped; // in this frame

} // namespace

bool IsEchoOfTap(Vector2 position) {
    App& app = App::Current();
    const float away = (position - lastTap->position).Length() / app.PixelsPerUnit();
    if (lastTap->echoes <= 0 || away > ECHO_REACH)
        return false;
    return lastTap->hasLedOn ||
           TargetsFrom(Stage(app).Look().TappedAt(lastTap->position)) != lastTap->targets;
}

void TapLeadsOn() {
    lastTap->hasLedOn = true;
}

bool IsPhoneTouched() {
    return *isTouched;
}

void Input::PointerMoved(Vector2 position) {
    // Some mice report many positions in a frame. Only the last one matters.
    if (!happenings.empty() && happenings.back().kind == Happening::MOVE)
        happenings.back().position = position;
    else
        happenings.push_back({Happening::MOVE, position});
}
void Input::PointerPressed(Vector2 position) {
    happenings.push_back({Happening::PRESS, position});
}
void Input::PointerReleased(Vector2 position) {
    happenings.push_back({Happening::RELEASE, position});
}
void Input::PointerLost() {
    happenings.push_back({Happening::LOSS});
}
void Input::WheelTurned(Vector2 position, Vector2 notches) {
    happenings.push_back({Happening::WHEEL, position, notches});
}
void Input::KeyPressed(int key) {
    happenings.push_back({Happening::KEY, {}, {}, key});
}
void Input::TextTyped(std::string_view text) {
    happenings.push_back({Happening::TEXT, {}, {}, 0, std::string(text)});
}

bool BackPressed() {
    return App::Current().Input().BackPressed();
}

// An object that is switched off while it is touched loses the touch, even if it is shown again.
void Input::ForgetHidden() {
    const auto isHidden = [](const Ref<Component>& one) { return !one || !one->IsActive(); };
    std::erase_if(pressedTargets, isHidden);
    std::erase_if(dragTargets, isHidden);
    if (pressedObject && !pressedObject->IsActive())
        pressedObject = nullptr;
}

void Input::RunFrame() {
    ForgetHidden();
    lastTap->echoes -= std::min(App::Current().RealFrameSeconds(), LONGEST_FRAME_OF_ECHO);
    keysDown = 0;
    *hasTapped = false;
    *isTouched = std::ranges::any_of(happenings, [](const Happening& one) {
        return one.kind != Happening::MOVE && one.kind != Happening::LOSS;
    });
    for (const Happening& happening : std::exchange(happenings, {}))
        switch (happening.kind) {
        case Happening::MOVE:
            Move(happening.position);
            break;
        case Happening::PRESS:
            Press(happening.position);
            break;
        case Happening::RELEASE:
            Release(happening.position);
            break;
        case Happening::LOSS:
            LetGo();
            break;
        case Happening::WHEEL:
            Move(happening.position);
            TurnWheel(happening.notches);
            break;
        case Happening::KEY:
            // While the player types, the back key only ends that.
            if (InputField* field = InputField::WithFocus())
                field->Press(happening.key);
            else
                keysDown |= 1u << happening.key;
            break;
        case Happening::TEXT:
            if (InputField* field = InputField::WithFocus())
                field->Type(happening.text);
            break;
        }
}

void Input::Move(Vector2 position) {
    touch.movement = position - touch.position;
    touch.position = position;
    if (touch.movement != Vector2{}) {
        lastMovement = touch.movement;
        movedAt = App::Current().RealTime();
    }
    Stage stage(App::Current());
    stage.Look();
    touch.under = stage.At(position, carried.Get());
    const std::vector<Ref<Component>> now =
        TargetsFrom(dragging ? touch.under.Get() : stage.TappedAt(position));
    if (now != over) {
        const auto before = std::exchange(over, now);
        Tell(before, "OnPointerExit", [this](TouchTarget& target) { target.OnPointerExit(touch); });
        Tell(now, "OnPointerEnter", [this](TouchTarget& target) { target.OnPointerEnter(touch); });
    }
    if (!isPressed)
        return;
    const float units = (position - touch.pressed).Length() / App::Current().PixelsPerUnit();
    if (!dragging && units > DRAG_BEGINS_AFTER)
        StartDrag(pressedObject.Get(), position - touch.pressed);
    if (dragging)
        Tell(dragTargets, "OnDrag", [this](TouchTarget& target) { target.OnDrag(touch); });
}

void Input::StartDrag(const Object* from, Vector2 way) {
    dragging = true;
    const auto takers = [from](Vector2 along) {
        return TargetsFrom(from,
                           [along](const TouchTarget& target) { return target.TakesDrags(along); });
    };
    dragTargets = takers(way);
    if (dragTargets.empty())
        dragTargets = takers({});
    Tell(dragTargets, "OnBeginDrag", [this](TouchTarget& target) { target.OnBeginDrag(touch); });
}

void Input::BeginDrag(Object& target) {
    if (isPressed && !dragging)
        StartDrag(&target, {});
}

void Input::Press(Vector2 position) {
    LetGo(); // of the mouse, if a finger comes while it is pressed
    touch.pressed = position;
    Move(position);
    isPressed = true;
    dragging = false;
    pressedObject = touch.under;
    // While the phone hangs, the player does not see what a first tap has done.
    pressedTargets = *hasTapped || IsEchoOfTap(position) ? Targets() : over;
    if (InputField* field = InputField::WithFocus(); field && touch.under != field->object)
        field->Unfocus();
    Tell(pressedTargets, "OnPointerDown",
         [this](TouchTarget& target) { target.OnPointerDown(touch); });
}

void Input::Release(Vector2 position) {
    Move(position);
    if (!isPressed)
        return;
    isPressed = false;
    const auto targets = std::exchange(pressedTargets, {});
    Tell(targets, "OnPointerUp", [this](TouchTarget& target) { target.OnPointerUp(touch); });
    if (dragging) {
        const bool isFresh = App::Current().RealTime() - movedAt <= MOVEMENT_IS_FRESH_FOR;
        touch.movement = isFresh ? lastMovement : Vector2{};
        Tell(std::exchange(dragTargets, {}), "OnEndDrag",
             [this](TouchTarget& target) { target.OnEndDrag(touch); });
    } else if (targets == over && !targets.empty()) {
        *lastTap = {position, targets, ECHO_SECONDS};
        *hasTapped = true;
        Tell(targets, "OnTap", [this](TouchTarget& target) { target.OnTap(touch); });
    }
    dragging = false;
    pressedObject = nullptr;
}

// Without a tap, as after a drag.
void Input::LetGo() {
    if (!isPressed)
        return;
    dragging = true;
    Release(touch.position);
}

void Input::TurnWheel(Vector2 notches) {
    bool used = false;
    for (const Object* at = touch.under.Get(); at && !used; at = at->Parent())
        for (const auto& component : at->Components())
            if (dynamic_cast<TouchTarget*>(component.get()))
                Tell({component.get()}, "OnWheel",
                     [&](TouchTarget& target) { used |= target.OnWheel(touch, notches); });
}

} // namespace Kwy
