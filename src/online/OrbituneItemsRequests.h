#pragma once

#include "backend/model/Item.h"
#include "engine/Ref.h"

#include <cstdint>
#include <string>

namespace Larkvane::Orbitune::Entities {
struct BuyTransaction;
struct ItemPackage;
} // namespace Larkvane::Orbitune::Entities

namespace Kwy {

// Buys things of the catalogue for what the player holds: one order takes the price and gives the
// thing. The price is the one that he has seen; the backend refuses another. What must not be paid
// twice, nor be lost with the phone, is owed instead: see player/OwedRewards.h.
class OrbituneItemsRequests {
public:
    using BuyTransaction = Larkvane::Orbitune::Entities::BuyTransaction;
    using Done = Callback<void(BuyTransaction)>;

    static void BuyItem(const Larkvane::Orbitune::Entities::Item& item, const Price& price,
                        Done callback, ErrorCallback errorCallback = {},
                        std::uint32_t quantity = 1);
    static void BuyItemByLabel(const std::string& itemLabel, const Price& price, Done callback,
                               ErrorCallback errorCallback = {}, std::uint32_t quantity = 1);
    static void BuyItemPackage(const Larkvane::Orbitune::Entities::ItemPackage& package,
                               const Price& price, Done callback, ErrorCallback errorCallback = {},
                               std::uint32_t quantity = 1);
};

} // namespace Kwy
