#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Input.h"
#include "engine/Painter.h"
#include "engine/Wiring.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

template <>
struct EnumNames<Font> {
    static constexpr std::pair<std::string_view, Font> ALL[] = {{"title", Font::TITLE},
                                                                {"label", Font::LABEL},
                                                                {"small", Font::SMALL},
                                                                {"body", Font::BODY}};
};
template <>
struct EnumNames<Alignment> {
    static constexpr std::pair<std::string_view, Alignment> ALL[] = {
        {"left", Alignment::LEFT}, {"center", Alignment::CENTER}, {"right", Alignment::RIGHT}};
};
template <>
struct EnumNames<VerticalAlignment> {
    static constexpr std::pair<std::string_view, VerticalAlignment> ALL[] = {
        {"top", VerticalAlignment::TOP},
        {"middle", VerticalAlignment::MIDDLE},
        {"bottom", VerticalAlignment::BOTTOM}};
};
template <>
struct EnumNames<Fill> {
    static constexpr std::pair<std::string_view, Fill> ALL[] = {{"none", Fill::NONE},
                                                                {"right", Fill::RIGHT},
                                                                {"up", Fill::UP},
                                                                {"quarter", Fill::QUARTER},
                                                                {"circle", Fill::CIRCLE}};
};
template <>
struct EnumNames<Tint> {
    static constexpr std::pair<std::string_view, Tint> ALL[] = {
        {"plain", Tint::PLAIN},     {"grey", Tint::GREY},    {"bronze", Tint::BRONZE},
        {"silver", Tint::SILVER},   {"gold", Tint::GOLD},    {"platinum", Tint::PLATINUM},
        {"diamond", Tint::DIAMOND}, {"master", Tint::MASTER}};
};

// What can be seen on a canvas. Widgets hold plain public fields that are read each frame; place,
// opacity and clipping belong to their object.
class Widget : public Component {
public:
    bool visible = true;
    // The size that it would like to have, for layout groups; 0 where it does not care.
    virtual Vector2 PreferredSize() const { return {}; }
    // The size that it takes where its scene gives none, such as that of a picture.
    virtual Vector2 NaturalSize() const { return {}; }
    // Whether it keeps taps from what lies below it.
    virtual bool CatchesTouches() const { return true; }
    Widget* AsWidget() final { return this; }

protected:
    friend class Stage;
    // `opacity` comes from its object and from those above it.
    virtual void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                      float opacity) {}
};

// A layer of widgets; the one with the highest `order` lies on top. A scene's root needs none.
class Canvas : public Component {
public:
    bool visible = true;       // switched off it hides and ignores touches; hooks and tasks go on
    int order = 0;             // 0: that of the canvas above
    float scaleFactor = 0;     // pixels a unit; 0 takes it from the reference below
    float referenceHeight = 0; // units from bottom to top; 0: 1536
    float referenceWidth = 0;  // set instead: follows the width
    void ApplyScale();         // after each change of the three above
    float PixelsPerUnit() const;
    static Canvas* Above(const Object& object);
    Canvas* AsCanvas() final { return this; }

protected:
    void Wire(Wiring& w) override;
};

class Image : public Widget {
public:
    PicturePtr sprite;
    Color color;
    bool sliced = true; // where the picture has borders
    bool keepsAspect = false;
    Fill fillKind = Fill::NONE;
    float fill = 1;
    Tint look = Tint::PLAIN;

    void SetNativeSize();
    Vector2 NaturalSize() const override;
    Vector2 PreferredSize() const override;

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
    void DrawSprite(Painter& painter, const PicturePtr& shown, const Color& tint,
                    const Transform& toScreen, Rect area, float opacity) const;
};

class Text : public Widget {
public:
    std::string text;
    Color color;
    TextStyle style;
    std::optional<std::array<Color, 4>> corners; // lower left, upper left, upper right, lower right
    bool grouped = false;                        // shows 128450 as 128 450; `text` stays as it is
    bool capitals = false;                       // shows it in capitals; `text` stays as it is

