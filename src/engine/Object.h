#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Scene;

// Where an object stands in its parent. The anchors are two points of the parent, in shares of its
// size; where they coincide `size` is the whole size, where they stand apart it is added to their
// distance. `position` is the way from the anchors (from the point between them that belongs to the
// pivot) to the pivot.
struct Place {
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};
    Vector2 pivot{0.5f, 0.5f};
    Vector2 position;
    Vector2 size;
    Vector2 scale{1, 1}; // negative mirrors
    float angle = 0;     // degrees, anticlockwise, read back as it was set
    float depth = 0;     // stored, never drawn
};

// A node of a scene. It owns its children and its components; all others hold a Ref. Objects below
// a <World> element live in world units, all others on a canvas.
class Object final : public Tracked {
public:
    ~Object();

    std::string name; // may change at any time
    std::string id;   // scene files and code find it by this; may be empty

    // The tree. The last child is drawn last, on top, and is hit first.
    Object* Parent() const { return parent; }
    const std::vector<std::unique_ptr<Object>>& Children() const { return children; }
    Object& AddChild(std::string name);
    enum class Keep { LOCAL_PLACE, PLACE_ON_SCREEN };
    void SetParent(Object& parent, Keep keep = Keep::LOCAL_PLACE);
    void SetIndex(int index); // among its siblings
    void MoveToFront() { SetIndex(1 << 30); }
    void MoveToBack() { SetIndex(0); }

    // Switching it on or off takes effect at once for everything below; setting the present state
    // again costs nothing.
    bool IsSwitchedOn() const { return switchedOn; }
    bool IsActive() const; // with all its parents
    void SetActive(bool active);

    // Destroy takes effect at the end of the frame. DestroyNow runs the hooks and makes all
    // references read none; the memory goes at the end of the frame, so a button may destroy the
    // popup that it sits on.
    void Destroy();
    void DestroyNow();
    // Moves to the scene that survives all scene changes.
    void MakePersistent();

    // Components. Find looks here, then below (depth first, file order); FindAbove here, then up.
    template <typename T>
    T& Add() {
        const Component::Hosting hosting(*this);
        return static_cast<T&>(Attach(std::make_unique<T>()));
    }
    Component& Add(std::string_view registeredName); // ArgumentError for an unknown name
    template <typename T>
    T* Get() const {
        for (const auto& component : components)
            if (T* found = dynamic_cast<T*>(component.get()))
                return found;
        return nullptr;
    }
    template <typename T>
    T* Find(bool alsoInactive = true) const;
    template <typename T>
    T* FindAbove() const {
        for (const Object* at = this; at; at = at->parent)
            if (T* found = at->Get<T>())
                return found;
        return nullptr;
    }
    template <typename T>
    std::vector<T*> FindAll(bool alsoInactive = true) const;
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }

    // A child by its path ("Container/Animation/Main"), or the nearest below by its id; none if
    // absent.
    Object* Child(std::string_view path) const;
    Object* ById(std::string_view id) const;

    // Place in the parent. Values that are no finite numbers are refused and logged.
    const Place& GetPlace() const { return place; }
    void SetPlace(const Place& place);
    Vector2 Position() const { return place.position; }
    void SetPosition(Vector2 position);
    Vector2 Size() const { return place.size; } // as set; see Area for what comes of it
    void SetSize(Vector2 size);
    Vector2 OwnSize() const { return ownSize; } // before a layout group stretched it
    void Stretch(Vector2 size);                 // as layout groups do
    Vector2 Scale() const { return place.scale; }
    void SetScale(Vector2 scale);
    void SetScale(float both) { SetScale(Vector2{both, both}); }
    float Angle() const { return place.angle; }
    float Angle360() const; // from 0 to below 360
    void SetAngle(float degrees);
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 pivot);
    void FillParent(); // stretched over it, no offsets, scale 1

    // Layout, computed when asked for, so it is right immediately after any change.
    Rect Area() const;             // in its own space, whose origin is the pivot
    Transform ToScreen() const;    // own space to pixels; world objects go through the camera
    Vector2 LocalPosition() const; // of the pivot, from the parent's pivot
    void SetLocalPosition(Vector2 position);
    Vector2 ScreenPosition() const; // of the pivot, in pixels
    void SetScreenPosition(Vector2 pixels);
    void Arrange() const; // runs the layout components of this object
    void Settle() const;  // the same from the top of the scene down to here; see SettledPlaces
    // On screen: lower left, upper left, upper right, lower right.
    std::array<Vector2, 4> Corners() const;
    std::optional<Vector2> FromScreen(Vector2 pixels) const; // none if its scale on screen is 0

    // The same, faster, for callers that know the area of the parent.
    Rect AreaIn(const Rect& above) const;
    Transform ToParentIn(const Rect& above) const;

    // Where an object and all below it are placed: in the parent, in the whole picture with so many
    // pixels to a unit, or in the world.
    enum class Space { PARENT, PICTURE, WORLD };
    void SetSpace(Space space, float pixelsPerUnit = 0); // 0: 1536 units from bottom to top
    Space OwnSpace() const { return space; }
    float PixelsPerUnit() const; // of the picture's space that this has or lies in

    // How it is drawn, with everything below it.
    float opacity = 1;
    bool ignoresOpacityAbove = false;
    bool fadesAsOne = false;  // costs a picture of its own while it is half transparent
    bool clips = false;       // nothing below is drawn or touched outside its area
    bool takesTouches = true; // off: touches go through it and everything below
    Vector2 contentShift;     // moves all children, as a pressed button does
    bool onGameTime = false;  // animators, presses and particles from here down follow game time

    Scene& InScene() const { return *scene; }

