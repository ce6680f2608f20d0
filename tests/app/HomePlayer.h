#pragma once

#include "app/startup/HomeGame.h"

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace Kwy {

// Somebody who plays the real game, only without a window: files, network and clocks are those of
// this machine.
class HomePlayer {
public:
    // Up to the hub, where nothing opens by itself. The machine's clock may go wrong.
    explicit HomePlayer(int daysAhead);

    void WaitUntil(const std::function<bool()>& condition, const char* what);
    void Play(double seconds);
    void Tap(std::string_view id); // as soon as a finger hits it
    // Until all that he was promised has come, and the backend knows what the game knows.
    void Settle();

    // The deed that counts begins. Whoever was told to die is killed so much later.
    void TapForGood(std::string_view id);
    void BeginToDie();
    double secondsToLive = -1; // below 0: for ever

private:
    Vector2 Press(std::string_view id);
    void Release(Vector2 finger);
    bool TakeFromPopup(); // of a pack or a new level; false when none is open

    HomeGame game;
    double last;
};

// The folders of a player, on which the game runs in processes of its own: they can be killed at
// any moment, and their files damaged meanwhile.
class PlayersMachine {
public:
    PlayersMachine();
    PlayersMachine(const PlayersMachine& other); // with the same files
    ~PlayersMachine();
    PlayersMachine& operator=(const PlayersMachine&) = delete;

    // Starts the game, plays, and gives what `play` tells at its end; empty when the process died
    // before. What goes wrong in it is a std::runtime_error here.
    using Visit = std::function<std::string(HomePlayer&)>;
    std::string Run(const Visit& play) const;

    std::filesystem::path Data() const { return folder / "kwy"; }
    int daysAhead = 0; // what somebody has set its clock to

private:
    const std::filesystem::path folder;
};

} // namespace Kwy
