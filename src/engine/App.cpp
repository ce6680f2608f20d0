#include "engine/App.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Random.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/SceneFile.h"
#include "engine/Stage.h"

#include <algorithm>

namespace Kwy {

namespace {

// Longer frames count as this many seconds of game time: the game has stood still, and so have the
// riders.
constexpr double LONGEST_FRAME = 0.4;
// Components made by start hooks start in the same frame, unless so many make each other that it
// must be a mistake.
constexpr int MOST_START_ROUNDS = 100;

PerRun<App*> current;

class PersistentRunner : public Component {};

} // namespace

Scene::Scene(std::string name, App&)
    : name(name), root(new Object(std::move(name), nullptr, this)) {
    root->SetPivot({0, 0});
    root->SetSpace(Object::Space::PICTURE);
}

Scene::~Scene() = default;

App::App(Options options) : pictureSize(options.pictureSize) {
    const RunScope scope(run);
    *current = this;
    phone = options.phone ? std::move(options.phone) : std::make_shared<SilentPhone>();
    painter = std::move(options.painter);
    input = std::make_unique<Kwy::Input>();
    tweens = std::make_unique<Kwy::Tweens>();
    stage = std::make_unique<Stage>(*this);
    if (options.seed != 0)
        SeedRun(options.seed);
    scenes.push_back(std::make_unique<Scene>("Persistent", *this));
    runner = &scenes.front()->Root().AddChild("Runner").Add<PersistentRunner>();
}

App::~App() {
    const RunScope scope(run);
    for (std::size_t i = 0; i < components.size(); ++i)
        if (components[i]->created && !components[i]->object->destroyed)
            Guard("OnQuit", *components[i], [&] { components[i]->OnQuit(); });
    phone->saves->Finish();
    while (!scenes.empty()) {
        EndScene(*scenes.back());
        scenes.pop_back();
    }
    graveyard.clear();
}

App& App::Current() {
    ASSERT(*current, "there is no App in this run");
    return **current;
}

void App::LogCaught(const char* what, const Component* whose) {
    const std::string where = (whose ? whose->Describe() : "Without a component") + " - " + what;
    try {
        throw;
    } catch (const Error& error) {
        Log::Error(where + ": " + error.FullText());
    } catch (const std::exception& error) {
        Log::Error(where + ": " + error.what());
    } catch (...) {
        Log::Error(where + ": an exception without a text");
    }
}

void App::Frame(double realSeconds) {
    const RunScope scope(run);
    ++frameNumber;
    realFrameSeconds = float(realSeconds);
    frameSeconds = float(timeScale * std::min(realSeconds, LONGEST_FRAME));
    realTime += realSeconds;
    gameTime += timeScale * std::min(realSeconds, LONGEST_FRAME);

    phone->RunFrame();
    input->RunFrame();
    RunStarts();
    RunHooks<&Component::OnUpdate>("OnUpdate");
    tasks.RunFrame();
    tweens->RunFrame(frameSeconds, realFrameSeconds);
    UpdateNew();
    RunHooks<&Component::OnLateUpdate>("OnLateUpdate");
    if (painter)
        stage->Look().Draw(*painter);
    EndFrame();
}

void App::RunStarts() {
    for (int round = 0; !toStart.empty() && round < MOST_START_ROUNDS; ++round)
        for (const Ref<Component>& component : std::exchange(toStart, {}))
            if (component && component->running && !component->started) {
                component->started = true;
                Guard("OnStart", *component, [&component] { component->OnStart(); });
            }
}

// Hooks may make and destroy components. New ones are added at the end and are not called yet;
// destroyed ones stay in memory until the frame ends.
template <App::Hook HOOK>
bool App::RunHooks(const char* name, bool onlyNew) {
    bool hasRun = false;
    const std::size_t count = components.size();
    for (std::size_t i = 0; i < count; ++i)
        if (Component* component = components[i];
            component->running && component->started &&
            (std::exchange(component->awaitsUpdate, false) || !onlyNew)) {
            hasRun = true;
            Guard(name, *component, [component] { (component->*HOOK)(); });
        }
    return hasRun;
}

// Updates components that this frame's updates, tasks and tweens have switched on. They are in its
// picture already, and would otherwise show texts, colours and places that are not set yet. No time
// passes in this update and no key is pressed, since the key that has opened a popup could close it
// at once.
void App::UpdateNew() {
    const float scaled = std::exchange(frameSeconds, 0), real = std::exchange(realFrameSeconds, 0);
    const unsigned keys = std::exchange(input->keysDown, 0);
    bool isAnyNew = true;
    for (int round = 0; isAnyNew && round < MOST_START_ROUNDS; ++round) {
        RunStarts();
        isAnyNew = RunHooks<&Component::OnUpdate>("OnUpdate", true);
    }
    frameSeconds = scaled;
    realFrameSeconds = real;
    input->keysDown = keys;
}

void App::EndFrame() {
    endingFrame = true;
    tasks.RunEndOfFrame();
    endingFrame = false;
    for (const Ref<Object>& object : std::exchange(toDestroy, {}))
        if (object)
            object->DestroyNow();
    ChangeScenes();
    FreeDestroyed();
}

void App::FreeDestroyed() {
    if (graveyard.empty())
        return;
    // Destructors may destroy other objects, which go to the new, empty list.
    const auto freed = std::exchange(graveyard, {});
    for (const auto& object : freed)
        object->EndLives(); // also for what was added below it since
    std::erase_if(components, [](const Component* one) { return one->object->destroyed; });
}

bool App::IsBeingBuilt(const Object& object) const {
    for (const Object* at = &object; at && !building.empty(); at = at->parent)
        if (Contains(building, at))
            return true;
    return false;
}

void App::EndScene(Scene& scene) {
    const bool wasActive = scene.Root().IsActive();
    scene.Root().destroyed = true;
    if (wasActive)
        scene.Root().Deactivate();
    scene.Root().EndLives();
    graveyard.push_back(std::move(scene.root));
}

void App::LoadScene(std::string name) {
    nextScene = std::move(name);
}

void App::AddScene(std::string name) {
    toAdd.push_back(std::move(name));
}

void App::RemoveScene(std::string_view name) {
    // A scene that ends already may be removed once more, such as by a popup that was about to
    // close.
    const auto found = std::find_if(scenes.begin() + 1, scenes.end(), [name](const auto& scene) {
        return scene->name == name && !scene->root->destroyed;
    });
    if (found == scenes.end())
        return;
    // The name can be used again at once; the objects are destroyed when the frame ends.
    removed.push_back(std::move(*found));
    scenes.erase(found);
}

Object* App::ById(std::string_view id) const {
    Object* first = nullptr;
    const auto findShown = [&](const auto& self, Object& at) -> Object* {
        for (const auto& child : at.Children()) {
            if (child->id == id && child->IsActive())
                return child.get();
            if (child->id == id && !first)
                first = child.get();
            if (Object* found = self(self, *child))
                return found;
        }
        return nullptr;
    };
    for (const auto& scene : scenes)
        if (Object* found = findShown(findShown, scene->Root()))
            return found;
    return first;
}

Scene* App::FindScene(std::string_view name) const {
    for (const auto& scene : scenes)
        if (scene->name == name)
            return scene.get();
    return nullptr;
}

void App::ChangeScenes() {
    for (const auto& scene : std::exchange(removed, {}))
        EndScene(*scene);
    if (!nextScene.empty()) {
        const std::string name = std::exchange(nextScene, {});
        // The new file is read first: if there is none, the old scene stays.
        if (const auto file = FindSceneFile(name)) {
            while (scenes.size() > 1) {
                EndScene(*scenes.back());
                scenes.pop_back();
            }
            FreeDestroyed();
            activeScene = name;
            OpenScene(name, *file);
            if (painter)
                painter->BeginScene();
        }
    }
    for (const std::string& name : std::exchange(toAdd, {}))
        if (const auto file = FindSceneFile(name))
            OpenScene(name, *file);
}

void App::OpenScene(const std::string& name, const SceneElement& file) {
    scenes.push_back(std::make_unique<Scene>(name, *this));
    SceneBuilder(*this).BuildScene(file, *scenes.back());
}

void App::Pause(bool paused) {
    if (isPaused == paused)
        return;
    const RunScope scope(run);
    isPaused = paused;
    const std::size_t count = components.size();
    for (std::size_t i = 0; i < count; ++i)
        if (Component* component = components[i]; component->running)
            Guard("OnPause", *component, [component, paused] { component->OnPause(paused); });
    if (paused) { // the system may end a game in the background without notice
        phone->saves->Finish();
        phone->preferences->Save();
    }
}

} // namespace Kwy
