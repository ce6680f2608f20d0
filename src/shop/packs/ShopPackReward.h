#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Value.h"
#include "data/BikePartItemReward.h"
#include "data/NewBike.h"
#include "engine/Ref.h"

#include <cstdint>
#include <vector>

namespace Kwy {

// One opened pack: whatever the draw has put into it.
struct ShopPackReward {
    std::vector<CyclistPtr> cyclistData;
    std::vector<BikePartItemReward> bikeParts;
    std::uint32_t softCurrency = 0;
    std::uint32_t additionalSoftCurrencyInsteadOfCyclist = 0; // he owns every rider of the pack
    std::vector<NewBike> bikeData;
    std::uint32_t hardCurrency = 0;

    std::uint32_t GeneratedSoftCurrencySum() const;
    // All of it that goes into the inventory. Bikes do not: they are entries of their own.
    ItemsCollection GenerateItemCollection() const;
    void AddBikeRewardToRelationIfNeeded(Callback<> callback, ErrorCallback errorCallback) const;

    // To remember it until it has been paid.
    Value Save() const;
    static ShopPackReward Load(const Value& saved); // without what no table knows any more
};

} // namespace Kwy
