#pragma once

#include "data/Kinds.h"

#include <string>

namespace Kwy {

// The house of the camp that finds the offers of a market. Its level decides how good they are, and
// how many places are open.
class MarketBuilding {
public:
    explicit MarketBuilding(MarketType market);

    int Level() const;
    int Slots() const; // at its highest level
    int OpenSlots() const;
    std::string LabelThatOpens(int slot) const; // of the level that it needs
    std::string WhatOpens(int slot) const;      // the same in words

private:
    const std::string type;
};

} // namespace Kwy
