#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Value.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/World.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Kwy {

REGISTER_COMPONENT(Rider);

namespace {

// The drawings are 100 units to one of the world.
constexpr float UNIT = 0.01f;
constexpr float WHEEL_RADIUS = 0.66f;
constexpr float HIGHEST_FRAME_RATE = 144;
constexpr float DEGREES = 57.29577951308232f;

struct Part {
    PicturePtr picture;
    Vector2 size, pivot; // from the upper left, y down, as drawn
};

enum class PartTint { NONE, JERSEY, SECOND, HELMET, FRAME, SKIN };
enum Angle {
    STILL = -1,
    WHEEL = -2,
    OPPOSITE_CRANK = -3
}; // others are places in a frame's list of angles

struct Node {
    const Part* part;
    int parent; // an earlier node, or the bike itself (-1)
    Vector2 on; // point of the parent that the pivot sits on
    bool onHip;
    int angle;
    PartTint tint;
    bool far;
    bool isPattern, isShadow;
};

struct RiderClip {
    std::string name;
    Vector2 hip;
    std::vector<std::vector<float>> frames; // angles in degrees, clockwise, by Node::angle
};

// All that a rider is made of, read once from the file that the artist tunes.
struct Rig {
    std::map<std::string, Part> parts;
    std::vector<Node> nodes; // parents first
    std::vector<int> order;  // of drawing
    std::vector<RiderClip> clips;
    Vector2 ground;
    Color farTint;
    std::map<JerseyPattern, const Part*> patterns;
    PicturePtr mark;
};

Vector2 PairOf(const Value& list) {
    return {list[0].ToFloat(), list[1].ToFloat()};
}

PartTint TintOf(const std::string& text) {
    static const std::map<std::string, PartTint> TINTS = {{"jersey", PartTint::JERSEY},
                                                          {"second", PartTint::SECOND},
                                                          {"helmet", PartTint::HELMET},
                                                          {"frame", PartTint::FRAME},
                                                          {"skin", PartTint::SKIN}};
    const auto found = TINTS.find(text);
    return found == TINTS.end() ? PartTint::NONE : found->second;
}

Color HexOf(const std::string& text) {
    return Color::Hex(unsigned(std::stoul(text.substr(1), nullptr, 16)));
}

// The angles of one frame: those that move with the crank come first, then those of the whole clip.
std::vector<std::string> AngleNames(const Value& file) {
    std::vector<std::string> names;
    for (const Value& name : file.At("frameAngles").Items())
        names.push_back(name.Text());
    for (const char* name :
         {"torso", "head", "upperArmNear", "forearmNear", "upperArmFar", "forearmFar"})
        names.emplace_back(name);
    return names;
}

void ReadNodes(const Value& file, const std::vector<std::string>& angles, Rig& rig) {
    std::vector<std::string> names;
    const auto placeOf = [](const std::vector<std::string>& all, const std::string& one) {
        return int(std::ranges::find(all, one) - all.begin());
    };
    // Parents first, whatever the order in the file.
    const auto add = [&](const auto& again, const std::string& name) -> int {
        const int known = placeOf(names, name);
        if (known < int(names.size()))
            return known;
        const Value& from = file.At("nodes").At(name);
        const std::string& parent = from.At("parent").Text();
        Node node{};
        node.parent = parent == "bike" ? -1 : again(again, parent);
        node.part = &rig.parts.at(from.At("part").Text());
        node.onHip = from.At("on").IsText();
        if (!node.onHip)
            node.on = PairOf(from.At("on"));
        const std::string& angle = from.At("angle").Text();
        node.angle = angle == "none"       ? STILL
                     : angle == "wheel"    ? WHEEL
                     : angle == "crankFar" ? OPPOSITE_CRANK
                                           : placeOf(angles, angle);
        if (node.angle == int(angles.size()))
            throw FormatError("the node " + name + " turns by an unknown angle " + angle);
        node.tint = TintOf(from.At("tint").Text());
        node.far = from["far"].BoolOr(false);
        node.isPattern = node.tint == PartTint::SECOND;
        node.isShadow = name == "shadow";
        names.push_back(name);
        rig.nodes.push_back(node);
        return int(names.size()) - 1;
    };
    for (const Value& name : file.At("order").Items())
        rig.order.push_back(add(add, name.Text()));
}

Rig ReadRig() {
    const Value file = ParseJson(BuiltIn::Read("sprites/rider/rider.json"));
    Rig rig;
    rig.ground = PairOf(file.At("rig").At("ground"));
    rig.farTint = HexOf(file.At("rig").At("farTint").Text());
    for (const auto& [name, part] : file.At("parts").Pairs())
        rig.parts[name] = {Picture::Named("rider/" + name), PairOf(part.At("size")),
                           PairOf(part.At("pivot"))};
    const std::vector<std::string> angles = AngleNames(file);
    ReadNodes(file, angles, rig);
    rig.patterns = {{JerseyPattern::BAND, &rig.parts.at("torso-band")},
                    {JerseyPattern::SLASH, &rig.parts.at("torso-slash")},
                    {JerseyPattern::RIDGE, &rig.parts.at("torso-ridge")},
                    {JerseyPattern::DOTS, &rig.parts.at("torso-dots")}};
    rig.mark = Picture::Named("rider/mark");
    const std::size_t moving = file.At("frameAngles").Size();
    for (const auto& [name, from] : file.At("clips").Pairs()) {
        RiderClip clip{name, PairOf(from.At("hip")), {}};
        for (const Value& frame : from.At("frames").Items()) {
            std::vector<float>& all = clip.frames.emplace_back();
            for (std::size_t i = 0; i < angles.size(); ++i)
                all.push_back(i < moving ? frame[i].ToFloat() : from.At(angles[i]).ToFloat());
        }
        if (clip.frames.empty())
            throw FormatError("the clip " + name + " has no frames");
        rig.clips.push_back(std::move(clip));
    }
    return rig;
}

const Rig& TheRig() {
    static const Rig rig = [] {
        try {
            return ReadRig();
        } catch (const Error& error) {
            Log::Error("Rider - the riders have no shape: " + error.FullText());
            return Rig();
        }
    }();
    return rig;
}

const RiderClip* FindClip(std::string_view name) {
    return FindBy(TheRig().clips, &RiderClip::name, name);
}

// Along the shorter way round.
float MixAngles(float from, float to, float share) {
    float way = std::fmod(to - from, 360.0f);
    if (way > 180)
        way -= 360;
    else if (way < -180)
        way += 360;
    return from + way * share;
}

} // namespace

