#pragma once

#include "HeadlessGame.h"
#include "base/Random.h"

#include <cstdint>

namespace Kwy {

// Plays with the screens of a game as no person would: it taps, drags, flicks, waits and presses
// back at random. The same seed plays the same again.
class Monkey {
public:
    Monkey(HeadlessGame& game, std::uint64_t seed) : game(game), random(seed) {}

    // Throws an Error that names the last step when something is wrong. After each hundred steps
    // everything comes to rest and is looked at.
    void Play(int steps);

private:
    void Step();
    Vector2 SomeButton();
    void CheckRest();

    HeadlessGame& game;
    Random random;
    int mostObjects = 0, timesGrown = 0; // at rest
};

} // namespace Kwy
