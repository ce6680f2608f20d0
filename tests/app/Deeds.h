#pragma once

#include "app/HomePlayer.h"

#include <span>
#include <string>

namespace Kwy {

// An action that costs or pays something, played by taps in the real game.
struct Deed {
    const char* name;
    void (*prepare)(HomePlayer& player); // called once, before all attempts
    void (*act)(HomePlayer& player);     // its last tap is the one that counts
};
std::span<const Deed> AllDeeds();

// The player's belongings as a line of text.
std::string Belongings();
// Claims what was paid for when the game died, in the popup that the hub would open.
void TakeWhatWaits(HomePlayer& player);

// Kills the game in the middle of a deed, as often as wanted.
class KilledDeed {
public:
    explicit KilledDeed(const Deed& deed); // plays it once undisturbed

    // Kills the game so long after the tap, starts it again, and repeats the deed if nothing has
    // changed. Gives what the player owns then, or "" if that is right.
    std::string Kill(double secondsAfterTap) const;

    double Seconds() const { return seconds; } // for the undisturbed deed
    const PlayersMachine& Machine() const { return machine; }
    const std::string& Before() const { return before; }
    const std::string& After() const { return after; }

private:
    const Deed& deed;
    PlayersMachine machine; // before the deed
    std::string before, after;
    double seconds = 0;
};

} // namespace Kwy
