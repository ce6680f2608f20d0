#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "backend/model/Resources.h"
#include "backend/model/Transactions.h"
#include "base/Log.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"

// What the backend has to know of purchases for money: it opens a transaction before the platform's
// store is asked to charge, credits the package when that has charged, and closes it when nothing
// comes of it.
namespace Kwy {

using Entities::IAPTransaction;
using Larkvane::Orbitune::PlatformException;
using Larkvane::Orbitune::RequestPtr;
using Larkvane::Orbitune::Services::Registry;

constexpr const char* TO_INVALIDATE = "to_invalidate";

static Task Open(RequestPtr<IAPTransaction> request,
                 OrbituneManager::Success<IAPTransaction> onSuccess,
                 Callback<void(ErrorPtr, bool)> onFail) {
    co_await request->Send();
    if (request->IsSuccessful()) {
        onSuccess(request->Result());
        co_return;
    }
    onFail(request->Error(), false); // no transaction is known that could be closed
    OrbituneManager::Instance().HandleErrors(request->Error(), {});
}

void OrbituneManager::StartIAPTransaction(const Entities::IAPPackage& package,
                                          Success<IAPTransaction> onSuccess,
                                          Callback<void(ErrorPtr, bool)> onFail) {
    const std::string store = package.Content ? package.Content->Store.value_or("") : "";
    auto& requests = store.find("google") != std::string::npos ? Registry::IAPGoogleRequestFactory()
                                                               : Registry::IAPAppleRequestFactory();
    try {
        Start(Open(requests.PrepareStartRequest(PlayerSide::ProfileId(), package.Id.value_or("")),
                   std::move(onSuccess), onFail));
    } catch (const Error& error) {
        onFail(error.Share(), true);
        HandleErrors(error.Share(), {});
    }
}

// Only a receipt that the backend calls false is refused for good. Whatever else goes wrong after
// the charge, the transaction stays open, and asking again credits the same purchase once.
static Task Credit(RequestPtr<IAPTransaction> request,
                   OrbituneManager::Success<IAPTransaction> onSuccess,
                   Callback<void(ErrorPtr, bool)> onFail) {
    co_await request->Send();
    if (request->IsSuccessful()) {
        onSuccess(request->Result());
        co_return;
    }
    const auto* refusal = dynamic_cast<const PlatformException*>(request->Error().get());
    onFail(request->Error(), refusal && refusal->StatusCode == 400);
    OrbituneManager::Instance().HandleErrors(request->Error(), {});
}

void OrbituneManager::IAPBuy(const std::string& transactionId, const StoreProduct& product,
                             const std::string& price, Success<IAPTransaction> onSuccess,
                             Callback<void(ErrorPtr, bool)> onFail) {
    try {
        Start(Credit(Registry::IAPGoogleRequestFactory().PreparePurchaseRequest(
                         transactionId, product.id, product.receipt, price),
                     std::move(onSuccess), onFail));
    } catch (const Error& error) {
        onFail(error.Share(), false);
        HandleErrors(error.Share(), {});
    }
}

static Task Close(RequestPtr<IAPTransaction> request, Callback<> callback) {
    co_await request->Send();
    if (request->IsSuccessful())
        Log::Info("InvalidateTransaction - new status: " + request->Result().Status.value_or(""));
    callback();
}

// The request of the Android store serves for transactions of all stores.
void OrbituneManager::InvalidateIAPTransaction(std::string transactionID, Callback<> callback) {
    try {
        Start(Close(Registry::IAPGoogleRequestFactory().PreparePurchaseRequest(
                        transactionID, TO_INVALIDATE, TO_INVALIDATE, TO_INVALIDATE),
                    callback));
    } catch (const Error& error) {
        HandleErrors(error.Share(), {});
        callback();
    }
}

} // namespace Kwy
