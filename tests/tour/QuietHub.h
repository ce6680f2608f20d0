#pragma once

#include "engine/Tour.h"

#include <functional>

namespace Kwy {

// Goes to the hub, whatever stood on the screen before, and closes all that greets the player
// there.
Task QuietHub(Tour& tour);

// The first fans have brought him into a league, which the hub tells him first.
Task HearOfLeague(Tour& tour);

constexpr float FAST = 60; // the time scale of whoever does not look on

// On with a race as fast as it goes, until something else stands there. Whoever wins is shown
// slowly.
Task RideOn(Tour& tour, std::function<bool()> isOver);

// The tour's clock runs as fast as it can; the backend's answers take real time.
Task WaitForBackend(std::function<bool()> condition);

} // namespace Kwy
