#pragma once

#include "engine/Geometry.h"
#include "engine/Ref.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Component;
class Object;

// One finger, or the mouse. Positions in pixels of the picture, from its lower left.
struct Touch {
    Vector2 position;
    Vector2 movement;  // since the last frame
    Vector2 pressed;   // where the press began
    Ref<Object> under; // the topmost object that takes touches, without what is being dragged
};

// A component that also derives from this gets the touches of its object. The pressed object also
// gets the release, wherever the finger is then. A press becomes a drag after 20 units, and then no
// tap follows; the drag goes to the nearest component at or above the pressed one that takes drags
// of its direction, or of any when there is none.
class TouchTarget {
public:
    virtual ~TouchTarget() = default;
    // `way` is how far the finger has moved since the press; zero asks for any direction.
    virtual bool TakesDrags(Vector2 way) const { return false; }
    virtual void OnPointerDown(const Touch& touch) {}
    virtual void OnPointerUp(const Touch& touch) {}
    virtual void OnTap(const Touch& touch) {} // released over the pressed object, without a drag
    virtual void OnBeginDrag(const Touch& touch) {}
    virtual void OnDrag(const Touch& touch) {}
    virtual void OnEndDrag(const Touch& touch) {} // with the last movement, if it is fresh
    virtual void OnPointerEnter(const Touch& touch) {}
    virtual void OnPointerExit(const Touch& touch) {}
    // To the right and up. Gives whether it was used; if not, the element around it gets it.
    virtual bool OnWheel(const Touch& touch, Vector2 notches) { return false; }
};

// Touches and keys, as the window reports them and tests play them. They are handled at the start
// of a frame.
class Input {
public:
    // From the platform: the next frame sees them in this order.
    void PointerMoved(Vector2 position);
    void PointerPressed(Vector2 position);
    void PointerReleased(Vector2 position);
    void PointerLost(); // a press ends without a release, and so without a tap
    void WheelTurned(Vector2 position, Vector2 notches); // to the right and up
    void KeyPressed(int key);                            // see Key
    void TextTyped(std::string_view text);               // into the input field that has the focus
    enum Key { BACK, ENTER, ERASE, REMOVE, LEFT, RIGHT, HOME, END };

    Vector2 Position() const { return touch.position; }
    bool IsPressed() const { return isPressed; }
    // Whether the back key was pressed since the last frame.
    bool BackPressed() const { return WentDown(BACK); }
    bool WentDown(Key key) const { return keysDown & 1u << key; } // unless the player was typing
    // Turns the current press into a drag of this object, though the finger has not moved 20 units:
    // after a long press.
    void BeginDrag(Object& target);
    // The object that the finger drags. Touch::under is what lies below that.
    void SetCarried(Ref<Object> object) { carried = std::move(object); }

    void RunFrame(); // the engine's

private:
    friend class App;
    struct Happening {
        enum Kind { MOVE, PRESS, RELEASE, LOSS, WHEEL, KEY, TEXT } kind;
        Vector2 position = {};
        Vector2 notches = {};
        int key = 0;
        std::string text = {};
    };
    using Targets = std::vector<Ref<Component>>;
    void ForgetHidden();
    void Move(Vector2 position);
    void Press(Vector2 position);
    void Release(Vector2 position);
    void LetGo();
    void TurnWheel(Vector2 notches);
    void StartDrag(const Object* from, Vector2 way);

    std::vector<Happening> happenings;
    Touch touch;
    Vector2 lastMovement;
    double movedAt = 0; // real time
    bool isPressed = false, dragging = false;
    unsigned keysDown = 0; // in this frame, a bit for each
    Ref<Object> pressedObject, carried;
    Targets pressedTargets, dragTargets, over;
};

// Whether the back key was pressed since the last frame.
bool BackPressed();

} // namespace Kwy