void Rider::Wire(Wiring& w) {
    WorldWidget::Wire(w);
    w.Optional("jersey", colors.jersey);
    w.Optional("second", colors.second);
    w.Optional("helmet", colors.helmet);
    w.Optional("bike", colors.bike);
    w.Optional("skin", colors.skin);
    w.Optional("pattern", colors.pattern);
    WIRE_OPTIONAL(marked, clip, frame, frameRate);
    if (IsLoaded() && !FindClip(clip))
        w.Mistake("clip", "a rider has no clip " + clip);
}

bool Rider::IsLoaded() const {
    return !TheRig().clips.empty();
}

bool Rider::GoTo(std::string_view name, bool fromStart) {
    if (!FindClip(name))
        return false;
    clip = name;
    if (fromStart)
        frame = 0;
    return true;
}

void Rider::SetFrame(float to) {
    if (std::isfinite(to))
        frame = to;
}

void Rider::SetFrameRate(float framesPerSecond) {
    frameRate = std::clamp(framesPerSecond, 0.0f, HIGHEST_FRAME_RATE);
}

void Rider::Advance(float seconds) {
    const RiderClip* now = FindClip(clip);
    if (!now)
        return;
    const float count = float(now->frames.size());
    frame += seconds * frameRate;
    if (frame < count)
        return;
    frame = std::fmod(frame, count);
    clipEnded.Raise();
}

