#include "player/ItemSums.h"

#include "data/ItemDatabase.h"

#include <algorithm>
#include <limits>

namespace Kwy {

void AddItemsToItemCollection(ItemsCollection& outItemCollection, const ItemsCollection& items) {
    for (const auto& [label, amount] : items)
        if (amount > 0) {
            std::uint32_t& sum = outItemCollection[label];
            sum += std::min(amount, std::numeric_limits<std::uint32_t>::max() - sum);
        }
}

std::vector<BikePartItemReward> GetBikePartsFromItemCollection(const ItemsCollection& collection) {
    std::vector<BikePartItemReward> parts;
    for (const auto& [label, amount] : collection)
        if (auto part = ItemDatabase::Instance().FindBikePartItemFromLabel(label))
            parts.push_back({std::move(part), int(amount)});
    return parts;
}

} // namespace Kwy
