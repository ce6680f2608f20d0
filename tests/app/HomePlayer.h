#pragma once

#include "app/startup/HomeGame.h"

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace Kwy {

// Plays the real game without a window: files, network and clocks are those of this machine.
class HomePlayer {
public:
    // Starts the game up to the hub, where hardly anything opens by itself, on a clock that may be
    // days ahead.
    explicit HomePlayer(int daysAhead);

    void WaitUntil(const std::function<bool()>& condition, const char* what);
    void Play(double seconds);
    void Tap(std::string_view id); // as soon as a tap would hit it
    // Waits until all that he is owed has come, and the backend knows what the game knows.
    void Settle();

    // The tap that pays or takes something. The process is killed `secondsToLive` after it.
    void TapForGood(std::string_view id);
    void BeginToDie();
    double secondsToLive = -1; // below 0: it is never killed

private:
    Vector2 Press(std::string_view id);
    void Release(Vector2 finger);
    bool TakeFromPopup(); // taps through that of a pack or a new level; false if none is open

    HomeGame game;
    double last;
};

// A player's folders. The game runs on them in processes of its own, which can be killed at any
// moment; between two runs the files can be damaged.
class PlayersMachine {
public:
    PlayersMachine();
    PlayersMachine(const PlayersMachine& other); // a copy of its files
    ~PlayersMachine();
    PlayersMachine& operator=(const PlayersMachine&) = delete;

    // Starts the game, plays, and returns what `play` does; empty if the process was killed before.
    // An exception inside is a std::runtime_error here.
    using Visit = std::function<std::string(HomePlayer&)>;
    std::string Run(const Visit& play) const;

    std::filesystem::path Data() const { return folder / "kwy"; }
    int daysAhead = 0; // of its clock

private:
    const std::filesystem::path folder;
};

} // namespace Kwy
