#pragma once

#include "data/Kinds.h"

#include <string>

namespace Kwy {

// The building of the camp on which a market depends. Its level decides how good the offers are,
// and how many places are open.
class MarketBuilding {
public:
    explicit MarketBuilding(MarketType market);

    int Level() const;
    int Slots() const; // the places that are open at its highest level
    int OpenSlots() const;
    std::string LabelThatOpens(int slot) const; // the label of the level that opens this place
    std::string WhatOpens(int slot) const;      // the same as a text for the player

private:
    const std::string type;
};

} // namespace Kwy
