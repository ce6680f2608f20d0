#pragma once

#include "engine/Ref.h"
#include "engine/Task.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Kwy {

class Canvas;
class Object;
class Widget;
class Wiring;
class WorldWidget;

// A piece of behaviour on an object of a scene. The engine calls its hooks, mostly in the order
// below. An exception ends only the hook that threw it, and is logged with component and hook.
class Component : public Tracked {
public:
    Component();
    virtual ~Component();
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;

    Object* const object; // that it sits on

    // Components and objects can be switched off. Either stops the hooks of each frame, but only a
    // switched-off object ends the tasks, too.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enabled);
    bool IsActive() const; // enabled, on an object that is active with all its parents

    // Runs the task to its first wait. It ends with this component at the latest.
    TaskHandle Start(Task task);
    void Start(TaskHandle& handle, Task task); // the handle is set before the first step
    void StopTasks();

    // Calls later, or again and again, until the object is switched off or gone.
    TaskHandle After(double seconds, Callback<> action);
    TaskHandle AfterReal(double seconds, Callback<> action);
    TaskHandle Every(double seconds, Callback<> action);

    std::string Describe() const; // "MainHUD on TopBar", for logs

    // This component as a canvas or widget, if it is one.
    virtual Canvas* AsCanvas() { return nullptr; }
    virtual Widget* AsWidget() { return nullptr; }
    virtual WorldWidget* AsWorldWidget() { return nullptr; }

protected:
    virtual void Wire(Wiring& w);  // settings and references from the scene file, nothing else
    virtual void OnCreate() {}     // once, when the object first becomes active
    virtual void OnEnable() {}     // each time it becomes active, also through a parent
    virtual void OnStart() {}      // once, before its first frame, never inside the creating call
    virtual void OnUpdate() {}     // each frame
    virtual void OnLateUpdate() {} // after all updates, tasks and tweens
    // Puts the children of the object, or the object itself, in place before a position is read.
    // Only called if TakesPartInLayout says so.
    virtual bool TakesPartInLayout() const { return false; }
    virtual void OnLayout() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnPause(bool paused) {}
    virtual void OnQuit() {}
    // Whether it uses the hooks for frames, pauses and the end of the game. Thousands of sprites in
    // a race do not, and save that time.
    virtual bool HasHooks() const { return true; }

private:
    friend class Object;
    friend class App;
    friend class SceneBuilder;
    friend class Wiring;

    // Says which object the components made in this block sit on.
    class Hosting {
    public:
        explicit Hosting(Object& host);
        ~Hosting();

    private:
        Object* before;
    };

    std::vector<std::pair<std::string,
                          Callback<void(std::variant<std::monostate, bool, float, std::string>)>>>
        actions; // that scene files may name, see Wiring
    void Create();
    void Enter(); // becomes active
    void Leave();

    bool enabled = true;
    bool created = false, started = false, running = false; // OnEnable has come without OnDisable
    bool awaitsUpdate = false;                              // since it was switched on
};

// The frame's clocks. Scaled time = time scale x real time, of which one frame counts at most 0.4
// s; real time is never cut. Both may be 0 in the first update of a component that an update, a
// task or a tween has switched on in the same frame.
float FrameSeconds();
float RealFrameSeconds();
double SecondsSinceStart();
float TimeScale();
void SetTimeScale(float scale);
// For checks that need not run in each frame. Called in each frame, it returns true once in so many
// seconds, first at the next call if the timer is 0.
bool TimeIsUp(float& timer, float seconds);

// Gives scene files the name of a class: `REGISTER_COMPONENT(StartSceneLoader);` in its source.
using ComponentMaker = std::unique_ptr<Component> (*)();
void RegisterComponent(std::string_view name, ComponentMaker make);
ComponentMaker FindComponentMaker(std::string_view name); // none when unknown

#define REGISTER_COMPONENT(Class)                                                                  \
    static const bool registered##Class =                                                          \
        (::Kwy::RegisterComponent(                                                                 \
             #Class,                                                                               \
             []() -> std::unique_ptr<::Kwy::Component> { return std::make_unique<Class>(); }),     \
         true)

} // namespace Kwy
