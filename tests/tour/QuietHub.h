#pragma once

#include "engine/Tour.h"

#include <functional>

namespace Kwy {

// Goes to the hub, whatever stood on the screen before, and closes all that greets the player
// there.
Task QuietHub(Tour& tour);

// The tour's clock runs as fast as it can; the backend's answers take real time.
Task WaitForBackend(std::function<bool()> condition);

} // namespace Kwy
