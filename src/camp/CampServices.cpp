#include "camp/CampServices.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"
#include "team/SpeedUpFactors.h"

namespace Kwy::CampBuilder {

namespace {

// The backend treats trainings, buildings and technologies all as upgrades, so they share these
// requests.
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
    void SpeedUpUpgrade(const ItemUpgrade& upgrade, DateTime now,
                        Callback<void(ItemUpgradeTransaction)> callback,
                        ErrorCallback errorCallback) override {
        const Price price =
            upgrade.UpgradePrice
                ? UpgradeHelper::GetUpgradeSpeedupCost(
                      *upgrade.UpgradePrice, UpgradeHelper::GetUpgradeTimeLeft(upgrade, now))
                : Price();
        OrbituneManager::Instance().SpeedUpTraining(
            upgrade, price, callback,
            CampHelper::AdjustCallback(errorCallback, "Error when speeding up upgrade"));
    }
    void FinishUpgrade(const ItemUpgrade& upgrade, Callback<void(ItemUpgradeTransaction)> callback,
                       ErrorCallback errorCallback) override {
        OrbituneManager::Instance().FinishTraining(
            upgrade, callback,
            CampHelper::AdjustCallback(errorCallback, "Error when finishing upgrade"));
    }
};

class ProducersService_Orbitune : public IProducersService {
public:
    void ClaimProducedItems(const std::string& producerLabel, Callback<void(Inventory)> callback,
                            ErrorCallback errorCallback) override {
        using Larkvane::Orbitune::Services::Registry;
        SendRequest<Inventory>(
            [&] {
                return Registry::InventoryRequestFactory().PrepareRefreshInventoryRequest(
                    PlayerSide::ProfileId(), {producerLabel});
            },
            callback, errorCallback);
    }
    void GetProducersState(Callback<void(std::vector<ProducerState>)> callback,
                           ErrorCallback errorCallback) override {
        using Larkvane::Orbitune::Services::Registry;
        SendRequest<std::vector<ProducerState>>(
            [] {
                return Registry::RefillAndProducerStatusRequestFactory()
                    .PrepareGetPlayersTransactionsRequest(PlayerSide::ProfileId());
            },
            callback,
            CampHelper::AdjustCallback(errorCallback, "Error when getting producers state"));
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

void CampHelper::HandleLog(Modules::Severity severity, const std::string& message,
                           const ErrorPtr& error) {
    const std::string text = message + " - exception: " + FullText(error);
    if (severity == Modules::Severity::ERRORS)
        Log::Error(text);
    else if (severity == Modules::Severity::WARNINGS)
        Log::Warning(text);
    else if (severity == Modules::Severity::INFO)
        Log::Info(text);
    if (Gr::Instance().Exists(typeid(IGameBridge)))
        Bridge().ShowErrorPopup();
}

ErrorCallback CampHelper::AdjustCallback(ErrorCallback callback, std::string description) {
    return App::Current().Runner().Bind([callback, description](ErrorPtr error) {
        HandleLog(Modules::Severity::ERRORS, description + " - Server answer error", error);
        callback(error);
    });
}

std::uint32_t UpgradeHelper::GetUpgradeTimeLeft(const ItemUpgrade& upgrade, DateTime now) {
    return std::uint32_t(std::max<std::int64_t>(0, Cut((upgrade.EndDate - now).TotalSeconds())));
}

Price UpgradeHelper::GetUpgradeSpeedupCost(const Larkvane::Orbitune::Entities::UpgradePrice& price,
                                           std::uint32_t secondsLeft) {
    Price cost;
    if (!price.BaseSpeedupPrice)
        return cost;
    const std::int64_t factor =
        secondsLeft > 0 ? SpeedUpFactors::Current->Multiplier(float(secondsLeft)) : 0;
    for (const auto& [currency, base] : *price.BaseSpeedupPrice)
        cost[currency] = std::uint32_t(Nearest(float(std::int64_t(base) * factor)));
    return cost;
}

} // namespace Kwy::CampBuilder