    float Width() const; // of the text in one line
    Vector2 PreferredSize() const override;
    bool CatchesTouches() const override; // only what takes them: a caption never covers its button
    const TextLayout& Layout() const;     // as it is shown now

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    std::string Shown() const;
    mutable TextLayout layout;
};

// An image that takes taps. Its picture changes with its state, and its content moves down with the
// press. Place the content in the middle: the button lifts it to its raised face.
class Button : public Image, public TouchTarget {
public:
    bool interactable = true;
    Event<> clicked, pressedDown, released;
    Color normalTint, highlightedTint, pressedTint, disabledTint;
    PicturePtr pressedSprite, disabledSprite; // none: `sprite` in every state
    float lift = 8;                           // how far the face stands above the middle

    void Click(); // as if tapped, when interactable
    bool IsPressed() const { return pressed; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnDisable() override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;
    void OnTap(const Touch& touch) override;
    void OnPointerEnter(const Touch& touch) override;
    void OnPointerExit(const Touch& touch) override;

private:
    bool pressed = false, highlighted = false;
    float depth = 0; // of the press, 0 to 1
};

class Toggle : public Image, public TouchTarget {
public:
    bool on = false;
    bool interactable = true;
    Event<bool> changed;
    PicturePtr offSprite; // `sprite` shows it switched on

    void Set(bool on); // raises `changed` when it does change
    Vector2 NaturalSize() const override;

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
    void OnTap(const Touch& touch) override;
};

class Slider : public Widget, public TouchTarget {
public:
    float value = 0; // 0 to 1
    bool interactable = true;
    bool vertical = false;
    Ref<Image> handle, filled;
    Event<float> changed;
    Event<> selected, pointerDown, pointerEnter, pointerExit;

    void Set(float value);

protected:
    void Wire(Wiring& w) override;
    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override; // puts handle and fill where the value says
    bool TakesDrags(Vector2) const override { return interactable; }
    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnPointerEnter(const Touch& touch) override;
    void OnPointerExit(const Touch& touch) override;
};

class ScrollBar : public Slider {
public:
    float shown = 1; // the share of the content that is in view: the length of the handle

protected:
    void Wire(Wiring& w) override;
    void OnLayout() override;
};

// Shows a part of its content, which follows the finger, glides on and comes back from past its
// ends.
class ScrollView : public Widget, public TouchTarget {
public:
    Ref<Object> content;
    Ref<ScrollBar> horizontalBar, verticalBar;
    bool horizontal = false, vertical = true;
    Vector2 velocity;          // units a second, positive to the right and up
    float deceleration = 0.1f; // the share of its speed left after one second

    Vector2 NormalisedPosition() const; // 0 to 1 from the lower left end
    void SetNormalisedPosition(Vector2 position);

    bool TakesDrags(Vector2 way) const override; // along its axis
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;
    bool OnWheel(const Touch& touch, Vector2 notches) override;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDisable() override;

    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override; // keeps the content inside its bounds

    // For lists that make their rows while they scroll: the content goes on past its lower left or
    // its upper right end, so nothing stops there.
    bool moreAtLowerLeft = false, moreAtUpperRight = false;

private:
    Vector2 Outside() const; // how far the content has left its bounds
    void FollowFinger();
    bool IsTouched() const;
    Vector2 dragged; // since the last frame
    bool dragging = false, returning = false;
};

class InputField : public Image, public TouchTarget {
public:
    std::string text;
    std::string hint;
    int limit = 0; // in characters; 0: none
    bool interactable = true;
    bool secret = false; // shows dots
    PicturePtr focusSprite;
    Color textColor, hintColor, caretColor;
    TextStyle style;
    Event<std::string> changed, ended;

