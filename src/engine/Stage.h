#pragma once

#include "engine/Geometry.h"

#include <vector>

namespace Kwy {

class App;
class Camera;
class Object;
class Painter;
class Widget;
class WorldWidget;

// Everything that can be seen, in the order in which it is drawn: first the world, then the
// canvases. Each Look walks through the scenes again and only reuses the memory.
class Stage {
public:
    explicit Stage(App& app) : app(app) {}
    Stage& Look(); // afresh

    void Draw(Painter& painter) const;
    // For a change of screens: the last frame stays until the next one has all its pictures, also
    // those of what is still to fade in, but for half a second at most.
    static void ShowNextWhole();
    // The topmost object at that place that takes touches, without those at or below `except`.
    Object* At(Vector2 pixels, const Object* except = nullptr) const;
    // The one that a tap there is meant for. Fingers are wider than some buttons and toggles, so
    // these also get taps right beside them that nothing else takes.
    Object* TappedAt(Vector2 pixels) const;

private:
    struct Shown {
        Widget* widget; // none where a group begins (with its opacity) or ends (with 0)
        int order;
        Transform toScreen;
        Rect area;
        float opacity;
        Rect clip; // in pixels
        bool clipped, takesTouches;
        bool isOff; // on a button that cannot be pressed now
    };
    struct InWorld {
        WorldWidget* widget;
        Transform toScreen;
        float opacity;
    };
    // What an object hands down to its children.
    struct Above {
        Transform toScreen;
        Rect area;
        float opacity = 1;
        int order = 0;
        Rect clip;
        bool clipped = false, takesTouches = true, isOff = false;
    };
    void Walk(const Object& object, const Above& above);
    void DrawWorld(Painter& painter, const Camera& camera) const;

    App& app;
    std::vector<Shown> shown;
    std::vector<InWorld> world;
};

} // namespace Kwy
