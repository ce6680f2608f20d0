#include "shop/purchases/ShopManager.h"

#include "backend/model/Transactions.h"
#include "base/Log.h"
#include "integration/OrbituneItemsRequests.h"
#include "player/PlayerInventory.h"

namespace Kwy::Shop {

void ShopManager::BuyIAPPackage(const IAPPackagePtr& package, Callback<> onSuccess,
                                ErrorCallback onFail) {
    IAPManager::Instance().BuyIAP(package, std::move(onSuccess), std::move(onFail));
}

void ShopManager::RestoreIAPPurchases(Callback<> callback) {
    callback();
}

bool ShopManager::IsIAPProductOwned(const std::string& label) const {
    const ItemsCollection* inventory = PlayerInventory::Instance().GetInventory();
    return inventory && inventory->Has(label);
}

void ShopManager::BuyItem(const std::shared_ptr<const InventoryItem>& item, const Price& price,
                          Callback<> onSuccess, ErrorCallback onFail, int quantity) {
    if (!PlayerInventory::Instance().HasEnoughResourcesForPrice(price)) {
        onFail(std::make_shared<Error>("Not enough resources for this item"));
        return;
    }
    OrbituneItemsRequests::BuyItemByLabel(
        item->Label(), price, Bind([onSuccess] { onSuccess(); }), Bind([onFail](ErrorPtr error) {
            Log::Error("[ShopManager] OnPurchaseFail. ex:" + (error ? error->Message() : "none"));
            onFail(error);
        }),
        std::uint32_t(quantity));
}

} // namespace Kwy::Shop
