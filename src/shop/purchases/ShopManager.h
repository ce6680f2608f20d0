#pragma once // open to all folders

#include "backend/model/ItemsCollection.h"
#include "runtime/Singleton.h"
#include "shop/purchases/IAPManager.h"

#include <memory>
#include <string>

namespace Kwy {
namespace ResourcesManagement {
class InventoryItem;
}
using ResourcesManagement::InventoryItem;
} // namespace Kwy

namespace Kwy::Shop {

// Where features buy: packages of the platform's store for money, and things of the catalogue for
// coins and cash.
class ShopManager : public Singleton<ShopManager> {
public:
    // Covers the screen until one of the two has been called.
    void BuyIAPPackage(const IAPPackagePtr& package, Callback<> onSuccess, ErrorCallback onFail);
    void RestoreIAPPurchases(Callback<> callback);
    bool IsIAPProductOwned(const std::string& label) const;

    // The backend takes the price and gives the thing; the caller reads the inventory anew.
    void BuyItem(const std::shared_ptr<const InventoryItem>& item, const Price& price,
                 Callback<> onSuccess, ErrorCallback onFail, int quantity = 1);
};

} // namespace Kwy::Shop

namespace Kwy {
using Shop::ShopManager;
}
