#pragma once

#include "data/BikeTables.h"

namespace Kwy {

// A bike on its way to the player. Its number is chosen before it is paid for, so that making it
// twice gives one bike.
struct NewBike {
    BikePtr row;
    int generatedId = 0;
};

} // namespace Kwy
