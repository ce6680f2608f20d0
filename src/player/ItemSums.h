#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/BikePartItemReward.h"

#include <vector>

namespace Kwy {

// Amounts of equal labels become one, up to the highest that there is.
void AddItemsToItemCollection(ItemsCollection& outItemCollection, const ItemsCollection& items);

// The parts among other things, in their order.
std::vector<BikePartItemReward> GetBikePartsFromItemCollection(const ItemsCollection& collection);

} // namespace Kwy
