#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/BikePartItemReward.h"

#include <vector>

namespace Kwy {

// Adds up the amounts of equal labels. A sum beyond the largest number becomes that number.
void AddItemsToItemCollection(ItemsCollection& outItemCollection, const ItemsCollection& items);

// Only the bike parts of the collection, in their order.
std::vector<BikePartItemReward> GetBikePartsFromItemCollection(const ItemsCollection& collection);

} // namespace Kwy
