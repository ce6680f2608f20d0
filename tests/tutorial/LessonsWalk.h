#pragma once

#include <string>

namespace Kwy {

// What a new player owns after the lessons.
struct Learnt {
    int coins = 0, cash = 0, experience = 0, parts = 0;
    double minutes = 0;       // that the lessons have taken
    std::string Text() const; // without the time
    // The same amounts, except for cash that he has saved by waiting for his rider and the
    // builders.
    bool IsFairTo(const Learnt& undisturbed) const;
};
Learnt WhatIsOwned(); // in the running game

// Plays from the first race until the hub is free. With seed 0 nothing goes wrong; with any other
// he taps beside what is lit or twice, rushes through the sentences or lays the phone aside, and
// loses the network or the process at any moment. A std::runtime_error says where he got stuck.
Learnt WalkLessons(int seed);

} // namespace Kwy