private:
    friend class App;
    friend class Scene;
    friend class SceneBuilder;
    friend class Component;
    friend class Stage;
    friend class SettledPlaces;

    Object(std::string name, Object* parent, Scene* scene);
    Component& Attach(std::unique_ptr<Component> component);
    void Activate(); // the hooks of everything that has become active from here down
    void Deactivate();
    void Collect(std::vector<Ref<Component>>& active);
    void EndLives();
    void ArrangeAll() const; // from here down
    Rect AreaNow() const;
    Vector2 AnchorPoint(const Rect& around) const;
    std::unique_ptr<Object> Release(); // from its parent

    Object* parent;
    Scene* scene;
    std::vector<std::unique_ptr<Object>> children;
    std::vector<std::unique_ptr<Component>> components;
    Place place;
    Vector2 ownSize = place.size;
    Space space = Space::PARENT;
    float ownPixelsPerUnit = 0;
    bool switchedOn = true, destroyed = false;
    const Canvas* canvas = nullptr; // the component, if this has one
    bool arranges = false;          // a component here takes part in layout
    mutable bool arranging = false; // right now
};

// For reading many places in one go: the layout runs once, and while this exists, nothing at or
// below the object may be changed.
class SettledPlaces {
public:
    explicit SettledPlaces(const Object& tree);
    ~SettledPlaces() { --held; }
    SettledPlaces(const SettledPlaces&) = delete;
    SettledPlaces& operator=(const SettledPlaces&) = delete;

private:
    friend class Object;
    SettledPlaces() { ++held; } // within a layout, which goes from the top down
    inline static int held = 0;
};

template <typename T>
T* Object::Find(bool alsoInactive) const {
    if (!alsoInactive && !switchedOn)
        return nullptr;
    if (T* found = Get<T>())
        return found;
    for (const auto& child : children)
        if (T* found = child->Find<T>(alsoInactive))
            return found;
    return nullptr;
}

template <typename T>
std::vector<T*> Object::FindAll(bool alsoInactive) const {
    std::vector<T*> found;
    const auto visit = [&](const auto& self, const Object& at) -> void {
        if (!alsoInactive && !at.switchedOn)
            return;
        for (const auto& component : at.components)
            if (T* match = dynamic_cast<T*>(component.get()))
                found.push_back(match);
        for (const auto& child : at.children)
            self(self, *child);
    };
    visit(visit, *this);
    return found;
}

} // namespace Kwy
