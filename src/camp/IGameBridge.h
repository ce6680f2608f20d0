#pragma once

#include "backend/model/Transactions.h"
#include "modules/GameBridge.h"
#include "modules/Messages.h"
#include "modules/ModuleRegistry.h"

#include <string>
#include <vector>

namespace Kwy {
class Picture;
}

namespace Kwy::CampBuilder {

using Larkvane::Orbitune::Entities::ItemUpgrade;
using Modules::InventoryItemPtr;

// What the camp needs from the rest of the game. The camp's registry has the only bridge, and with
// it a dispatcher and a queue for messages.
class IGameBridge : public Modules::GameBridge {
public:
    virtual int GetPlayerXPLevel() const = 0;
    virtual bool IsMandatoryTutorialOngoing() const = 0;

    // Opens the screens that belong to buildings.
    virtual void GoToGameMainScreen() = 0;
    virtual void GoToGameSponsorsScreen() = 0;
    virtual void GoToGameUpgradesScreen_Training() = 0;
    virtual void GoToGameUpgradesScreen_Bikes() = 0;
    virtual void GoToGameUpgradesScreen_Actions() = 0;
    virtual void GoToGameUpgradesScreen_Technology() = 0;
    virtual void GoToGameClubsScreen() = 0;
    virtual void GoToGameShop_RiderMarket() = 0;
    virtual void GoToGameShop_BikeMarket() = 0;
    virtual bool HasScreenBehind(const std::string& buildingType) const = 0;
    virtual void RefreshUpgradesScreen() = 0;

    // The number of things that wait on these screens.
    virtual int GetAmountOfTechnologiesToClaim() const = 0;
    virtual int GetAmountOfTrainingsToClaim() const = 0;
    virtual int GetAmountOfBikeUpgradesToClaim() const = 0;
    virtual int GetAmountOfActionUpgradesToClaim() const = 0;
    virtual int GetAmountOfTrainingsSlotsNotUsed() const = 0;
    virtual int GetAmountOfBikeUpgradesSlotsNotUsed() const = 0;
    virtual int GetAmountOfActionUpgradesSlotsNotUsed() const = 0;
    virtual int GetAmountOfTechnologiesSlotsNotUsed() const = 0;
    virtual int GetAmountOfSponsorsToSign() const = 0;
    virtual bool CheckIfNotEnoughUpgradeSlotsToShow() = 0; // true if no slot is free: a popup opens

    // The effects of a building's level in other features.
    virtual int GetActionMaximumLevelForStrategyBuildingAt(int buildingLevel) const = 0;
    virtual int GetSponsorsMaximumSlotsForMerchShopBuildingAt(int buildingLevel) const = 0;
    // For the markets: the best rarity that they offer. Chances are from 0 to 1.
    virtual std::string GetRiderMarketBestRarity(int buildingLevel) const = 0;
    virtual std::string GetBikeMarketBestRarity(int buildingLevel) const = 0;
    virtual float GetRiderMarketBestRarityChance(int buildingLevel) const = 0;
    virtual float GetBikeMarketBestRarityChance(int buildingLevel) const = 0;
    virtual float GetRiderMarketLackingSpecialityChance(int buildingLevel) const = 0;
    virtual float GetBikeMarketLackingSpecialityChance(int buildingLevel) const = 0;
    // For goods with qualities: the best quality, -1 if there is none, and its chance as a text.
    virtual int GetMaxProductionLevelIfAny(const std::string& buildingType, int buildingLevel,
                                           const std::string& itemLabel) const = 0;
    virtual std::string GetMaxLevelChanceIfAny(const std::string& buildingType, int buildingLevel,
                                               const std::string& itemLabel) const = 0;
    // The building's level that the player's team already needs. For players of versions without
    // the camp.
    virtual int GetLevelInUse(const std::string& buildingType) const = 0;

    virtual void ShowErrorPopup() = 0;
    virtual void ShowNotEnoughFundsPopup(const std::string& missingLabel) = 0;
    virtual void ShowWaitingForServer(bool show) = 0;
    virtual void RescheduleNotifications() = 0;

    virtual bool IsBuildingUnlocked(const std::string& type) const = 0;
    virtual void UnlockBuilding(const std::string& type, Callback<> callback,
                                ErrorCallback errorCallback) = 0;
    // When the goods of a building can be collected next.
    virtual DateTime GetProductionCollectionTime(const std::string& type,
                                                 TimeSpan interval) const = 0;
    virtual void SetProductionCollectionTime(const std::string& type, DateTime time) = 0;

    // The player's items.
    virtual int GetAmountOfPlayerItemsByLabel(const std::string& label) const = 0;
    virtual void GetPlayerInventory(Callback<> callback, ErrorCallback errorCallback) = 0;
    virtual void RemoveLocally(const Price& price) = 0; // until the backend has sent the amounts
    virtual void PurchaseItemByIAP(const std::string& iapLabel, Callback<> callback,
                                   ErrorCallback errorCallback) = 0;

    virtual std::string GetLocalizedString(const std::string& id) const = 0;
    virtual void LoadPicture(const Modules::BundledDataConfig& visual,
                             Callback<void(std::shared_ptr<const Picture>)> callback) = 0;
};

struct CampModule; // never created: it only identifies the registry of the camp
using Gr = Modules::Gr<CampModule>;

inline IGameBridge& Bridge() {
    return *Gr::Get<IGameBridge>();
}

} // namespace Kwy::CampBuilder
