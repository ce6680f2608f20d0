#pragma once

#include "backend/model/ItemsCollection.h"
#include "runtime/Singleton.h"
#include "shop/purchases/IAPManager.h"

#include <memory>
#include <string>

namespace Kwy::Shop {

// Through this class features sell packages of the platform's store for money.
class ShopManager : public Singleton<ShopManager> {
public:
    // Covers the screen until one of the callbacks was called.
    void BuyIAPPackage(const IAPPackagePtr& package, Callback<> onSuccess, ErrorCallback onFail);
    void RestoreIAPPurchases(Callback<> callback);
    bool IsIAPProductOwned(const std::string& label) const;
};

} // namespace Kwy::Shop

namespace Kwy {
using Shop::ShopManager;
}
