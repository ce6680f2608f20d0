#include "integration/OrbituneManager.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"

namespace Kwy {

using Larkvane::Orbitune::ResourceCriteria;
using Larkvane::Orbitune::Services::Registry;

void OrbituneManager::GetIAPPackages(Callback<void(std::vector<IAPPackage>)> onSuccess,
                                     Callback<void(ErrorPtr)> onFail) {
    const auto& pack = *ResourcesInitializer;
    if (pack && pack->IAPPackages)
        onSuccess(*pack->IAPPackages);
    else
        Start(AskForPackages(std::move(onSuccess), std::move(onFail)));
}

Task OrbituneManager::AskForPackages(Callback<void(std::vector<IAPPackage>)> onSuccess,
                                     Callback<void(ErrorPtr)> onFail) {
    const auto request = Registry::IAPPackageResourceRequestFactory().PrepareGetResourcesRequest(
        std::make_shared<ResourceCriteria>());
    co_await request->Send();
    if (request->Error())
        HandleErrors(request->Error(), onFail);
    else
        onSuccess(request->Result());
}

void OrbituneManager::HandleErrors(const ErrorPtr& exception,
                                   const Callback<void(ErrorPtr)>& errorCallback) {
    Log::Error("OrbituneManager::HandleErrors - " +
               (exception ? exception->FullText() : "exception is null!"));
    errorCallback(exception);
}

} // namespace Kwy
