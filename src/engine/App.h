#pragma once

#include "base/PerRun.h"
#include "engine/Geometry.h"
#include "engine/Object.h"
#include "engine/Task.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Input;
class Painter;
class Stage;
class Tweens;
struct Phone;
struct SceneElement;

// What a scene file becomes while it is loaded.
class Scene {
public:
    Scene(std::string name, class App& app);
    ~Scene();

    const std::string name;
    Object& Root() { return *root; }

private:
    friend class App;
    friend class Object;
    std::unique_ptr<Object> root;
};

// One run of the game: its scenes, clocks, tasks and phone. The window runs one; tests and
// simulations run several side by side, each in a Run of its own.
class App {
public:
    struct Options {
        Vector2 pictureSize{2048, 1536};
        std::shared_ptr<Painter> painter; // none: nothing is drawn
        std::shared_ptr<Phone> phone;     // none: a silent one, which records its calls
        std::uint64_t seed = 0;           // 0: from the system
    };
    explicit App(Options options);
    App() : App(Options{}) {}
    ~App(); // OnQuit and OnDestroy of everything that is left

    static App& Current();
    Run& OwnRun() { return run; }

    // One frame: input, start hooks, updates, tasks, tweens, first updates of what these have
    // switched on, late updates, layout, drawing, end-of-frame tasks, destruction, scene change.
    void Frame(double realSeconds);

    // Scenes, by the name of their file. All three take effect when the frame ends; of two loads
    // the later one wins. A scene added twice is there twice; removing takes the name out at once.
    void LoadScene(std::string name); // instead of all but the persistent one
    void AddScene(std::string name);
    void RemoveScene(std::string_view name);
    Scene* FindScene(std::string_view name) const;
    bool IsChangingScene() const { return !nextScene.empty(); }
    const std::string& ActiveScene() const { return activeScene; }

    // The first component of a type in the loaded scenes, or all, in the order of Object::Find.
    template <typename T>
    T* Find(bool alsoInactive = false) const {
        for (const auto& scene : scenes)
            if (T* found = scene->root->Find<T>(alsoInactive))
                return found;
        return nullptr;
    }
    template <typename T>
    std::vector<T*> FindAll(bool alsoInactive = false) const {
        std::vector<T*> all;
        for (const auto& scene : scenes)
            for (T* found : scene->root->FindAll<T>(alsoInactive))
                all.push_back(found);
        return all;
    }
    // The first object with this id in the loaded scenes. One that is shown comes before hidden
    // ones, since several screens may have an id such as "title".
    Object* ById(std::string_view id) const;
    const std::vector<std::unique_ptr<Scene>>& Scenes() const { return scenes; }

    // A component that outlives all scenes: it hosts tasks and owns callbacks that must survive a
    // change of scenes.
    Component& Runner() { return *runner; }

    // Clocks. See also FrameSeconds() and its kin in Component.h.
    double GameTime() const { return gameTime; } // scaled seconds since start
    double RealTime() const { return realTime; } // real seconds since start
    float FrameSeconds() const { return frameSeconds; }
    float RealFrameSeconds() const { return realFrameSeconds; }
    std::int64_t FrameNumber() const { return frameNumber; }
    bool IsEndingFrame() const { return endingFrame; } // its picture has been drawn
    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale) { timeScale = scale; }

    // The picture in pixels; 1536 units of a canvas are as high as it.
    Vector2 PictureSize() const { return pictureSize; }
    void SetPictureSize(Vector2 size) { pictureSize = size; }
    float PixelsPerUnit() const { return pictureSize.y / 1536; }

    void Pause(bool paused); // minimised, hidden or out of focus, and back
    void Quit() { quitting = true; }
    bool IsQuitting() const { return quitting; }

    Kwy::Input& Input() { return *input; }
    Kwy::Painter& Painter() { return *painter; }
    Kwy::Phone& Phone() { return *phone; }
    Kwy::Tweens& Tweens() { return *tweens; }
    TaskRunner& Tasks() { return tasks; }

    // Gives the text for an id. Until it is set, ids are shown themselves.
    std::function<std::string(const std::string& id)> lookUpText;
    std::string TextOf(const std::string& id) const { return lookUpText ? lookUpText(id) : id; }

    // Runs a piece of game code: an exception is logged with the component that threw it, and the
    // game goes on. Gives whether it ran to its end.
    template <typename Code>
    static bool Guard(const char* what, const Component& whose, Code&& code) {
        try {
            code();
            return true;
        } catch (...) {
            LogCaught(what, &whose);
            return false;
        }
    }
    static void LogCaught(const char* what, const Component* whose); // inside a catch block

private:
    friend class Object;
    friend class Scene;
    friend class Component;
    friend class SceneBuilder;

    using Hook = void (Component::*)();
    void RunStarts();
    template <Hook HOOK>
    bool RunHooks(const char* name, bool onlyNew = false); // gives whether there were any
    void UpdateNew();
    void EndFrame();
    void ChangeScenes();
    void OpenScene(const std::string& name, const SceneElement& file);
    void EndScene(Scene& scene);
    void FreeDestroyed();

    Run run;
    TaskRunner tasks;
    std::shared_ptr<Kwy::Phone> phone;
    std::shared_ptr<Kwy::Painter> painter;
    std::unique_ptr<Kwy::Input> input;
    std::unique_ptr<Kwy::Tweens> tweens;
    std::unique_ptr<Stage> stage;
    std::vector<std::unique_ptr<Scene>> scenes; // the first one is the persistent scene
    std::vector<std::unique_ptr<Scene>> removed;
    std::vector<Component*> components; // those with hooks, in the order of their making
    std::vector<Ref<Component>> toStart;
    std::vector<std::unique_ptr<Object>> graveyard; // freed when the frame ends
    std::vector<Ref<Object>> toDestroy;
    std::vector<std::string> toAdd;
    std::string nextScene, activeScene;
    Component* runner = nullptr;
    Vector2 pictureSize;
    double gameTime = 0, realTime = 0;
    std::int64_t frameNumber = 0;
    bool endingFrame = false;
    float frameSeconds = 0, realFrameSeconds = 0, timeScale = 1;
    bool quitting = false, isPaused = false;
    std::vector<const Object*> building; // roots of trees that are being built; their hooks wait
    bool IsBeingBuilt(const Object& object) const;
};

} // namespace Kwy
