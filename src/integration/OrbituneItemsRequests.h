#pragma once

#include "backend/model/ItemsCollection.h"
#include "engine/Ref.h"

#include <cstdint>
#include <string>

namespace Larkvane::Orbitune::Entities {
struct BuyTransaction;
}

namespace Kwy {

// Buys things of the catalogue for what the player holds: one order takes the price and gives the
// thing. The price is the one that he has seen; the backend refuses another.
class OrbituneItemsRequests {
public:
    using BuyTransaction = Larkvane::Orbitune::Entities::BuyTransaction;

    // An item or a package of items.
    static void BuyItemByLabel(const std::string& itemLabel, const Price& price,
                               Callback<void(BuyTransaction)> callback,
                               ErrorCallback errorCallback = {}, std::uint32_t quantity = 1);
};

} // namespace Kwy
