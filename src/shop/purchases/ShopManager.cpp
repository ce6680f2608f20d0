#include "shop/purchases/ShopManager.h"

#include "backend/model/Transactions.h"
#include "base/Find.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "online/FacebookManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "runtime/Helpers.h"

namespace Kwy::Shop {

static IAPPackagePtr FeaturePackageOf(const std::string& storeId) {
    const auto* packages = ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::Feature);
    if (!packages)
        return nullptr;
    return FindWhere(*packages, [&storeId](const IAPPackagePtr& package) {
        return StoreIdOf(package) == storeId;
    });
}

void ShopManager::BuyIAPPackage(const IAPPackagePtr& package, Callback<> onSuccess,
                                ErrorCallback onFail) {
    IAPManager& store = IAPManager::Instance();
    for (const std::string& bought : store.GetBoughtNonConsumables())
        if (FeaturePackageOf(bought) == package) {
            onFail(std::make_shared<Error>("Already bought this item"));
            return;
        }
    if (store.IsPaidAndWaits(StoreIdOf(package))) {
        OfferWhatWaits();
        onFail(std::make_shared<Error>("It is paid for already, and waits to be claimed"));
        return;
    }
    Helpers::ShowWaitingPopup(true);
    // A player who does not see what he has paid for would pay again, so that comes first.
    if (PlayerInventory::Instance().IsOutOfDate()) {
        const ItemsCollection shown = *PlayerInventory::Instance().GetInventory();
        HandOut(Bind([=, this] {
            Helpers::ShowWaitingPopup(false);
            const PlayerInventory& inventory = PlayerInventory::Instance();
            if (!inventory.IsOutOfDate() && *inventory.GetInventory() == shown)
                BuyIAPPackage(package, onSuccess, onFail);
            else
                onFail(std::make_shared<Error>("He may have bought it a moment ago"));
        }));
        return;
    }
    store.BuyIAP(package, Bind([onSuccess] {
                     Helpers::ShowWaitingPopup(false);
                     if (onSuccess)
                         onSuccess();
                     else // the game has restarted meanwhile, and its page is gone
                         HandOut();
                 }),
                 Bind([onFail](ErrorPtr error) {
                     Helpers::ShowWaitingPopup(false);
                     onFail(error);
                 }));
    const std::string label = package->Label.value_or("");
    Phone::Current().analytics->Design("PurchaseStart:" + label);
    FacebookManager& network = FacebookManager::Instance();
    network.LogFacebookEvent("PurchaseStart", label);
    network.LogFacebookEvent("PurchaseStarted_" + label);
}

// Non-consumable purchases that are missing in the inventory are given again.
void ShopManager::RestoreIAPPurchases(Callback<> callback) {
    ItemsCollection missing;
    for (const std::string& bought : IAPManager::Instance().GetBoughtNonConsumables()) {
        const IAPPackagePtr package = FeaturePackageOf(bought);
        if (!package || !package->Content || !package->Content->AddedValue ||
            IsIAPProductOwned(package->Label.value_or("")))
            continue;
        for (const auto& added : *package->Content->AddedValue)
            missing[added.ItemLabel.value_or("")] += added.Quantity;
    }
    Helpers::ShowWaitingPopup(true);
    const auto done = Bind([callback, missing](Player::Payment) {
        Helpers::ShowWaitingPopup(false);
        callback();
        for (const auto& [label, amount] : missing)
            Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, label, amount, "Purchase",
                                                 "PurchaseRestore");
    });
    Player::Owe({"", missing, {}, "PurchaseRestore"}, done);
}

bool ShopManager::IsIAPProductOwned(const std::string& label) const {
    const ItemsCollection* inventory = PlayerInventory::Instance().GetInventory();
    return inventory && inventory->Has(label);
}

} // namespace Kwy::Shop
