#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Value.h"
#include "data/BikePartItemReward.h"
#include "data/NewBike.h"
#include "engine/Ref.h"

#include <cstdint>
#include <vector>

namespace Kwy {

// The contents of one opened pack.
struct ShopPackReward {
    std::vector<CyclistPtr> cyclistData;
    std::vector<BikePartItemReward> bikeParts;
    std::uint32_t softCurrency = 0;
    std::uint32_t additionalSoftCurrencyInsteadOfCyclist = 0; // if he has all riders of the pack
    std::vector<NewBike> bikeData;
    std::uint32_t hardCurrency = 0;

    std::uint32_t GeneratedSoftCurrencySum() const;
    // Everything that goes into the inventory. Bikes are no items there: they are stored
    // separately.
    ItemsCollection GenerateItemCollection() const;
    void AddBikeRewardToRelationIfNeeded(Callback<> callback, ErrorCallback errorCallback) const;

    // To save the contents until they are paid.
    Value Save() const;
    static ShopPackReward Load(const Value& saved); // without things that the tables no longer have
};

} // namespace Kwy
