#pragma once

#include "engine/Tour.h"

namespace Kwy {

// Goes to the hub, whatever stood on the screen before, and closes all that greets the player
// there.
Task QuietHub(Tour& tour);

} // namespace Kwy
