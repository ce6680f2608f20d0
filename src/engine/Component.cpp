#include "engine/Component.h"

#include "base/Log.h"
#include "base/TypeNames.h"
#include "engine/App.h"
#include "engine/Object.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace Kwy {

namespace {

Object* hosting = nullptr; // whose component is being made right now

std::map<std::string, ComponentMaker, std::less<>>& Makers() {
    static std::map<std::string, ComponentMaker, std::less<>> makers;
    return makers;
}

Task CallAfter(Wait wait, Callback<> action) {
    co_await wait;
    action();
}

Task CallEvery(double seconds, Callback<> action) {
    while (action) {
        co_await (seconds > 0 ? Seconds(seconds) : NextFrame());
        action();
    }
}

} // namespace

Component::Hosting::Hosting(Object& host) : before(std::exchange(hosting, &host)) {}
Component::Hosting::~Hosting() {
    hosting = before;
}

Component::Component() : object(hosting) {}
Component::~Component() = default;

void Component::Wire(Wiring&) {}

void Component::SetEnabled(bool on) {
    if (enabled == on)
        return;
    enabled = on;
    if (!created || !object->IsActive())
        return;
    if (on)
        Enter();
    else
        Leave();
}

void Component::Create() {
    if (created)
        return;
    created = true;
    App::Guard("OnCreate", *this, [this] { OnCreate(); });
}

void Component::Enter() {
    if (running || !enabled || !object->IsActive())
        return;
    running = awaitsUpdate = true;
    if (!started)
        App::Current().toStart.push_back(this);
    App::Guard("OnEnable", *this, [this] { OnEnable(); });
}

void Component::Leave() {
    if (!running)
        return;
    running = false;
    App::Guard("OnDisable", *this, [this] { OnDisable(); });
}

bool Component::IsActive() const {
    return enabled && object->IsActive();
}

TaskHandle Component::Start(Task task) {
    TaskHandle handle;
    Start(handle, std::move(task));
    return handle;
}

void Component::Start(TaskHandle& handle, Task task) {
    if (!object->IsActive()) {
        Log::Warning(Describe() + " - a task was started on an object that is switched off");
        return;
    }
    App::Current().Tasks().Start(handle, std::move(task), this);
}

void Component::StopTasks() {
    App::Current().Tasks().StopAllOf(*this);
}

TaskHandle Component::After(double seconds, Callback<> action) {
    return Start(CallAfter(Seconds(seconds), std::move(action)));
}

TaskHandle Component::AfterReal(double seconds, Callback<> action) {
    return Start(CallAfter(RealSeconds(seconds), std::move(action)));
}

TaskHandle Component::Every(double seconds, Callback<> action) {
    return Start(CallEvery(seconds, std::move(action)));
}

void LogCaughtIn(const std::type_info& function) {
    App::LogCaught(ReadableName(function).c_str(), nullptr);
}

std::string Component::Describe() const {
    const std::string type = ReadableName(typeid(*this));
    const std::size_t colon = type.rfind("::");
    return (colon == std::string::npos ? type : type.substr(colon + 2)) + " on " + object->name;
}

float FrameSeconds() {
    return App::Current().FrameSeconds();
}
float RealFrameSeconds() {
    return App::Current().RealFrameSeconds();
}
bool TimeIsUp(float& timer, float seconds) {
    timer -= RealFrameSeconds();
    if (timer > 0)
        return false;
    timer = std::max(0.0f, timer + seconds); // keeps the rhythm, without making up for missed ticks
    return true;
}
double SecondsSinceStart() {
    return App::Current().RealTime();
}
float TimeScale() {
    return App::Current().TimeScale();
}
void SetTimeScale(float scale) {
    App::Current().SetTimeScale(scale);
}

// If two classes had the same name, it would be chance which one a scene file gets.
void RegisterComponent(std::string_view name, ComponentMaker make) {
    if (!Makers().emplace(name, make).second) {
        std::fprintf(stderr, "kwy: two components are called %s\n", std::string(name).c_str());
        std::abort();
    }
}

ComponentMaker FindComponentMaker(std::string_view name) {
    const auto found = Makers().find(name);
    return found == Makers().end() ? nullptr : found->second;
}

} // namespace Kwy
