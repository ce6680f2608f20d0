#include "modules/camp/CampServices.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Numbers.h"
#include "integration/OrbituneManager.h"
#include "integration/PlayerSide.h"
#include "integration/SendRequest.h"
#include "team/SpeedUpFactors.h"

namespace Kwy::CampBuilder {

using Larkvane::Orbitune::Entities::Inventory;
using Larkvane::Orbitune::Entities::ItemUpgradeTransaction;

namespace {

// Trainings, bikes and houses are all upgrades of the backend, so one way of asking serves them.
class UpgradeService_Orbitune : public IUpgradeService {
public:
    void GetOngoingUpgrades(Callback<void(std::vector<ItemUpgrade>)> callback,
                            ErrorCallback errorCallback) override {
        OrbituneManager::Instance().GetRunningTrainings(callback, errorCallback);
    }
    void StartUpgrade(const UpgradableEntityConfig& config, Callback<void(ItemUpgrade)> callback,
                      ErrorCallback errorCallback) override {
        OrbituneManager::Instance().StartTraining(*config.item->item, 0, callback, errorCallback);
    }
    void SpeedUpOrFinishUpgrade(const ItemUpgrade& upgrade, const Price& price, Callback<> callback,
                                ErrorCallback errorCallback) override {
        OrbituneManager& backend = OrbituneManager::Instance();
        backend.SpeedUpTraining(upgrade, price,
                                backend.Bind([callback](ItemUpgradeTransaction) { callback(); }),
                                errorCallback);
    }
};

class ProducersService_Orbitune : public IProducersService {
public:
    void ClaimProducedItems(const std::string& producerLabel, Callback<> callback,
                            ErrorCallback errorCallback) override {
        using Larkvane::Orbitune::Services::Registry;
        SendRequest<Inventory>(
            [&] {
                return Registry::InventoryRequestFactory().PrepareRefreshInventoryRequest(
                    PlayerSide::ProfileId(), {producerLabel});
            },
            OrbituneManager::Instance().Bind([callback](Inventory) { callback(); }), errorCallback);
    }
};

} // namespace

void AddBackendServices() {
    Gr::Add<IUpgradeService>(std::make_shared<UpgradeService_Orbitune>());
    Gr::Add<IProducersService>(std::make_shared<ProducersService_Orbitune>());
}

static const std::string* FindMissing(const Price& price) {
    for (const auto& [label, due] : price)
        if (std::int64_t(Bridge().GetAmountOfPlayerItemsByLabel(label)) < std::int64_t(due))
            return &label;
    return nullptr;
}

bool HasMeansFor(const Price& price) {
    return !FindMissing(price);
}

bool CanPay(const Price& price) {
    const std::string* missing = FindMissing(price);
    if (missing)
        Bridge().ShowNotEnoughFundsPopup(*missing);
    return !missing;
}

std::uint32_t UpgradeHelper::GetUpgradeTimeLeft(const ItemUpgrade& upgrade, DateTime now) {
    return std::uint32_t(std::max<std::int64_t>(0, Cut((upgrade.EndDate - now).TotalSeconds())));
}

Price UpgradeHelper::GetUpgradeSpeedupCost(const ItemUpgrade& upgrade, std::uint32_t secondsLeft) {
    Price cost;
    if (!upgrade.UpgradePrice || !upgrade.UpgradePrice->BaseSpeedupPrice)
        return cost;
    const std::int64_t factor =
        secondsLeft > 0 ? SpeedUpFactors::Current->Multiplier(float(secondsLeft)) : 0;
    for (const auto& [currency, base] : *upgrade.UpgradePrice->BaseSpeedupPrice)
        cost[currency] = std::uint32_t(Nearest(float(std::int64_t(base) * factor)));
    return cost;
}

} // namespace Kwy::CampBuilder
