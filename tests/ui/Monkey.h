#pragma once

#include "HeadlessGame.h"
#include "base/Random.h"

#include <cstdint>
#include <map>
#include <utility>

namespace Kwy {

// Plays with the gallery as no person would: it taps, drags, flicks, waits and presses back at
// random. The same seed plays the same again.
class Monkey {
public:
    Monkey(std::uint64_t seed, Vector2 picture);

    // Throws an Error that names the last step when something is wrong. After each hundred steps
    // everything comes to rest and is looked at.
    void Play(int steps);

private:
    void Step();
    Vector2 SomeButton();
    void CheckRest();

    HeadlessGame game;
    Random random;
    // How many objects there were when as many screens and popups had been made.
    std::map<std::pair<std::size_t, std::size_t>, int> objects;
};

} // namespace Kwy
