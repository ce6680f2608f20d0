#include "online/OrbituneItemsRequests.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Resources.h"
#include "backend/model/Transactions.h"
#include "base/Ids.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"

namespace Kwy {

namespace Entities = Larkvane::Orbitune::Entities;
using Larkvane::Orbitune::Services::BuyOrder;
using Larkvane::Orbitune::Services::Registry;

void OrbituneItemsRequests::BuyItemByLabel(const std::string& itemLabel, const Price& price,
                                           Done callback, ErrorCallback errorCallback,
                                           std::uint32_t quantity) {
    BuyOrder order = BuyOrder::CreateItemBuyOrder();
    order.ProfileId = PlayerSide::ProfileId();
    order.PurchasableLabel = itemLabel;
    order.Quantity = quantity;
    order.RequestedPrice = price;
    SendRequest<BuyTransaction>(
        [&] { return Registry::ExchangeRequestFactory().PrepareBuyRequest(order, NewId()); },
        std::move(callback), std::move(errorCallback));
}

void OrbituneItemsRequests::BuyItem(const Entities::Item& item, const Price& price, Done callback,
                                    ErrorCallback errorCallback, std::uint32_t quantity) {
    BuyItemByLabel(item.Label.value_or(""), price, std::move(callback), std::move(errorCallback),
                   quantity);
}

void OrbituneItemsRequests::BuyItemPackage(const Entities::ItemPackage& package, const Price& price,
                                           Done callback, ErrorCallback errorCallback,
                                           std::uint32_t quantity) {
    BuyItemByLabel(package.Label.value_or(""), price, std::move(callback), std::move(errorCallback),
                   quantity);
}

} // namespace Kwy
