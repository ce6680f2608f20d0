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

// The game as a new player has it after the real start: on the hub, with all shipped content and a
// backend in this process.
//
//     StartedGame game;
//     game.Tap("careerButton");
//     game.KillAndStart(); // the same player, as after a crash
class StartedGame : public HeadlessGame {
public:
    struct Options : HeadlessGame::Options {
        std::shared_ptr<LocalBackend::Backend> backend; // to share it; none: a new one
        // The scene at which the start ends. "StartScene" is its beginning, with the question that
        // a new player is asked.
        std::string scene = "MainMenu";
        // Whether he begins with the lessons. Most tests skip them.
        bool hasLessons = false;
    };
    StartedGame() : StartedGame(Options{}) {}
    explicit StartedGame(Options options);
    virtual ~StartedGame() = default;

    // Kills the game, and starts it again on the same phone with the same backend.
    void KillAndStart();
    // Goes on as the player of another phone, which has the same backend.
    void TakeAccountOf(StartedGame& other);

    void PlayStartUntil(const std::function<bool()>& condition);
    void WaitForScene(const std::string& name);
    // Plays until the condition holds; the test fails after so many seconds of the game.
    void WaitUntil(const std::function<bool()>& condition, double seconds = 60);

    // Some packs hold coins by chance: from now on these hold none in this run of the game.
    static void DrawNoCoins();

    const std::shared_ptr<LocalBackend::Backend>& Backend() const { return backend; }
    int Payments() const { return payments; } // payments that his phone's store has charged

protected:
    // Override it to change what arrives at the backend and what comes back.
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
