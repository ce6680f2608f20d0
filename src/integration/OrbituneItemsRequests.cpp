#include "integration/OrbituneItemsRequests.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Transactions.h"
#include "integration/PlayerSide.h"
#include "integration/SendRequest.h"

namespace Kwy {

using Larkvane::Orbitune::Services::BuyOrder;
using Larkvane::Orbitune::Services::Registry;

void OrbituneItemsRequests::BuyItemByLabel(const std::string& itemLabel, const Price& price,
                                           Callback<void(BuyTransaction)> callback,
                                           ErrorCallback errorCallback, std::uint32_t quantity) {
    BuyOrder order = BuyOrder::CreateItemBuyOrder();
    order.ProfileId = PlayerSide::ProfileId();
    order.PurchasableLabel = itemLabel;
    order.Quantity = quantity;
    order.RequestedPrice = price;
    SendOrder<BuyTransaction>(
        "buy " + WriteJson(order.ToDictionary()),
        [&](const std::string& id) {
            return Registry::ExchangeRequestFactory().PrepareBuyRequest(order, id);
        },
        std::move(callback), std::move(errorCallback));
}

} // namespace Kwy
