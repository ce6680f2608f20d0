#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Input.h"
#include "engine/Painter.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// What can be seen on a canvas. Widgets hold plain public fields that are read anew each frame;
// place, opacity and clipping belong to their object.
class Widget : public Component {
public:
    bool visible = true;
    // The size that it would like to have, for layout groups; 0 where it does not care.
    virtual Vector2 PreferredSize() const { return {}; }
    // The size that it takes where its scene gives none, such as that of a picture.
    virtual Vector2 NaturalSize() const { return {}; }
    // Whether it covers what lies below it when somebody taps.
    virtual bool CatchesTouches() const { return true; }
    Widget* AsWidget() final { return this; }

protected:
    friend class Stage;
    // `color` carries the opacity of everything above.
    virtual void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                      float opacity) {}
};

// A surface of its own, drawn in the order of `order`. A scene's root is one already.
class Canvas : public Component {
public:
    bool visible = true;       // switched off it hides and ignores touches; hooks and tasks go on
    int order = 0;             // 0: that of the canvas above
    float scaleFactor = 0;     // pixels a unit; 0 takes it from the reference below
    float referenceHeight = 0; // units from bottom to top; 0: 1536
    float referenceWidth = 0;  // set instead: follows the width
    void ApplyScale();         // now, not at the next frame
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
};

class Text : public Widget {
public:
    std::string text;
    Color color;
    TextStyle style;
    std::optional<std::array<Color, 4>> corners; // lower left, upper left, upper right, lower right
    bool grouped = false;                        // shows 128450 as 128 450; `text` stays as it is

    float Width() const; // of the text in one line
    Vector2 PreferredSize() const override;
    const TextLayout& Layout() const; // as it is shown now

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;

private:
    mutable TextLayout layout;
};

// Takes taps. Its picture changes with its state, and its content moves down with the press.
class Button : public Widget, public TouchTarget {
public:
    bool interactable = true;
    Event<> clicked;
    Color normalTint, highlightedTint, pressedTint, disabledTint;
    PicturePtr normalSprite, pressedSprite, disabledSprite;
    float pressDepth = 8; // how far the content goes down

    void Click(); // as if tapped, when interactable
    bool IsPressed() const { return pressed; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;
    void OnTap(const Touch& touch) override;
    void OnPointerEnter(const Touch& touch) override;
    void OnPointerExit(const Touch& touch) override;

private:
    bool pressed = false, highlighted = false;
    float moved = 0; // how far the content is down now
};

class Toggle : public Widget, public TouchTarget {
public:
    bool on = false;
    bool interactable = true;
    Event<bool> changed;
    PicturePtr onSprite, offSprite;

    void Set(bool on); // raises `changed` when it does change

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
    void OnLateUpdate() override; // puts handle and fill where the value says
    bool TakesDrags() const override { return interactable; }
    void OnPointerDown(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnPointerEnter(const Touch& touch) override;
    void OnPointerExit(const Touch& touch) override;
};

class ScrollBar : public Slider {
public:
    float shown = 1; // the share of the content that is in view: the length of the handle

protected:
    void Wire(Wiring& w) override;
    void OnLateUpdate() override;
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

    bool TakesDrags() const override { return IsEnabled(); }
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;
    bool OnWheel(const Touch& touch, float notches) override;

protected:
    void Wire(Wiring& w) override;
    void OnLateUpdate() override;

private:
    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override; // keeps the content inside its bounds
    bool dragging = false;
};

class InputField : public Widget, public TouchTarget {
public:
    std::string text;
    std::string hint;
    int limit = 0; // in characters; 0: none
    bool interactable = true;
    bool secret = false; // shows dots
    PicturePtr sprite, focusSprite;
    Color textColor, hintColor;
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
    void OnDisable() override;
    void OnTap(const Touch& touch) override;
    void Type(std::string_view typed);
    void Press(int key);

private:
    std::size_t caret = 0;
    TextLayout layout;
};

// Place their children one after another, in the order of siblings; inactive ones take no room.
class LayoutGroup : public Component {
public:
    float spacing = 0;
    Borders padding;
    Alignment alignment = Alignment::LEFT;
    VerticalAlignment vertical = VerticalAlignment::TOP;
    bool setsWidth = false,
         setsHeight = false;  // of children, from their wishes or to fill the group
    bool fitsContent = false; // takes the size of its content along its direction

    virtual void Arrange() = 0;
    virtual Vector2 ContentSize() const = 0;

protected:
    void Wire(Wiring& w) override;
};

class Row : public LayoutGroup {
public:
    void Arrange() override;
    Vector2 ContentSize() const override;
};

class Column : public LayoutGroup {
public:
    void Arrange() override;
    Vector2 ContentSize() const override;
};

class Grid : public LayoutGroup {
public:
    Vector2 cellSize{100, 100};
    Vector2 gaps;
    int columns = 0; // 0: as many as fit

    void Arrange() override;
    Vector2 ContentSize() const override;

protected:
    void Wire(Wiring& w) override;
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

    void Apply();

protected:
    void Wire(Wiring& w) override;
};

// Small pictures that fly out of the object, on a canvas or in the world.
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
    void Pause();
    void Stop(); // no new ones; those in the air end their flight
    void Restart();
    bool IsIdle() const;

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
    bool playing = false, paused = false;
};

class Line : public Widget {
public:
    std::vector<Vector2> points; // in the object's own space
    float width = 8;
    Color color;
    std::vector<Color> across; // instead of one colour: from one side to the other
    bool closed = false;

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, const Rect& area,
              float opacity) override;
};

} // namespace Kwy
