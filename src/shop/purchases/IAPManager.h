#pragma once

#include "backend/model/Resources.h"
#include "backend/model/Transactions.h"
#include "engine/Phone.h"
#include "runtime/Singleton.h"
#include "runtime/TryAgain.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy::Shop {

using IAPPackagePtr = std::shared_ptr<const Larkvane::Orbitune::Entities::IAPPackage>;
using Larkvane::Orbitune::Entities::IAPTransaction;

std::string StoreIdOf(const IAPPackagePtr& package);
std::string PriceTextOf(const IAPPackagePtr& package); // "" until the store has told the price
std::string PropertyOf(const IAPPackagePtr& package, const char* name); // as text; "" if missing

// Purchases for money. Each has two halves that must meet: the platform's store charges the player,
// and the backend credits the package. The store holds on to a paid purchase until the backend has
// credited it, so whatever is interrupted is found again.
class IAPManager : public Singleton<IAPManager> {
public:
    struct PurchaseData {
        IAPPackagePtr package;
        std::optional<IAPTransaction> transaction;
        Callback<> onSuccessCallback;
        ErrorCallback onFailedCallback;
        std::optional<StoreProduct> product; // once it is paid
        bool isCreditedAnew = false;
    };

    void InitializePurchasing(); // does nothing while the store starts or runs
    bool IsInitialized() const { return isStarted; }
    Event<> Initialized; // raised when the store has started

    // `onSuccess` is called once the backend has credited the package; then the caller reads the
    // inventory again. Features use ShopManager::BuyIAPPackage, which also covers the screen.
    void BuyIAP(const IAPPackagePtr& package, Callback<> onSuccess, ErrorCallback onFailed);
    void RestorePurchases(Callback<> callback);

    // The store's prices and titles, in the player's language. None for unknown products, and
    // before the store has started.
    const StoreProduct* GetStoreProduct(const std::string& storeId) const;
    bool IsProductBought(const std::string& storeId) const; // a product that is bought only once
    std::vector<std::string> GetBoughtNonConsumables() const;

    bool LastIAPMade30MinsAgoIngame() const; // within the last 30 minutes of playing time

    // It is paid, and no purchase is running: the player has to claim it. Until then the store does
    // not sell it again.
    bool IsPaidAndWaits(const std::string& storeId) const;
    bool DoesAnythingWait() const;
    // Purchases that were paid and never arrived, for the popup in which the player claims them.
    // During a purchase the search does nothing, since that one is unfinished, too.
    std::vector<PurchaseData> BoughtItemsButNotGiven;
    Task CheckIfThereIsAnythingToGiveToPlayer(Callback<> callback);
    // Finishes one of them. If the backend does not answer, the purchase is offered again later.
    void Claim(const PurchaseData& purchase, Callback<> onSuccess, ErrorCallback onFailed);

private:
    class Listener;

    void OnInitialized();
    void OnTransactionStart(const IAPPackagePtr& package, const IAPTransaction& transaction);
    void BuyProductID(const std::string& storeId);
    void ProcessPurchase(const StoreProduct& product);
    void CompletePurchase(const StoreProduct& product);
    Task Credit(IAPPackagePtr package, std::string transactionId, StoreProduct product);
    Task OnTransactionVerify(IAPPackagePtr package, IAPTransaction transaction,
                             StoreProduct product);
    void End(const IAPPackagePtr& package, const IAPTransaction& transaction,
             const StoreProduct& product, const Callback<>& buyer);
    void OnTransactionFail(const IAPPackagePtr& package, const ErrorPtr& error, bool toInvalidate);
    void OnPurchaseFailed(const std::string& storeId, const std::string& reason);
    void CreditAnew(PurchaseData purchase);
    void ConfirmPendingIAP(const std::string& storeId);
    void Fail(const std::string& storeId, const std::string& reason);
    PurchaseData TakeOut(const std::string& storeId); // takes it out of `purchaseProcesses`
    void SortOut(std::vector<IAPTransaction> started);
    void OfferLater(); // purchases that are paid and have not arrived

    std::map<std::string, PurchaseData> purchaseProcesses; // running purchases, by the store's id
    std::shared_ptr<StoreListener> listener;
    bool isStarting = false, isStarted = false;
    std::optional<float> LastIAPGameLaunchedTime; // of the last purchase in this run
    TryAgain lookAgain; // searches again for paid purchases when the backend did not answer
};

// Searches for paid purchases that never arrived, and opens the popup for the first of them.
void OfferWhatWaits();
// Finishes purchases that their caller could not finish: shows the new amounts, pays the contents
// of offers, and opens packs.
void HandOut(Callback<> done = {});

} // namespace Kwy::Shop

namespace Kwy {
using Shop::IAPManager;
}
