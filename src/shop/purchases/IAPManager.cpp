#include "shop/purchases/IAPManager.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/LoggingService.h"
#include "player/PlayerIsThere.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/purchases/PurchaseHistory.h"
#include "shop/purchases/PurchaseReports.h"
#include "shop/purchases/ShopManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::Shop {

using Larkvane::Orbitune::InvalidOperationException;
using Larkvane::Orbitune::Services::Registry;

constexpr float RECENTLY = 1800; // seconds of playing time
// For purchases of another phone of the same player, which may have to wait for its next start.
constexpr double DAYS_TO_CLAIM = 7;
constexpr float SECONDS_TO_CLAIM = 30; // an answer after that time still counts

std::string StoreIdOf(const IAPPackagePtr& package) {
    return package && package->Content ? package->Content->StoreId.value_or("") : "";
}

std::string PriceTextOf(const IAPPackagePtr& package) {
    const StoreProduct* product = IAPManager::Instance().GetStoreProduct(StoreIdOf(package));
    return product ? product->priceText : "";
}

std::string PropertyOf(const IAPPackagePtr& package, const char* name) {
    return package && package->Properties ? (*package->Properties)[name].ToText() : "";
}

static void Note(LoggingPiority priority, const std::string& message) {
    if (const auto& log = ServiceLocator::Instance().Logging)
        log->Log(LoggingCategory::IAP, priority, message);
}

// --- The store

// Receives the events of the store.
class IAPManager::Listener : public StoreListener {
public:
    explicit Listener(IAPManager& manager) : manager(manager) {}
    void OnStoreStarted() override { manager.OnInitialized(); }
    void OnStoreFailed(const std::string& reason) override {
        manager.isStarting = false;
        Log::Warning("OnInitializeFailed InitializationFailureReason:" + reason);
    }
    // The store keeps the purchase until the backend has credited it.
    bool OnBought(const StoreProduct& product) override {
        manager.ProcessPurchase(product);
        return false;
    }
    void OnPurchaseFailed(const std::string& productId, const std::string& reason) override {
        manager.OnPurchaseFailed(productId, reason);
    }

private:
    IAPManager& manager; // which owns this
};

void IAPManager::InitializePurchasing() {
    if (isStarted || isStarting)
        return;
    std::vector<StoreProduct> products;
    for (const IAPShopViewEnum view : {IAPShopViewEnum::Feature, IAPShopViewEnum::HardCurrency,
                                       IAPShopViewEnum::Packs, IAPShopViewEnum::SoftCurrency})
        if (const auto* packages = ItemDatabase::Instance().GetIAPShopList(view))
            for (const IAPPackagePtr& package : *packages) {
                StoreProduct& product = products.emplace_back();
                product.id = StoreIdOf(package);
                product.consumable = PropertyOf(package, "Store_Type") == "Consumable";
            }
    isStarting = true;
    listener = std::make_shared<Listener>(*this);
    Phone::Current().store->Start(std::move(products), listener.get());
}

void IAPManager::OnInitialized() {
    isStarting = false;
    isStarted = true;
    Initialized.Raise();
}

const StoreProduct* IAPManager::GetStoreProduct(const std::string& storeId) const {
    if (!isStarted)
        return nullptr;
    const std::vector<StoreProduct>& products = Phone::Current().store->Products();
    return FindBy(products, &StoreProduct::id, storeId);
}

bool IAPManager::IsProductBought(const std::string& storeId) const {
    const StoreProduct* product = GetStoreProduct(storeId);
    return product && product->hasReceipt && !product->consumable;
}

std::vector<std::string> IAPManager::GetBoughtNonConsumables() const {
    std::vector<std::string> ids;
    if (isStarted)
        for (const StoreProduct& product : Phone::Current().store->Products())
            if (product.hasReceipt && !product.consumable)
                ids.push_back(product.id);
    return ids;
}

bool IAPManager::IsPaidAndWaits(const std::string& storeId) const {
    const StoreProduct* product = GetStoreProduct(storeId);
    return product && product->consumable && product->hasReceipt &&
           !purchaseProcesses.contains(storeId);
}

bool IAPManager::DoesAnythingWait() const {
    if (!isStarted)
        return false;
    const std::vector<StoreProduct>& products = Phone::Current().store->Products();
    return std::ranges::any_of(
        products, [this](const StoreProduct& product) { return IsPaidAndWaits(product.id); });
}

