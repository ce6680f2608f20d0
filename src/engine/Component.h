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

// A piece of behaviour on an object of a scene. The engine calls these hooks in the order of a
// life; an exception that leaves one ends just that hook and is logged with component and hook.
class Component : public Tracked {
public:
    Component();
    virtual ~Component();
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;

    Object* const object; // that it sits on

    // Its own switch; the object has another one. Switching either off stops the frame's hooks, but
    // only a switched-off object ends the tasks.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enabled);
    bool IsActive() const; // enabled, on an object that is active with all its parents

    // Runs the task to its first wait and hosts it here: it ends with this component.
    TaskHandle Start(Task task);
    void Start(TaskHandle& handle, Task task); // the handle is set before the first step
    void StopTasks();

    // Calls later, or again and again, while this component is there.
    TaskHandle After(double seconds, Callback<> action);
    TaskHandle AfterReal(double seconds, Callback<> action);
    TaskHandle Every(double seconds, Callback<> action);

    std::string Describe() const; // "MainHUD on TopBar", for logs

    // What it draws, if it draws.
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
    // Puts the children of its object, or the object itself, in place before anybody looks at where
    // they are. Only asked of components that say so.
    virtual bool TakesPartInLayout() const { return false; }
    virtual void OnLayout() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnPause(bool paused) {}
    virtual void OnQuit() {}
    // Whether it wants frames, pauses and the end of the game at all. A race has thousands of
    // sprites that do not.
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
};

// The frame's clocks. Scaled time = time scale x real time, of which one frame counts at most 0.4
// s; real time is never cut.
float FrameSeconds();
float RealFrameSeconds();
double SecondsSinceStart();
float TimeScale();
void SetTimeScale(float scale);
// For what is looked at now and then. Asked in each frame, it is true once in so many seconds; a
// timer of 0 is up in the next frame.
bool TimeIsUp(float& timer, float seconds);

// How scene files know a class: `REGISTER_COMPONENT(StartSceneLoader);` in its source.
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
