#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Painter.h"
#include "engine/Wiring.h"

#include <array>
#include <memory>
#include <string_view>
#include <vector>

namespace Kwy {

// The world lies behind all canvases. Unless the camera zooms, one unit is 100 pixels of a picture
// 1536 high. All that is below a <World> element is in it.
class World : public Component {
protected:
    void Wire(Wiring& w) override;
};

enum class WorldLayer { WORLD, RIDERS, FOREGROUND };
template <>
struct EnumNames<WorldLayer> {
    static constexpr std::pair<std::string_view, WorldLayer> ALL[] = {
        {"world", WorldLayer::WORLD},
        {"riders", WorldLayer::RIDERS},
        {"foreground", WorldLayer::FOREGROUND}};
};

class Camera : public Component {
public:
    float size = 7.68f; // half the height of the view, in units; the width follows the screen
    Color ground{0, 0, 0, 1};

    static Camera* Main(); // the first active one
    Rect View() const;     // in world units
    Transform ToScreen() const;

protected:
    void Wire(Wiring& w) override;
};

// What can be seen in the world. An object that moves in steps is drawn between its last two
// places; code always reads the latest one.
class WorldWidget : public Component {
public:
    WorldLayer layer = WorldLayer::WORLD;
    int order = 0; // within the layer; the larger the further in front
    bool visible = true;

    WorldWidget* AsWorldWidget() final { return this; }
    bool IsInView() const;
    // Called before each step: keeps the present place, from which the next frames lead on.
    void KeepPlace();
    // The share of the next step that has passed, for all that moves in steps.
    static void SetStepShare(float share);

    virtual Rect Bounds() const = 0; // around the object's pivot, in units

protected:
    friend class Stage;
    void Wire(Wiring& w) override;
    virtual void Draw(Painter& painter, const Transform& toScreen, float opacity) = 0;

    Vector2 StepOffset() const;    // from the latest place to the one that is shown now
    Vector2 ShownPosition() const; // in the world

private:
    Vector2 placeBefore;
    bool stepped = false;
};

class Sprite final : public WorldWidget {
public:
    PicturePtr sprite;
    Color tint;
    Vector2 size; // in units; 0: the picture's own, 100 of its units to one

    Vector2 ShownSize() const; // in units
    Rect Bounds() const override;

private:
    bool HasHooks() const override { return false; }
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;
};

enum class JerseyPattern { NONE, BAND, SLASH, RIDGE, DOTS };
template <>
struct EnumNames<JerseyPattern> {
    static constexpr std::pair<std::string_view, JerseyPattern> ALL[] = {
        {"none", JerseyPattern::NONE},
        {"band", JerseyPattern::BAND},
        {"slash", JerseyPattern::SLASH},
        {"ridge", JerseyPattern::RIDGE},
        {"dots", JerseyPattern::DOTS}};
};
struct RiderColors {
    Color jersey, second, helmet, bike, skin;
    JerseyPattern pattern = JerseyPattern::BAND;
};

// A rider at one moment, in units of the world around the point where he touches the ground.
struct RiderPose {
    std::string clip = "common_biker";
    float frame = 0;
    float wheelTurn = 0; // distance ridden
    RiderColors colors;
    bool plain = false; // without what a weak phone can do without

    void Draw(Painter& painter, const Transform& toScreen, float opacity) const;
};

// A rider on his bike: some twenty small parts posed by clips that an artist can tune in one file.
class Rider : public WorldWidget {
public:
    RiderColors colors;
    bool marked = false; // the arrow over the player's own riders
    bool plain = false;  // on weak phones: without shadow, pattern and far limbs
    float wheelTurn = 0; // distance ridden, in units

    bool IsLoaded() const;
    bool GoTo(std::string_view clip, bool fromStart = false); // false for an unknown clip
    const std::string& Clip() const { return clip; }
    void Advance(float seconds); // once a frame, by its owner or by itself
    bool advancesItself = true;
    float Frame() const { return frame; }
    void SetFrame(float frame);               // also to start each rider at another crank angle
    void SetFrameRate(float framesPerSecond); // 0 to 144
    Event<> clipEnded;

    Rect Bounds() const override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    void DrawMark(Painter& painter, const Transform& toScreen, float opacity) const;

    std::string clip = "common_biker";
    float frame = 0, frameRate = 24;
};

} // namespace Kwy