void IAPManager::ConfirmPendingIAP(const std::string& storeId) {
    Log::Info("IAPManager::ConfirmPendingIAP - " + storeId);
    Phone::Current().store->Confirm(storeId);
}

// --- Buying: the backend opens a transaction, the store charges, the backend credits the package

void IAPManager::BuyIAP(const IAPPackagePtr& package, Callback<> onSuccess,
                        ErrorCallback onFailed) {
    const std::string storeId = StoreIdOf(package);
    if (purchaseProcesses.contains(storeId))
        Log::Warning("[IAPManager] Overriding process:" + storeId);
    purchaseProcesses[storeId] = {package, {}, std::move(onSuccess), std::move(onFailed), {}};
    if (IsProductBought(storeId))
        ConfirmPendingIAP(storeId);
    OrbituneManager::Instance().StartIAPTransaction(
        *package, Bind([this, package](IAPTransaction transaction) {
            OnTransactionStart(package, transaction);
        }),
        Bind([this, package](ErrorPtr error, bool toInvalidate) {
            OnTransactionFail(package, error, toInvalidate);
        }));
}

void IAPManager::OnTransactionStart(const IAPPackagePtr& package,
                                    const IAPTransaction& transaction) {
    const std::string storeId = StoreIdOf(package);
    if (const auto process = purchaseProcesses.find(storeId); process != purchaseProcesses.end())
        process->second.transaction = transaction;
    BuyProductID(storeId);
}

void IAPManager::BuyProductID(const std::string& storeId) {
    const StoreProduct* product = GetStoreProduct(storeId);
    if (!isStarted) {
        Fail(storeId, "BuyProductID FAIL. Not initialized.");
    } else if (product && product->available) {
        Phone::Current().store->Buy(storeId);
        Note(LoggingPiority::INFO, "Buy product id: " + storeId);
    } else {
        Fail(storeId, "BuyProductID: FAIL. Not purchasing product, either is not found or is not "
                      "available for purchase");
        Note(LoggingPiority::ERROR, "Buy product id - product unavailable");
    }
}

// At each start the store reports unfinished purchases, too. No buyer waits for those: the player
// has to claim them.
void IAPManager::ProcessPurchase(const StoreProduct& product) {
    Note(LoggingPiority::INFO, "Processing purchase: " + product.id);
    CompletePurchase(product);
}

void IAPManager::CompletePurchase(const StoreProduct& product) {
    const auto process = purchaseProcesses.find(product.id);
    if (process == purchaseProcesses.end())
        return;
    PurchaseData& purchase = process->second;
    const IAPPackagePtr package = purchase.package;
    const std::string transactionId =
        purchase.transaction ? purchase.transaction->Id.value_or("NULL") : "NULL";
    purchase.product = product;
    Start(Credit(package, transactionId, product));
    ReportCredit(package);
    LastIAPGameLaunchedTime = GameDataManager::Instance().GetGameLaunchTime();
}

Task IAPManager::Credit(IAPPackagePtr package, std::string transactionId, StoreProduct product) {
    co_await Player::PlayerIsThere();
    co_await PurchaseHistory::Current().SavePurchaseData(
        transactionId, product.transactionId, product.id, package->Label.value_or("null"));
    OrbituneManager::Instance().IAPBuy(
        transactionId, product,
        product.currency.empty() ? product.priceText : product.price + " " + product.currency,
        Bind([this, package, product](IAPTransaction completed) {
            Start(OnTransactionVerify(package, completed, product));
        }),
        Bind([this, package](ErrorPtr error, bool toInvalidate) {
            OnTransactionFail(package, error, toInvalidate);
        }));
}

// The purchase counts in the player's records, which may be read again while he pays.
Task IAPManager::OnTransactionVerify(IAPPackagePtr package, IAPTransaction transaction,
                                     StoreProduct product) {
    co_await Player::PlayerIsThere();
    PurchaseHistory::Current().Completed(transaction.Id.value_or(""));
    End(package, transaction, product, TakeOut(product.id).onSuccessCallback);
    Player::PlayerStateData& player = PlayerState();
    player.RefreshPlayerType();
    player.CheckForPromotions("", PromotionWhenToStart::AFTER_PURCHASE, false);
    Note(LoggingPiority::INFO, "Transaction verified: " + product.id);
}

