#pragma once

#include "HeadlessGame.h"

#include <functional>
#include <memory>
#include <string>

namespace Kwy {

namespace LocalBackend {
class Backend;
struct Request;
struct Response;
} // namespace LocalBackend

// The game as a player has it: a new one has been through the real start, with a backend in this
// process and all that the game is shipped with, and stands in the hub.
//
//     StartedGame game;
//     game.Tap("careerButton");
//     game.KillAndStart(); // the same player, as after a crash
class StartedGame : public HeadlessGame {
public:
    struct Options : HeadlessGame::Options {
        std::shared_ptr<LocalBackend::Backend> backend; // one that others play on; none: a new one
        // Where the start ends. "StartScene" is its very beginning, which asks a new player first.
        std::string scene = "MainMenu";
        // A new player first learns to play. Most tests want one who can.
        bool hasLessons = false;
    };
    StartedGame() : StartedGame(Options{}) {}
    explicit StartedGame(Options options);
    virtual ~StartedGame() = default;

    // Dies without a word, and starts again on the same phone with the same backend.
    void KillAndStart();

    void PlayStartUntil(const std::function<bool()>& condition);
    void WaitForScene(const std::string& name);
    // Frames until the condition holds; the test fails after so many seconds of the game.
    void WaitUntil(const std::function<bool()>& condition, double seconds = 60);

    const std::shared_ptr<LocalBackend::Backend>& Backend() const { return backend; }
    int Payments() const { return payments; } // that his phone's store has charged

protected:
    // Whoever stands between phone and backend changes what arrives there and comes back.
    virtual LocalBackend::Response Answer(const LocalBackend::Request& request);

private:
    void Start();
    void SkipLessons() const;

    const std::string scene;
    const bool hasLessons;
    std::shared_ptr<LocalBackend::Backend> backend;
    int payments = 0;
};

} // namespace Kwy
