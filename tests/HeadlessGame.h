#pragma once

#include "base/Clock.h"
#include "base/Log.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Phone.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

constexpr double DAY = 86400; // seconds

// The real game without a window, played by a test: it taps, drags, types and waits. The test
// itself moves the clock. An error that the game logs fails the test unless it was expected.
class HeadlessGame {
public:
    struct Options {
        Vector2 picture{2048, 1536};
        std::string language = "English";
        int memoryMegabytes = 4096;
        std::uint64_t seed = 1;
        std::string date = "2026-06-15 12:00:00Z";
        std::shared_ptr<Painter> painter; // none: nothing is drawn
    };
    HeadlessGame() : HeadlessGame(Options{}) {}
    explicit HeadlessGame(Options options);
    explicit HeadlessGame(const std::string& scene, Options options);
    explicit HeadlessGame(const std::string& scene) : HeadlessGame(scene, Options{}) {}
    ~HeadlessGame();

    // Kills the game's process and starts another one on the same phone. What the old one still
    // writes while it is destroyed is lost.
    void KillAndLaunch();
    // Used from the next launch on.
    void LendPainter(std::shared_ptr<Painter> painter) { options.painter = std::move(painter); }

    // Builds a scene that is written in the test; returns its root.
    Object& Build(std::string_view xml);

    // Runs frames of 1/64 s. Binary numbers have that value exactly, so a timer of one second ends
    // after Step(1).
    void Step(double seconds);
    void Frame(double seconds = 1.0 / 64) {
        app->Frame(seconds);
        if (afterFrame)
            afterFrame();
    }
    std::function<void()> afterFrame; // lets a test look at each frame

    // The first element with this id in the loaded scenes, if possible a visible one. Without one
    // the test fails.
    Object& Find(std::string_view id);
    template <typename T>
    T& Find(std::string_view id) {
        T* found = Find(id).template Get<T>();
        if (!found)
            throw MissingKeyError(std::string(id) + " is of another kind");
        return *found;
    }

    // A finger. If something covers the element, that gets the touch instead, as on a phone.
    void Tap(std::string_view id) { TapAt(MiddleOf(id)); }
    void TapAt(Vector2 pixels);
    void Press(std::string_view id) { PressAt(MiddleOf(id)); }
    void PressAt(Vector2 pixels);
    void Move(Vector2 byPixels); // moves the pressed finger
    void Release();
    void Drag(std::string_view id, Vector2 byPixels, double seconds = 0.25);
    void Wheel(std::string_view id, Vector2 notches); // to the right and up
    void Type(std::string_view text);
    void Key(int key);
    void Back();
    Vector2 MiddleOf(std::string_view id);

    // Expects one logged line that contains this text; without it the test fails.
    void Expect(std::string text) { expected.push_back(std::move(text)); }
    const std::vector<std::string>& Warnings() const { return warnings; }

    std::vector<std::string>& PhoneCalls() { return *phone->record; }
    SilentPhone& Phone() { return *phone; }
    App& TheApp() { return *app; }
    void SetDate(std::string_view date);
    void SetDate(DateTime date);

private:
    void Launch();

    Options options;
    std::shared_ptr<SilentPhone> phone;
    std::unique_ptr<App> app;
    std::unique_ptr<RunScope> scope;
    Log::Place logBefore;
    std::vector<std::string> errors, warnings, expected;
    DateTime start;
    double startSeconds = 0;
    std::uint64_t launches = 0;
    Vector2 finger;
};

} // namespace Kwy