// The backend has credited the package, now or earlier.
void IAPManager::End(const IAPPackagePtr& package, const IAPTransaction& transaction,
                     const StoreProduct& product, const Callback<>& buyer) {
    ReportPurchase(package, transaction, product);
    ConfirmPendingIAP(product.id);
    if (buyer)
        buyer();
    else
        HandOut();
    if (DoesAnythingWait())
        OfferLater(); // only one is offered at a time
}

// --- Failures. Before the charge nothing is lost. After it the transaction stays open until it has
// been credited; only one with a false receipt is closed.

IAPManager::PurchaseData IAPManager::TakeOut(const std::string& storeId) {
    const auto process = purchaseProcesses.find(storeId);
    if (process == purchaseProcesses.end())
        return {};
    const PurchaseData purchase = std::move(process->second);
    purchaseProcesses.erase(process);
    return purchase;
}

void IAPManager::Fail(const std::string& storeId, const std::string& reason) {
    TakeOut(storeId).onFailedCallback(std::make_shared<Error>(reason));
}

void IAPManager::OnPurchaseFailed(const std::string& storeId, const std::string& reason) {
    const std::string text = fmt::format(
        "OnPurchaseFailed: FAIL. Product: '{}', PurchaseFailureReason: {}", storeId, reason);
    Log::Info(text);
    Fail(storeId, text);
}

void IAPManager::OnTransactionFail(const IAPPackagePtr& package, const ErrorPtr& error,
                                   bool toInvalidate) {
    const std::string storeId = StoreIdOf(package);
    if (!purchaseProcesses.contains(storeId))
        return;
    const PurchaseData purchase = TakeOut(storeId);
    if (purchase.product && std::dynamic_pointer_cast<const InvalidOperationException>(error)) {
        CreditAnew(purchase);
        return;
    }
    const std::string id =
        purchase.transaction ? purchase.transaction->Id.value_or("NULL") : "NULL";
    Note(LoggingPiority::ERROR,
         fmt::format("IAPManager::OnTransactionFail (to invalidate: {}) {}",
                     toInvalidate ? "True" : "False", error ? error->Message() : ""));
    const char* outcome =
        !toInvalidate ? "Transaction should NOT be invalidated, it should already be failed by "
                        "Orbitune"
        : purchase.transaction ? "Transaction invalidated because it failed: "
                               : "Transaction should be invalidated because it failed, but "
                                 "transaction was null!";
    Phone::Current().analytics->Error(
        Analytics::Severity::WARNING,
        fmt::format("IAPManager::OnTransactionFail - {}{}\nplayerId: {}\nexception:\n{}", outcome,
                    purchase.transaction ? id : "", PlayerSide::ProfileId(), FullText(error)));
    if (toInvalidate && purchase.transaction)
        OrbituneManager::Instance().InvalidateIAPTransaction(id, {});
    else if (purchase.product)
        OfferLater(); // the player has paid
    purchase.onFailedCallback(error);
}

// The backend credits a receipt only once, in any transaction. If it refuses one, either the
// receipt was credited before and the answer was lost, or another phone has used the transaction
// for its own receipt. A new transaction shows which.
void IAPManager::CreditAnew(PurchaseData purchase) {
    const std::string storeId = StoreIdOf(purchase.package);
    if (purchase.isCreditedAnew) {
        OrbituneManager::Instance().InvalidateIAPTransaction(purchase.transaction->Id.value_or(""),
                                                             {});
        End(purchase.package, *purchase.transaction, *purchase.product, purchase.onSuccessCallback);
        return;
    }
    purchase.isCreditedAnew = true;
    const IAPPackagePtr package = purchase.package;
    const StoreProduct product = *purchase.product;
    purchaseProcesses[storeId] = std::move(purchase);
    OrbituneManager::Instance().StartIAPTransaction(
        *package, Bind([this, storeId, product](IAPTransaction transaction) {
            const auto process = purchaseProcesses.find(storeId);
            if (process == purchaseProcesses.end())
                return;
            process->second.transaction = transaction;
            CompletePurchase(product);
        }),
        Bind([this, storeId](ErrorPtr error, bool) {
            OfferLater();
            TakeOut(storeId).onFailedCallback(error);
        }));
}

// --- Interrupted purchases

void IAPManager::OfferLater() {
    lookAgain.Later(Bind(OfferWhatWaits));
}

