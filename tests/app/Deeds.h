#pragma once

#include "app/HomePlayer.h"

#include <span>
#include <string>

namespace Kwy {

// Something that costs or pays, played by taps in the real game.
struct Deed {
    const char* name;
    void (*prepare)(HomePlayer& player); // once, before everything
    void (*act)(HomePlayer& player);     // ends with the tap that counts
};
std::span<const Deed> AllDeeds();

// All that a player owns, as a line.
std::string Belongings();
// What was paid for, and whose game died: he takes it, as the hub would have him do.
void TakeWhatWaits(HomePlayer& player);

// A deed on a machine whose game is killed, again and again.
class KilledDeed {
public:
    explicit KilledDeed(const Deed& deed); // plays it undisturbed

    // Dies so long after the tap, starts again, and does once more what has not happened. Gives
    // what the player owns then if it is not what it should be, else "".
    std::string Kill(double secondsAfterTap) const;

    double Seconds() const { return seconds; } // that it takes undisturbed
    const PlayersMachine& Machine() const { return machine; }
    const std::string& Before() const { return before; }
    const std::string& After() const { return after; }

private:
    const Deed& deed;
    PlayersMachine machine; // as it is before the deed
    std::string before, after;
    double seconds = 0;
};

} // namespace Kwy
