#pragma once

#include <string>

namespace Kwy {

// What a new player owns when he has learnt to play.
struct Learnt {
    int coins = 0, cash = 0, experience = 0, parts = 0;
    double minutes = 0;       // until then
    std::string Text() const; // without the time
    // Whoever waits until his rider and the builders are done saves the cash for their haste.
    bool IsFairTo(const Learnt& undisturbed) const;
};
Learnt WhatIsOwned(); // now, in the game that runs

// The whole road from the first race to the free hub. Seed 0 is nobody's fault; any other makes him
// tap beside the light or twice, race through the sentences or lay the phone aside, and lose the
// network or the process at any moment. A std::runtime_error says where he got stuck.
Learnt WalkLessons(int seed);

} // namespace Kwy
