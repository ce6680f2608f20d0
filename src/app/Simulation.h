#pragma once

#include "race/setup/SampleRace.h"

namespace Kwy {

// Rides a stage without a window and prints how it went. The player's progress is neither read nor
// changed.
void Simulate(const RaceChoice& choice);

} // namespace Kwy
