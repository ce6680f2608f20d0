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
    // Pays at most `price`, and nothing once its time is over.
    virtual void SpeedUpOrFinishUpgrade(const ItemUpgrade& upgrade, const Price& price,
                                        Callback<> callback, ErrorCallback errorCallback) = 0;
    // The two orders behind it: to pay for an early end, and to take work that is over.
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
    // Gives all that he has then.
    virtual void ClaimProducedItems(const std::string& producerLabel,
                                    Callback<void(Inventory)> callback,
                                    ErrorCallback errorCallback) = 0;
    // What his producers have done so far.
    virtual void GetProducersState(Callback<void(std::vector<ProducerState>)> callback,
                                   ErrorCallback errorCallback) = 0;
};

void AddBackendServices(); // to the camp's registry
void AddServices();        // all that the registry holds: these, the game and the popups

bool HasMeansFor(const Price& price);
bool CanPay(const Price& price); // else a popup says what is missing

// What went wrong with an order of the camp: a line in the log, and the popup for it.
namespace CampHelper {
void HandleLog(Modules::Severity severity, const std::string& message, const ErrorPtr& error);
// Reports a failure, by what was tried, before the caller hears of it.
ErrorCallback AdjustCallback(ErrorCallback callback, std::string description);
} // namespace CampHelper

namespace UpgradeHelper {
std::uint32_t GetUpgradeTimeLeft(const ItemUpgrade& upgrade, DateTime now); // whole seconds
// What ending the wait now costs, by currency; nothing once it is over.
Price GetUpgradeSpeedupCost(const Larkvane::Orbitune::Entities::UpgradePrice& price,
                            std::uint32_t secondsLeft);
using Helpers::GetTimeLeftString;
} // namespace UpgradeHelper

} // namespace Kwy::CampBuilder