    void Focus();
    void Unfocus(); // raises `ended`
    bool HasFocus() const;
    static InputField* WithFocus(); // none when nobody types

protected:
    friend class Input; // which hands on what is typed
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnTap(const Touch& touch) override;
    void Type(std::string_view typed);
    void Press(int key);

private:
    std::string Shown() const;
    Rect TextBox(const Rect& area) const;
    void Change(std::string to, std::size_t newCaret);
    bool LayOut(const Rect& box);
    std::size_t caret = 0; // characters in front of it
    float blink = 0;
    float shift = 0; // how far a long text has moved to the left
    TextLayout layout;
};

// Places its children one after another, in the order of siblings; inactive ones take no room. A
// child gets the room that its LayoutSize wishes, else its own size (of a text only the height),
// else the size of what it shows.
class LayoutGroup : public Component {
public:
    float spacing = 0;
    Borders padding;
    Alignment alignment = Alignment::CENTER;
    VerticalAlignment vertical = VerticalAlignment::MIDDLE;
    bool setsWidth = false, setsHeight = false; // of the children: what is left over is shared out
    bool fitsContent = false;                   // takes the length of its content

    Vector2 ContentSize() const { return SizeOf(Shown()); } // with the padding

    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override;

protected:
    struct Item {
        Object* child;
        Vector2 wish;
    };
    using Items = std::vector<Item>;

    void Wire(Wiring& w) override;
    virtual Vector2 SizeOf(const Items& items) const = 0;
    virtual void Arrange(const Rect& inside, const Items& items) = 0;
    virtual bool GrowsAcross() const { return false; } // rather than upright
    virtual bool AsksForWishes() const { return true; }
    std::vector<float> Lengths(const Items& items, float room, bool across) const;
    void Put(Object& child, Rect cell) const; // from the lower left of this object

private:
    Items Shown() const; // the children that take room
    static Vector2 Wish(const Object& child);
};

// Texts in it give way when it is too narrow for all.
class Row : public LayoutGroup {
protected:
    bool GrowsAcross() const override { return true; }
    Vector2 SizeOf(const Items& items) const override;
    void Arrange(const Rect& inside, const Items& items) override;
};

class Column : public LayoutGroup {
protected:
    Vector2 SizeOf(const Items& items) const override;
    void Arrange(const Rect& inside, const Items& items) override;
};

// Fills rows of equal cells from the upper left.
class Grid : public LayoutGroup {
public:
    Vector2 cellSize{100, 100};
    Vector2 gaps;
    int columns = 0; // 0: as many as fit

protected:
    void Wire(Wiring& w) override;
    Vector2 SizeOf(const Items& items) const override;
    void Arrange(const Rect& inside, const Items& items) override;
    bool AsksForWishes() const override { return false; }

private:
    int Columns() const;
};

// On a child of a layout group: the room that it needs.
class LayoutSize : public Component {
public:
    Vector2 least, preferred;
    Vector2 share; // of what is left over
    bool ignored = false;

protected:
    void Wire(Wiring& w) override;
};

class AspectFit : public Component {
public:
    enum class Mode { HEIGHT_CONTROLS_WIDTH, WIDTH_CONTROLS_HEIGHT, FIT_IN_PARENT, COVER_PARENT };
    Mode mode = Mode::HEIGHT_CONTROLS_WIDTH;
    float ratio = 1; // width / height

    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override;

protected:
    void Wire(Wiring& w) override;
};

// Small pictures that fly out of the object.
class Particles : public Widget {
public:
    PicturePtr sprite;
    int most = 50;
    float rate = 10; // new ones a second
    int burst = 0;   // at once, with each Play
    float lifeFrom = 1, lifeTo = 1;
    float sizeFrom = 20, sizeTo = 20;
    float speedFrom = 100, speedTo = 100;
    float angle = 90, spread = 360;
    float gravity = 0;
    float turn = 0; // degrees a second
    float simulationSpeed = 1;
    bool loops = true;
    bool playsAtStart = true;
    std::vector<Color> colors;

    void Play();
    void Stop(); // no new ones; those in the air end their flight
    void Restart();
    bool IsIdle() const;
    bool CatchesTouches() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    struct Speck {
        Vector2 position, velocity;
        float size, angle, age, life;
        Color color;
    };
    std::vector<Speck> specks;
    float due = 0;
    bool playing = false;
};

class Line : public Widget {
public:
    std::vector<Vector2> points; // in the object's own space
    float width = 8;
    Color color;
    std::vector<Color> across; // instead of one colour: from one side to the other
    bool closed = false;
    bool CatchesTouches() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
};

} // namespace Kwy
