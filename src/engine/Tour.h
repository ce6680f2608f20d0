#pragma once

#include "base/Errors.h"
#include "base/TypeNames.h"
#include "engine/Ref.h"
#include "engine/Task.h"

#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Kwy {

class App;

// The scripted walk through the game. Each feature registers its steps beside itself; a step waits
// for what it needs, plays as a person would, and leaves one picture:
//
//     TOUR_STEP("Peloton in the rain", 30) {
//         co_await tour.Scene("Peloton");
//         co_await tour.Tap("weather");
//     }
class Tour {
public:
    // For steps. A wait that lasts more than 10 seconds fails the step.
    Task Scene(std::string name);                // loads it and waits until it is there
    Task Tap(std::string id);                    // waits until it is there and can be touched
    Task Drag(std::string id, float x, float y); // in pixels
    Task Wait(std::function<bool()> until);
    Task Frames(int count);

    // Registers a step; smaller places come first. The steps below 200 are one long walk. From 200
    // on, the steps of each file are a part of their own. It begins with a new player, since what
    // the other parts have won would get in the way.
    using Step = Task (*)(Tour& tour);
    static bool Add(std::string_view name, int place, Step step, std::string_view file);

    // The parts that have steps with the word in their name, all for an empty one.
    static std::vector<std::string> Parts(const std::string& word);

    // Plays such steps of a part, and those that lead there, with frames of 1/60 s, and calls
    // `save` with the name of each picture after it has been drawn. Returns what failed; its
    // picture is there all the same.
    static std::vector<std::string> Play(App& app, const std::string& part, const std::string& word,
                                         const std::function<void(const std::string& name)>& save);

private:
    explicit Tour(App& app) : app(app) {}
    App& app;
};

// What a step relies on. If it is missing the step fails, and the tour goes on.
template <typename T>
T& Need(T* found) {
    if (!found)
        throw Error("no " + ReadableName(typeid(T)) + " is there");
    return *found;
}
template <typename T>
T& Need(const Ref<T>& found) {
    return Need(found.Get());
}

#define TOUR_STEP(name, place) TOUR_STEP_AT(name, place, __COUNTER__)
#define TOUR_STEP_AT(name, place, number) TOUR_STEP_IN(name, place, number)
#define TOUR_STEP_IN(name, place, number)                                                          \
    static ::Kwy::Task TourStep##number(::Kwy::Tour& tour);                                        \
    static const bool tourStep##number =                                                           \
        ::Kwy::Tour::Add(name, place, TourStep##number, __FILE__);                                 \
    static ::Kwy::Task TourStep##number([[maybe_unused]] ::Kwy::Tour& tour)

} // namespace Kwy
