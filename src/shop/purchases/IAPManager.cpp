#include "shop/purchases/IAPManager.h"

namespace Kwy::Shop {

void IAPManager::InitializePurchasing() {}

bool IAPManager::IsInitialized() const {
    return false;
}

void IAPManager::BuyIAP(const IAPPackagePtr&, Callback<>, ErrorCallback onFailed) {
    onFailed(std::make_shared<Error>("BuyProductID FAIL. Not initialized."));
}

void IAPManager::RestorePurchases(Callback<> callback) {
    callback();
}

const StoreProduct* IAPManager::GetStoreProduct(const std::string&) const {
    return nullptr;
}

bool IAPManager::IsProductBought(const std::string&) const {
    return false;
}

std::vector<std::string> IAPManager::GetBoughtNonConsumables() const {
    return {};
}

bool IAPManager::LastIAPMade30MinsAgoIngame() const {
    return false;
}

Task IAPManager::CheckIfThereIsAnythingToGiveToPlayer(Callback<> callback) {
    callback();
    co_return;
}

} // namespace Kwy::Shop
