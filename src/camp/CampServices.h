#pragma once

#include "camp/CampConfig.h"
#include "camp/IGameBridge.h"
#include "data/NameHelpers.h"
#include "modules/ModuleLog.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

using Larkvane::Orbitune::Entities::Inventory;
using Larkvane::Orbitune::Entities::ItemUpgrade;
using Larkvane::Orbitune::Entities::ItemUpgradeTransaction;
using ProducerState = Larkvane::Orbitune::Entities::RefillAndProducersStatusTransaction;

// The camp's requests to the backend. Each operation calls back once, in a later frame. An order
// without an answer keeps its id, so it is paid once.
class IUpgradeService {
public:
    virtual ~IUpgradeService() = default;
    virtual void GetOngoingUpgrades(Callback<void(std::vector<ItemUpgrade>)> callback,
                                    ErrorCallback errorCallback) = 0;
    virtual void StartUpgrade(const UpgradableEntityConfig& config,
                              Callback<void(ItemUpgrade)> callback,
                              ErrorCallback errorCallback) = 0;
    // Ends the upgrade early for `price` at most, or for nothing once its time is over.
    virtual void SpeedUpOrFinishUpgrade(const ItemUpgrade& upgrade, const Price& price,
                                        Callback<> callback, ErrorCallback errorCallback) = 0;
    // The two orders on their own: to pay for an early end, and to claim a finished upgrade.
    virtual void SpeedUpUpgrade(const ItemUpgrade& upgrade, DateTime now,
                                Callback<void(ItemUpgradeTransaction)> callback,
                                ErrorCallback errorCallback) = 0;
    virtual void FinishUpgrade(const ItemUpgrade& upgrade,
                               Callback<void(ItemUpgradeTransaction)> callback,
                               ErrorCallback errorCallback) = 0;
};

class IProducersService {
public:
    virtual ~IProducersService() = default;
    // The callback gets the player's whole inventory.
    virtual void ClaimProducedItems(const std::string& producerLabel,
                                    Callback<void(Inventory)> callback,
                                    ErrorCallback errorCallback) = 0;
    // What the player's buildings have produced so far.
    virtual void GetProducersState(Callback<void(std::vector<ProducerState>)> callback,
                                   ErrorCallback errorCallback) = 0;
};

void AddBackendServices(); // to the registry of the camp
void AddServices(); // adds all services of the camp: these, the bridge to the game, and the popups

bool HasMeansFor(const Price& price);
bool CanPay(const Price& price); // otherwise a popup says what is missing

// Logs a failed order of the camp, and shows the popup for it.
namespace CampHelper {
void HandleLog(Modules::Severity severity, const std::string& message, const ErrorPtr& error);
// Adds the reporting of a failure, with a description of the order, to a callback.
ErrorCallback AdjustCallback(ErrorCallback callback, std::string description);
} // namespace CampHelper

namespace UpgradeHelper {
std::uint32_t GetUpgradeTimeLeft(const ItemUpgrade& upgrade, DateTime now); // whole seconds
// The price of ending the upgrade now, by currency; 0 once its time is over.
Price GetUpgradeSpeedupCost(const Larkvane::Orbitune::Entities::UpgradePrice& price,
                            std::uint32_t secondsLeft);
using Helpers::GetTimeLeftString;
} // namespace UpgradeHelper

} // namespace Kwy::CampBuilder
