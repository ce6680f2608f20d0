#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"

#include <algorithm>
#include <map>

namespace Kwy {

REGISTER_COMPONENT(Animator);

namespace {

float NumberOf(const SceneElement& element, std::string_view name, float fallback) {
    const std::string* text = element.Own(name);
    const auto number = text ? TryParseDouble(*text) : std::nullopt;
    return number ? float(*number) : fallback;
}

Vector2 PairOf(const SceneElement& element, std::string_view name, Vector2 fallback) {
    const std::string* text = element.Own(name);
    if (!text)
        return fallback;
    const std::vector<std::string> pieces = SplitNonEmpty(*text, ' ');
    const auto x = TryParseDouble(pieces.empty() ? "" : pieces.front());
    const auto y = TryParseDouble(pieces.empty() ? "" : pieces.back());
    return x && y ? Vector2{float(*x), float(*y)} : fallback;
}

Ease EaseOf(const SceneElement& element) {
    const std::string* text = element.Own("ease");
    for (const auto& [name, ease] : EnumNames<Ease>::ALL)
        if (text && *text == name)
            return ease;
    return Ease::OUT_CUBIC;
}

// Nearly all screens and popups have an animator, and they share a handful of files.
std::shared_ptr<const SceneElement> FileNamed(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const SceneElement>> files;
    auto& file = files[name];
    if (!file && BuiltIn::Has("clips/" + name + ".xml"))
        file = ParseScene("clips/" + name + ".xml", BuiltIn::Read("clips/" + name + ".xml"));
    return file;
}

} // namespace

void Animator::Wire(Wiring& w) {
    std::string name;
    w("animation", name);
    WIRE_OPTIONAL(speed);
    try {
        file = FileNamed(name);
    } catch (const Error& error) {
        w.Mistake("animation", error.FullText());
        return;
    }
    if (!file) {
        w.Mistake("animation", "there is no file clips/" + name + ".xml");
        return;
    }
    // Screens and popups wait until a transition has led to the next clip.
    for (const auto& state : file->children) {
        const std::string* own = state->Own("name");
        if (own && own->starts_with("transition") && !state->Own("next"))
            w.Mistake("animation",
                      "the state " + *own + " of " + name + " must lead to a next one");
    }
}

const SceneElement* Animator::StateNamed(std::string_view state) const {
    if (file)
        for (const auto& one : file->children)
            if (const std::string* name = one->Own("name");
                one->tag == "State" && name && *name == state)
                return one.get();
    return nullptr;
}

void Animator::OnEnable() {
    if (current.empty() && file)
        if (const std::string* first = file->Own("first"))
            Play(*first);
}

void Animator::Play(std::string_view state) {
    const SceneElement* found = StateNamed(state);
    if (!found) {
        Log::Error(Describe() + " - has no state " + std::string(state));
        return;
    }
    current = state;
    seconds = 0;
    playing = true;
    for (Rest& rest : rests) // fades start as the last state has left them
        if (rest.object)
            rest.opacity = rest.object->opacity;
    Apply(*found, 0);
    stateEntered.Raise(current);
}

void Animator::CrossFade(std::string_view state, float) {
    Play(state); // each clip has its own beginning, so nothing needs to be mixed
}

void Animator::Follow(std::string_view attribute, std::string_view name, std::string_view is) {
    if (!file)
        return;
    for (const auto& when : file->children) {
        const std::string* wanted = when->Own(attribute);
        const std::string* value = when->Own("is");
        const std::string* from = when->Own("from");
        const std::string* to = when->Own("to");
        if (when->tag == "When" && to && wanted && *wanted == name && (!value || *value == is) &&
            (!from || *from == current) && *to != current) {
            Play(*to);
            return;
        }
    }
}

void Animator::SetTrigger(std::string_view trigger) {
    Follow("trigger", trigger, "");
}

void Animator::SetBool(std::string_view name, bool value) {
    Follow("switch", name, value ? "true" : "false");
}

void Animator::OnUpdate() {
    const SceneElement* state = playing ? StateNamed(current) : nullptr;
    if (!state)
        return;
    bool onGameTime = false;
    for (const Object* at = object; at; at = at->Parent())
        onGameTime |= at->onGameTime;
    seconds += speed * (onGameTime ? FrameSeconds() : RealFrameSeconds());
    const float length = NumberOf(*state, "seconds", 0);
    const std::string* loops = state->Own("loops");
    if (loops && *loops == "true" && length > 0)
        seconds = std::fmod(seconds, length);
    Apply(*state, length > 0 ? std::min(1.0f, seconds / length) : 1);
    if (seconds < length || (loops && *loops == "true"))
        return;
    if (const std::string* next = state->Own("next"))
        Play(*next);
    else
        playing = false;
}

Animator::Rest& Animator::RestOf(Object& moved) {
    for (Rest& rest : rests)
        if (rest.object == &moved)
            return rest;
    rests.push_back({&moved, moved.Position(), moved.Scale(), moved.Angle(), moved.opacity});
    return rests.back();
}

// Each part moves from its "begins" to its "ends", which are shares of the clip's length. What
// fades starts as the last state has left it, unless the part has a "from".
void Animator::Apply(const SceneElement& state, float share) {
    for (const auto& part : state.children) {
        const std::string* path = part->Own("object");
        const std::string* field = part->Own("field");
        Object* moved = path ? object->Child(*path) : object;
        if (path && !moved)
            moved = object->ById(*path);
        if (!moved || !field)
            continue;
        const float begins = NumberOf(*part, "begins", 0), ends = NumberOf(*part, "ends", 1);
        const float own =
            ends > begins ? std::clamp((share - begins) / (ends - begins), 0.0f, 1.0f) : 1;
        const float eased = Eased(EaseOf(*part), own);
        const Rest& rest = RestOf(*moved);
        const Vector2 neutral =
            *field == "position" || *field == "angle" ? Vector2{} : Vector2{1, 1};
        const Vector2 start = *field == "opacity" ? neutral * rest.opacity : neutral;
        const Vector2 value =
            Mix(PairOf(*part, "from", start), PairOf(*part, "to", neutral), eased);
        if (*field == "position")
            moved->SetPosition(rest.position + value);
        else if (*field == "scale")
            moved->SetScale(rest.scale * value);
        else if (*field == "angle")
            moved->SetAngle(rest.angle + value.x);
        else if (*field == "opacity")
            moved->opacity = value.x;
        else if (*field == "active")
            moved->SetActive(value.x > 0.5f);
    }
}

} // namespace Kwy
