#pragma once

#include "engine/Tour.h"

#include <functional>

namespace Kwy {

// Goes to the hub, whatever stood on the screen before, and closes all that greets the player
// there.
Task QuietHub(Tour& tour);

// Closes the popup in which the hub tells him of his first league.
Task HearOfLeague(Tour& tour);

constexpr float FAST = 60; // the time scale between two pictures

// Runs the race at full speed until `isOver`, except while the winner is shown.
Task RideOn(Tour& tour, std::function<bool()> isOver);

// The tour's clock runs as fast as it can; the backend's answers take real time.
Task WaitForBackend(std::function<bool()> condition);

} // namespace Kwy
