#pragma once

#include "data/BikeTables.h"

namespace Kwy {

// A bike on its way to the player. Its number is chosen before anybody pays for it: making it twice
// then gives one.
struct NewBike {
    BikePtr row;
    int generatedId = 0;
};

} // namespace Kwy
