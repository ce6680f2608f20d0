#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/model/Errors.h"
#include "backend/model/Transactions.h"
#include "base/Ids.h"
#include "base/PerRun.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <map>
#include <set>

// Trainings, and the settings of the game. The catalogue that came at the start gives items and
// settings inside the call; only without it is the backend asked for them.
namespace Kwy {

using Larkvane::Orbitune::Criteria;
using Larkvane::Orbitune::HttpException;
using Larkvane::Orbitune::IllegalAccessException;
using Larkvane::Orbitune::RequestAbortedException;
using Larkvane::Orbitune::ResourceCriteria;
using Larkvane::Orbitune::Services::Registry;
using Larkvane::Orbitune::Services::UpgradeOrder;

template <typename T>
static std::vector<T> WithLabel(const std::vector<T>& resources, const std::string& piece) {
    std::vector<T> found;
    for (const T& resource : resources)
        if (resource.Label && resource.Label->find(piece) != std::string::npos)
            found.push_back(resource);
    return found;
}

static std::shared_ptr<ResourceCriteria> SearchLabel(const std::string& piece) {
    auto criteria = std::make_shared<ResourceCriteria>();
    criteria->SetFieldSearch(Larkvane::Orbitune::ResourceFields::Label, piece);
    return criteria;
}

static Task LoadItems(std::string piece, Callback<void(std::vector<Entities::Item>)> onSuccess,
                      ErrorCallback onFail) {
    std::vector<Entities::Item> items;
    std::set<std::string> labels;
    for (bool isThereMore = true; isThereMore;) {
        const auto criteria = SearchLabel(piece);
        criteria->Offset = std::uint32_t(items.size());
        criteria->Limit = Globals::MAX_ENTITIES_IN_ONE_REQUEST;
        const auto request =
            Registry::ItemResourceRequestFactory().PrepareGetResourcesRequest(criteria);
        co_await request->Send();
        if (!request->IsSuccessful()) {
            OrbituneManager::Instance().HandleErrors(request->Error(), onFail);
            co_return;
        }
        // A backend that ignores the offset would send the same page for ever.
        const std::vector<Entities::Item>& page = request->Result();
        const std::size_t before = labels.size();
        for (const Entities::Item& item : page)
            if (labels.insert(item.Label.value_or("")).second)
                items.push_back(item);
        isThereMore = page.size() >= Globals::MAX_ENTITIES_IN_ONE_REQUEST && labels.size() > before;
    }
    onSuccess(std::move(items));
}

void OrbituneManager::LoadTrainingStaticData(std::string itemNamePrefix,
                                             Success<std::vector<Entities::Item>> onSuccess,
                                             ErrorCallback onFail) {
    const auto& pack = *ResourcesInitializer;
    if (pack && pack->Items)
        onSuccess(WithLabel(*pack->Items, itemNamePrefix));
    else
        Start(LoadItems(std::move(itemNamePrefix), std::move(onSuccess), std::move(onFail)));
}

// The ids of orders without an answer, by item and rider. If the answer was lost, the next tap
// sends the same id again, so the player never pays twice.
static const PerRun<std::map<std::string, std::string>> openOrders;

// The end of a session and a cancelled request say nothing about the order, nor does a 404: an
// answer that was promised for later is gone after a restart of the backend.
static bool IsAnswered(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const HttpException*>(error.get());
    return answer && answer->StatusCode >= 400 && answer->StatusCode < 500 &&
           answer->StatusCode != 404 && !IsA<IllegalAccessException>(error) &&
           !IsA<RequestAbortedException>(error);
}

void OrbituneManager::StartTraining(const Entities::Item& targetItem, int cyclistId,
                                    Success<Entities::ItemUpgrade> onSuccess,
                                    ErrorCallback onFail) {
    UpgradeOrder order;
    order.ProfileId = PlayerSide::ProfileId();
    order.ItemLabel = targetItem.Label;
    if (targetItem.Content && targetItem.Content->UpgradePrices &&
        !targetItem.Content->UpgradePrices->empty())
        order.UpgradePrice = targetItem.Content->UpgradePrices->front();
    const std::string name = fmt::format("{} for {}", order.ItemLabel.value_or(""), cyclistId);
    std::string& id = (*openOrders)[name];
    if (id.empty())
        id = NewId();
    SendRequest<Entities::ItemUpgrade>(
        [&] { return Registry::ItemUpgradeRequestFactory().PrepareStartUpgradeRequest(order, id); },
        Bind([name, onSuccess](Entities::ItemUpgrade upgrade) {
            openOrders->erase(name);
            onSuccess(std::move(upgrade));
        }),
        Bind([name, onFail](ErrorPtr error) {
            if (IsAnswered(error))
                openOrders->erase(name);
            onFail(error);
        }));
}

void OrbituneManager::FinishTraining(const Entities::ItemUpgrade& upgradedItem,
                                     Success<Entities::ItemUpgradeTransaction> onSuccess,
                                     ErrorCallback onFail) {
    SendRequest<Entities::ItemUpgradeTransaction>(
        [&] {
            return Registry::ItemUpgradeRequestFactory().PrepareFinishUpgradeRequest(
                upgradedItem.Id.value_or(""));
        },
        std::move(onSuccess), std::move(onFail));
}

void OrbituneManager::GetRunningTrainings(Success<std::vector<Entities::ItemUpgrade>> onSuccess,
                                          ErrorCallback onFail) {
    const auto criteria = std::make_shared<Criteria>();
    criteria->SetFieldFilter(Entities::ItemUpgradeFields::ProfileId, PlayerSide::ProfileId());
    SendRequest<std::vector<Entities::ItemUpgrade>>(
        [&] {
            return Registry::ItemUpgradeRequestFactory().PrepareGetOngoingItemUpgradesRequest(
                criteria);
        },
        std::move(onSuccess), std::move(onFail));
}

void OrbituneManager::SpeedUpTraining(const Entities::ItemUpgrade& upgradedItem,
                                      const Entities::Price& speedupFee,
                                      Success<Entities::ItemUpgradeTransaction> onSuccess,
                                      ErrorCallback onFail) {
    SendRequest<Entities::ItemUpgradeTransaction>(
        [&] {
            return Registry::ItemUpgradeRequestFactory().PrepareSpeedupUpgradeRequest(
                upgradedItem.Id.value_or(""), speedupFee);
        },
        std::move(onSuccess), std::move(onFail));
}

void OrbituneManager::GetSettingsByName(std::string settingsName,
                                        Success<std::vector<Entities::Setting>> onSuccess,
                                        ErrorCallback onFail) {
    const auto& pack = *ResourcesInitializer;
    if (pack && pack->Settings)
        onSuccess(WithLabel(*pack->Settings, settingsName));
    else
        SendRequest<std::vector<Entities::Setting>>(
            [&] {
                return Registry::SettingResourceRequestFactory().PrepareGetResourcesRequest(
                    SearchLabel(settingsName));
            },
            std::move(onSuccess), std::move(onFail));
}

void OrbituneManager::GetTrainingSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                          ErrorCallback onFail) {
    GetSettingsByName(TRAINING_SETTINGS_NAME, std::move(onSuccess), std::move(onFail));
}
void OrbituneManager::GetAdsPlayerTypesSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                                ErrorCallback onFail) {
    GetSettingsByName(ADS_PLAYER_TYPES_SETTINGS_NAME, std::move(onSuccess), std::move(onFail));
}
void OrbituneManager::GetTutorialRewardsSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                                 ErrorCallback onFail) {
    GetSettingsByName(TUTORIAL_REWARDS_SETTINGS_NAME, std::move(onSuccess), std::move(onFail));
}
void OrbituneManager::GetClubSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                      ErrorCallback onFail) {
    GetSettingsByName(CLUB_SETTINGS_NAME, std::move(onSuccess), std::move(onFail));
}
void OrbituneManager::GetAdditionalLoginSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                                 ErrorCallback onFail) {
    GetSettingsByName(ADDITIONAL_LOGIN_SETTINGS_NAME, std::move(onSuccess), std::move(onFail));
}

} // namespace Kwy
