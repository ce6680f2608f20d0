#pragma once

#include "data/Kinds.h"

#include <string>
#include <vector>

namespace Kwy {

class Race;

// Something that the player asked for in a race. The race's seed and all orders in it make the very
// same race again.
struct RaceOrder {
    enum class Kind { ACTION, ACTION_ALONE, AUTOPLAY, BOOSTER, FOLLOW };

    Kind kind;
    int step = 0;    // the steps that were done by then
    int cyclist = 0; // his id in the race
    CyclistActionType action = CyclistActionType::GROUP_MATCH_PACE;
    BoosterType booster = BoosterType::NONE;

    void CarryOut(Race& race) const; // takes effect with the next step
    std::string Text() const;        // a line for the log
};

// Rides the whole race, with each order at its step.
void RideAgain(Race& race, const std::vector<RaceOrder>& orders);

} // namespace Kwy