Task IAPManager::CheckIfThereIsAnythingToGiveToPlayer(Callback<> callback) {
    const auto isBusy = [this] { return RaceIsRunning() || !purchaseProcesses.empty(); };
    if (isStarted && PlayerProfile::Instance().IsLoaded()) {
        const auto request =
            Registry::IAPPurchaseHistoryRequestFactory().PrepareGetPlayersTransactionsRequest(
                PlayerSide::ProfileId());
        if (!isBusy())
            co_await request->Send();
        // Nothing is offered during a race or a purchase, or if the list of transactions is
        // missing: it tells what each purchase was.
        if (isBusy() || !request->IsSuccessful()) {
            OfferLater();
        } else {
            lookAgain.HasWorked();
            SortOut(request->Result());
        }
    }
    callback();
}

void IAPManager::SortOut(std::vector<IAPTransaction> started) {
    for (const IAPTransaction& transaction : started)
        if (transaction.Status == "completed")
            PurchaseHistory::Current().Completed(transaction.Id.value_or(""));
    std::erase_if(started, [](const IAPTransaction& transaction) {
        return transaction.Status.value_or("") != "started";
    });
    const auto isDated = [](const IAPTransaction& one) { return one.Created.has_value(); };
    if (std::ranges::all_of(started, isDated))
        std::ranges::stable_sort(started, [](const IAPTransaction& a, const IAPTransaction& b) {
            return *a.Created > *b.Created;
        });
    BoughtItemsButNotGiven.clear();
    const std::vector<StoreProduct> products = Phone::Current().store->Products();
    for (const StoreProduct& product : products) {
        if (!product.hasReceipt)
            continue;
        const auto transaction =
            std::ranges::find_if(started, [&product](const IAPTransaction& one) {
                return one.Properties && one.Properties->StoreId == product.id;
            });
        const auto package = ItemDatabase::Instance().GetIAPByStoreId(product.id);
        if (!package)
            continue;
        if (transaction == started.end() && !product.consumable) {
            ConfirmPendingIAP(product.id);
        } else if (transaction == started.end()) { // it was probably credited before
            Log::Info("No transaction for the pending purchase: " + product.id);
            CreditAnew({package, {}, {}, {}, product});
        } else {
            BoughtItemsButNotGiven.push_back({package, *transaction, {}, {}, product});
            started.erase(transaction);
        }
    }
    PurchaseHistory::Current().CheckIfAnyPromotionContentToGive();
    const DateTime oldest = ServerTime::UtcNow() - TimeSpan::FromDays(DAYS_TO_CLAIM);
    for (const IAPTransaction& transaction : started) {
        if (transaction.Created && *transaction.Created > oldest)
            continue;
        const std::string text =
            "IAP - Invalidating started transaction: " + transaction.Id.value_or("");
        OrbituneManager::Instance().InvalidateIAPTransaction(transaction.Id.value_or(""), {});
        Phone::Current().analytics->Error(Analytics::Severity::INFO, text);
        Note(LoggingPiority::INFO, text);
    }
}

void IAPManager::Claim(const PurchaseData& purchase, Callback<> onSuccess, ErrorCallback onFailed) {
    PurchaseData& process = purchaseProcesses[purchase.product->id] = purchase;
    process.onSuccessCallback = std::move(onSuccess);
    process.onFailedCallback = std::move(onFailed);
    CompletePurchase(*purchase.product);
    const std::string storeId = purchase.product->id;
    AfterReal(SECONDS_TO_CLAIM, Bind([this, storeId, id = purchase.transaction->Id] {
                  const auto claim = purchaseProcesses.find(storeId);
                  // The player may have started to buy the same again.
                  if (claim == purchaseProcesses.end() || !claim->second.transaction ||
                      claim->second.transaction->Id != id)
                      return;
                  OfferLater();
                  Fail(storeId, "Timeout");
              }));
}

void IAPManager::RestorePurchases(Callback<> callback) {
    if (!isStarted)
        Log::Warning("RestorePurchases FAIL. Not initialized.");
    if (isStarted)
        ShopManager::Instance().RestoreIAPPurchases(std::move(callback));
    else
        callback();
}

bool IAPManager::LastIAPMade30MinsAgoIngame() const {
    return LastIAPGameLaunchedTime &&
           GameDataManager::Instance().GetGameLaunchTime() - *LastIAPGameLaunchedTime < RECENTLY;
}

} // namespace Kwy::Shop
