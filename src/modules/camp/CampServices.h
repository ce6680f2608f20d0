#pragma once

#include "modules/camp/CampConfig.h"
#include "modules/camp/IGameBridge.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

using Larkvane::Orbitune::Entities::ItemUpgrade;

// What the backend does for the camp. Each operation calls back once, in a later frame; an order
// that got no answer keeps its id, so it is paid once.
class IUpgradeService {
public:
    virtual ~IUpgradeService() = default;
    virtual void GetOngoingUpgrades(Callback<void(std::vector<ItemUpgrade>)> callback,
                                    ErrorCallback errorCallback) = 0;
    virtual void StartUpgrade(const UpgradableEntityConfig& config,
                              Callback<void(ItemUpgrade)> callback,
                              ErrorCallback errorCallback) = 0;
    // For at most that much; for nothing once its time is over.
    virtual void SpeedUpOrFinishUpgrade(const ItemUpgrade& upgrade, const Price& price,
                                        Callback<> callback, ErrorCallback errorCallback) = 0;
};

class IProducersService {
public:
    virtual ~IProducersService() = default;
    virtual void ClaimProducedItems(const std::string& producerLabel, Callback<> callback,
                                    ErrorCallback errorCallback) = 0;
};

void AddBackendServices(); // to the camp's registry
void AddServices();        // all that the registry holds: these, the game and the popups

bool HasMeansFor(const Price& price);
bool CanPay(const Price& price); // else a popup says what is missing

namespace UpgradeHelper {
std::uint32_t GetUpgradeTimeLeft(const ItemUpgrade& upgrade, DateTime now); // whole seconds
// What ending the wait now costs, by currency; nothing once it is over.
Price GetUpgradeSpeedupCost(const ItemUpgrade& upgrade, std::uint32_t secondsLeft);
} // namespace UpgradeHelper

} // namespace Kwy::CampBuilder
