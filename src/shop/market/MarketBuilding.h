#pragma once

#include "data/Kinds.h"

namespace Kwy {

// The house of the camp that finds the offers of a market. Its level decides how good they are, and
// how many places are open.
class MarketBuilding {
public:
    explicit MarketBuilding(MarketType market) : market(market) {}

    int Level() const;
    int Slots() const; // at its highest level
    int OpenSlots() const;

private:
    MarketType market;
};

} // namespace Kwy
