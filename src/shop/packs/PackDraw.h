#pragma once

#include "data/InventoryItem.h"
#include "data/RiderTables.h"

#include <vector>

namespace Kwy {

// The riders of a pack, one or ten. If no rider of the drawn rarity or speciality is left,
// `searchInDifferentCategories` allows others; without it there is none.
std::vector<CyclistPtr> GenerateCyclistRewardedSlow(const ShopPackItem& pack,
                                                    bool searchInDifferentCategories, bool buy10);

// A sprinter of that rarity whom the player can still win, for callers that must give one.
CyclistPtr ForceBronzeSprinter();
CyclistPtr ForceSilverSprinter();

} // namespace Kwy
