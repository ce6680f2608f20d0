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
std::string PriceTextOf(const IAPPackagePtr& package); // "" until the store has named it
std::string PropertyOf(const IAPPackagePtr& package, const char* name); // as text; "" without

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

    void InitializePurchasing(); // may be called again; it starts once
    bool IsInitialized() const { return isStarted; }
    Event<> Initialized; // the store answers from now on

    // The buyer hears of success when the backend has credited the package, and reads the inventory
    // anew. Features buy by ShopManager::BuyIAPPackage, which also covers the screen.
    void BuyIAP(const IAPPackagePtr& package, Callback<> onSuccess, ErrorCallback onFailed);
    void RestorePurchases(Callback<> callback);

    // What the store says: prices and titles in the player's language. None for what it does not
    // know, and before it has started.
    const StoreProduct* GetStoreProduct(const std::string& storeId) const;
    bool IsProductBought(const std::string& storeId) const; // for good
    std::vector<std::string> GetBoughtNonConsumables() const;

    bool LastIAPMade30MinsAgoIngame() const; // or less

    // Paid, and nobody is at work on what it brings: it has to be claimed. Until then the store
    // does not sell it again.
    bool IsPaidAndWaits(const std::string& storeId) const;
    bool DoesAnythingWait() const;
    // Purchases that were paid and never arrived, for the popup that hands them out. Looking for
    // them does nothing while one is under way, since that is not finished either.
    std::vector<PurchaseData> BoughtItemsButNotGiven;
    Task CheckIfThereIsAnythingToGiveToPlayer(Callback<> callback);
    // Finishes one of them. Without an answer it is offered again another time.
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
    PurchaseData TakeOut(const std::string& storeId); // it is no longer under way
    void SortOut(std::vector<IAPTransaction> started);
    void OfferLater(); // what he has paid and not got

    std::map<std::string, PurchaseData> purchaseProcesses; // those under way, by the store's id
    std::shared_ptr<StoreListener> listener;
    bool isStarting = false, isStarted = false;
    std::optional<float> LastIAPGameLaunchedTime; // of the last purchase in this run
    TryAgain lookAgain; // for what was paid while the backend was out of reach
};

// Looks for what was paid and never arrived, and offers the first of it. The popup does so.
void OfferWhatWaits();
// What follows a purchase whose buyer has left: its goods show, its offer is given, and a pack
// among them opens.
void HandOut(Callback<> done = {});

} // namespace Kwy::Shop

namespace Kwy {
using Shop::IAPManager;
}
