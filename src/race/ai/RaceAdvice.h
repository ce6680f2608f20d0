#pragma once

#include "data/Kinds.h"
#include "engine/Task.h"
#include "race/engine/RaceOrders.h"

#include <optional>

namespace Kwy {

// One card more, and where it would have brought the player's best rider.
struct RaceAdvice {
    CyclistActionType card;
    float kilometres; // from where he plays it to the finish
    int place;
};

// Rides a finished race again with the same orders and one card more, a piece in each frame, and
// finds out which would have helped most, and when. None where no card makes it better.
TaskOf<std::optional<RaceAdvice>> AdviseAfter(Race& ridden, std::vector<RaceOrder> orders);

} // namespace Kwy
