#pragma once // open to all folders

#include "backend/model/Resources.h"
#include "backend/model/Transactions.h"
#include "engine/Phone.h"
#include "runtime/Singleton.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy::Shop {

using IAPPackagePtr = std::shared_ptr<const Larkvane::Orbitune::Entities::IAPPackage>;
using Larkvane::Orbitune::Entities::IAPTransaction;

// The way of money. A purchase has two halves that must meet: the platform's store charges the
// player, and the backend credits the package. The store holds on to a paid purchase until the
// goods are there, so whatever is interrupted is found again.
class IAPManager : public Singleton<IAPManager> {
public:
    struct PurchaseData {
        IAPPackagePtr package;
        std::optional<IAPTransaction> transaction;
        Callback<> onSuccessCallback;
        ErrorCallback onFailedCallback;
        std::optional<StoreProduct> product;
    };

    void InitializePurchasing(); // whoever needs the store asks again; it starts once
    bool IsInitialized() const;

    // The buyer hears of success when the goods are in the inventory. Features buy by
    // ShopManager::BuyIAPPackage, which also covers the screen.
    void BuyIAP(const IAPPackagePtr& package, Callback<> onSuccess, ErrorCallback onFailed);
    void RestorePurchases(Callback<> callback);

    // What the store says: prices and titles in the player's language. None for what it does not
    // know, and before it has started.
    const StoreProduct* GetStoreProduct(const std::string& storeId) const;
    bool IsProductBought(const std::string& storeId) const; // for good
    std::vector<std::string> GetBoughtNonConsumables() const;

    bool LastIAPMade30MinsAgoIngame() const; // or less

    // Purchases that were paid and never arrived, for the popup that hands them out.
    std::vector<PurchaseData> BoughtItemsButNotGiven;
    Task CheckIfThereIsAnythingToGiveToPlayer(Callback<> callback);
};

} // namespace Kwy::Shop

namespace Kwy {
using Shop::IAPManager;
}