void Rider::OnUpdate() {
    if (advancesItself)
        Advance(FrameSeconds());
}

Rect Rider::Bounds() const {
    const Vector2 scale = object->Scale();
    return {-1.96f * std::abs(scale.x), -0.08f * scale.y, 3.92f * std::abs(scale.x),
            4.4f * scale.y};
}

void RiderPose::Draw(Painter& painter, const Transform& toScreen, float opacity) const {
    const Rig& rig = TheRig();
    const RiderClip* now = FindClip(clip);
    if (!now)
        return;
    const std::size_t count = now->frames.size();
    const float at = std::fmod(std::max(0.0f, frame), float(count));
    const std::vector<float>& before = now->frames[std::size_t(at) % count];
    const std::vector<float>& after = now->frames[(std::size_t(at) + 1) % count];
    const float share = at - std::floor(at);
    const float wheelAngle = std::fmod(wheelTurn / WHEEL_RADIUS * DEGREES, 360.0f);

    // From the drawing's space (y down, clockwise) to the world's.
    const auto fromRig = [&rig](Vector2 point) {
        return Vector2{(point.x - rig.ground.x) * UNIT, (rig.ground.y - point.y) * UNIT};
    };
    Transform places[32];
    const std::size_t nodes = std::min(std::size(places), rig.nodes.size());
    for (std::size_t i = 0; i < nodes; ++i) {
        const Node& node = rig.nodes[i];
        Vector2 pivot = fromRig(node.onHip ? now->hip : node.on);
        if (node.parent >= 0) {
            const Vector2 from = node.on - rig.nodes[std::size_t(node.parent)].part->pivot;
            pivot = places[node.parent] * Vector2{from.x, -from.y};
        }
        const auto turned = [&](int angle) {
            return MixAngles(before[std::size_t(angle)], after[std::size_t(angle)], share);
        };
        const float angle = node.angle == STILL            ? 0
                            : node.angle == WHEEL          ? wheelAngle
                            : node.angle == OPPOSITE_CRANK ? turned(0) + 180
                                                           : turned(node.angle);
        places[i] = Transform::Of(pivot, -angle, {UNIT, UNIT});
    }
    const Color tints[] = {{},          colors.jersey, colors.second, colors.helmet,
                           colors.bike, colors.skin};
    for (const int i : rig.order) {
        const Node& node = rig.nodes[std::size_t(i)];
        const Part* part = node.part;
        if (plain && (node.far || node.isPattern || node.isShadow))
            continue;
        if (node.isPattern) {
            const auto pattern = rig.patterns.find(colors.pattern);
            if (pattern == rig.patterns.end())
                continue;
            part = pattern->second;
        }
        if (!part->picture)
            continue;
        Color tint = tints[int(node.tint)];
        if (node.far)
            tint = tint * rig.farTint;
        tint.a *= opacity;
        const Rect area{-part->pivot.x, part->pivot.y - part->size.y, part->size.x, part->size.y};
        painter.DrawPicture(*part->picture, toScreen * places[i], area, {tint});
    }
}

void Rider::Draw(Painter& painter, const Transform& toScreen, float opacity) {
    RiderPose{clip, frame, wheelTurn, colors, plain}.Draw(painter, toScreen, opacity);
    if (marked)
        DrawMark(painter, toScreen, opacity);
}

// The arrow over a rider of the player's own team stays upright on every slope.
void Rider::DrawMark(Painter& painter, const Transform& toScreen, float opacity) const {
    constexpr Vector2 TIP{0.39f, 3.4f};
    constexpr float SIZE = UNIT * 1.25f;
    const PicturePtr& mark = TheRig().mark;
    if (!mark)
        return;
    const float pixels = std::sqrt(std::abs(toScreen.Determinant())) * SIZE;
    const Vector2 size = mark->Size();
    painter.DrawPicture(*mark, Transform::Of(toScreen * TIP, 0, {pixels, pixels}),
                        {-size.x / 2, 0, size.x, size.y}, {{1, 1, 1, opacity}});
}

} // namespace Kwy
