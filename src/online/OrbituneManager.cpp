#include "online/OrbituneManager.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

namespace Kwy {

using Larkvane::Orbitune::ResourceCriteria;
using Larkvane::Orbitune::Services::Registry;

void OrbituneManager::GetIAPPackages(Success<std::vector<Entities::IAPPackage>> onSuccess,
                                     ErrorCallback onFail) {
    const auto& pack = *ResourcesInitializer;
    if (pack && pack->IAPPackages)
        onSuccess(*pack->IAPPackages);
    else
        Start(AskForPackages(std::move(onSuccess), Handled(std::move(onFail))));
}

Task OrbituneManager::AskForPackages(Success<std::vector<Entities::IAPPackage>> onSuccess,
                                     ErrorCallback onFail) {
    const auto request = Registry::IAPPackageResourceRequestFactory().PrepareGetResourcesRequest(
        std::make_shared<ResourceCriteria>());
    co_await request->Send();
    if (request->Error())
        onFail(request->Error());
    else
        onSuccess(request->Result());
}

ErrorCallback OrbituneManager::Handled(ErrorCallback onFail) {
    return Bind([this, onFail](ErrorPtr error) { HandleErrors(error, onFail); });
}

std::string OrbituneManager::GetLeaderBoardNameFromDates(DateTime startTime, DateTime endTime,
                                                         const std::string& baseName) {
    const DateFields start = startTime.Fields(), end = endTime.Fields();
    return fmt::format("{}_{}-{}-{}_to_{}-{}-{}", baseName, start.year, start.month, start.day,
                       end.year, end.month, end.day);
}

Ref<AbstractModalController> OrbituneManager::WaitingModal() {
    if (!waitingModal)
        waitingModal = ModalManager::Find<AbstractModalController>("WaitingModal");
    return waitingModal;
}

void OrbituneManager::ShowWaitingPopup(bool show) {
    const Ref<AbstractModalController> popup = WaitingModal();
    if (popup && show)
        popup->Open();
    else if (popup)
        popup->Close();
    // The lost connection says why it takes so long, so its popup stays on top.
    if (const auto message = show && noInternetConnection
                                 ? ModalManager::Find<AbstractModalController>("NoInternetModal")
                                 : nullptr;
        message && message->IsActive())
        message->object->MoveToFront();
}

bool OrbituneManager::IsShowingWaitingPopup() {
    return waitingModal && waitingModal->object->IsActive();
}

} // namespace Kwy
