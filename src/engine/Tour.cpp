#include "engine/Tour.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Find.h"
#include "engine/App.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/Phone.h"
#include "engine/Stage.h"
#include "engine/Taps.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <vector>

namespace Kwy {

namespace {

constexpr double FRAME = 1.0 / 60;
constexpr double LONGEST_WAIT = 10; // seconds
constexpr int FIRST_PLACE_OF_PARTS = 200, MOST_FRAMES_COVERED = 40;

struct RegisteredStep {
    std::string name;
    int place;
    Tour::Step step;
    std::string file;
    std::string part; // its file; empty for the long walk

    bool IsCalled(const std::string& word) const { return name.find(word) != std::string::npos; }
    std::string Topic() const { return name.substr(0, name.find('-')); }
};

std::vector<RegisteredStep>& Steps() {
    static std::vector<RegisteredStep> steps;
    return steps;
}

// Whether a wanted step needs this one: the steps of a file, or of one topic, build on each other.
bool LeadsTo(const RegisteredStep& step, const std::string& word) {
    const RegisteredStep* end = Steps().data() + Steps().size();
    return std::any_of(&step, end, [&](const RegisteredStep& later) {
        return later.IsCalled(word) && later.part == step.part &&
               (later.file == step.file || later.Topic() == step.Topic());
    });
}

Object* FindShown(App& app, const std::string& id) {
    Object* found = app.ById(id);
    return found && found->IsActive() ? found : nullptr;
}

Vector2 MiddleOf(const Object& object) {
    const auto corners = object.Corners();
    return (corners[0] + corners[2]) / 2;
}

} // namespace

bool Tour::Add(std::string_view name, int place, Step step, std::string_view file) {
    Steps().push_back({std::string(name), place, step, std::string(file),
                       std::string(place < FIRST_PLACE_OF_PARTS ? "" : file)});
    return true;
}

std::vector<std::string> Tour::Parts(const std::string& word) {
    std::ranges::stable_sort(Steps(), [](const RegisteredStep& a, const RegisteredStep& b) {
        return a.place < b.place;
    });
    std::vector<std::string> parts;
    for (const RegisteredStep& step : Steps())
        if (step.IsCalled(word) && !Contains(parts, step.part))
            parts.push_back(step.part);
    return parts;
}

// The game's clock runs faster than the real one here, but the backend needs real time. So a wait
// gives up only when the time is over on both clocks.
Task Tour::Wait(std::function<bool()> until) {
    const double begin = app.RealTime(), measuredBegin = MeasuredSeconds();
    while (!until()) {
        if (app.RealTime() - begin > LONGEST_WAIT &&
            MeasuredSeconds() - measuredBegin > LONGEST_WAIT)
            throw Error("what it waits for did not come within 10 seconds");
        co_await NextFrame();
    }
}

Task Tour::Frames(int count) {
    for (int i = 0; i < count; ++i)
        co_await NextFrame();
}

Task Tour::Scene(std::string name) {
    app.LoadScene(name);
    co_await Wait([this] { return !app.IsChangingScene(); });
    if (app.ActiveScene() != name)
        throw Error("the scene " + name + " cannot be loaded");
    co_await Frames(2);
}

Task Tour::Tap(std::string id) {
    co_await Wait([this, id] { return FindShown(app, id) != nullptr; });
    const auto isInReach = [this, id] {
        const Object* object = FindShown(app, id);
        const Object* hit = object ? Stage(app).Look().At(MiddleOf(*object)) : nullptr;
        while (hit && hit != object)
            hit = hit->Parent();
        return hit && !IsEchoOfTap(MiddleOf(*object));
    };
    for (int frames = 0; !isInReach(); ++frames) { // what has just appeared takes no taps yet
        if (frames == MOST_FRAMES_COVERED)
            throw Error(id + " is covered or lies outside the picture");
        co_await NextFrame();
    }
    const Object& object = Need(FindShown(app, id));
    const Vector2 at = MiddleOf(object);
    const Ref<Button> button = object.Get<Button>();
    app.Input().PointerPressed(at);
    co_await Frames(4);
    const bool wasTaken = button && !button->IsPressed(); // by something that appeared right then
    app.Input().PointerReleased(at);
    co_await Frames(2);
    if (wasTaken)
        co_await Tap(id);
}

Task Tour::Drag(std::string id, float x, float y) {
    co_await Wait([this, id] { return FindShown(app, id) != nullptr; });
    Vector2 at = MiddleOf(*FindShown(app, id));
    app.Input().PointerPressed(at);
    constexpr int STEPS = 20;
    for (int i = 0; i < STEPS; ++i) {
        at += Vector2{x, y} / STEPS;
        app.Input().PointerMoved(at);
        co_await NextFrame();
    }
    app.Input().PointerReleased(at);
    co_await NextFrame();
}

std::vector<std::string> Tour::Play(App& app, const std::string& part, const std::string& word,
                                    const std::function<void(const std::string&)>& save) {
    Tour tour(app);
    std::vector<std::string> failed;
    for (const RegisteredStep& step : Steps()) {
        if (step.part != part || !LeadsTo(step, word))
            continue;
        // An error, such as a wait that gives up, ends only this step.
        std::string trouble;
        const auto run = [](Tour& t, Step play, std::string& failure) -> Task {
            try {
                co_await play(t);
            } catch (const Error& error) {
                failure = error.FullText();
            } catch (...) { // such as a request that failed
                App::LogCaught("tour", nullptr);
                failure = "an exception ended it";
            }
        };
        TaskHandle handle;
        app.Tasks().Start(handle, run(tour, step.step, trouble), nullptr);
        while (handle.IsRunning() && !app.IsQuitting()) {
            app.Frame(FRAME);
            // The game's clock runs as fast as it can, but gives the backend time to answer.
            Phone::Current().http->AwaitAnswer(FRAME);
        }
        app.Frame(FRAME);
        save(step.name);
        if (!trouble.empty())
            failed.push_back(step.name + ": " + trouble);
    }
    return failed;
}

} // namespace Kwy
