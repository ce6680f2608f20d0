#pragma once

#include "camp/UpgradableEntityHandler.h"
#include "player/ICampHandlerService.h"
#include "runtime/TryAgain.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// The whole camp: its levels from the catalogue, and one handler for each building and each
// technology. The game asks it what the player may do, and its views display it.
class CampDataHandler : public ICampHandlerService,
                        public Tracked,
                        public std::enable_shared_from_this<CampDataHandler> {
public:
    using HandlerPtr = std::shared_ptr<UpgradableEntityHandler>;

    // Uses data that the game has loaded already. Running upgrades follow a little later.
    void InitializeCampData();
    Event<> StateChanged; // raised after each read, also after a failed one

    const Handlers& GetBuildings() const { return buildings; }
    const Handlers& GetTechnologies() const { return technologies; }
    Handlers GetTechnologies(bool playersOnly) const;      // those that the player has, or all
    HandlerPtr GetBuilding(const std::string& type) const; // none for an unknown type
    HandlerPtr GetTechnology(const std::string& type) const;
    HandlerPtr GetOngoingBuildingUpgrade() const; // builders work on one building at a time

    // Reads the camp again if the last attempt has failed. Orders do this first. Throws a
    // FailedAnswer.
    Task BeSure();
    Task LookAgain(); // reads it in any case; never throws, and keeps the old data if that fails
    // Call this when an order has ended: a read that began before may not include it.
    void OrderEnded() { ++ordersEnded; }

    bool IsBuilding(const std::string& label) const override;
    bool IsTech(const std::string& label) const override;
    UpgradableEntityConfigPtr GetBuildingConfig(const std::string& label) const override;
    InventoryItemPtr GetBuildingAsRequirement(const std::string& label) const override;
    bool HasBuildingLevelOrHigher(const std::string& label) const override;
    bool PlayerOwnEntityAtLevelOrHigher(const std::string& type, int level) const override;
    bool HasTechnologyLevelOrHigher(const std::string& label) const override;
    int GetAmountOfTechnologiesToClaim() const override;
    std::string GetNameLocId(const std::string& label) const override;
    int GetLevel(const std::string& label) const override;
    void LoadImage(Ref<Image> image, const std::string& label, bool setNativeSize) override;
    std::string UnlocksTechTierId(const std::string& label) const override;
    Handlers GetOngoingBuildingsUpgrades() const override;
    Handlers GetOngoingTechUpgrades() const override;
    void ReloadCamp(Callback<> callback) override;
    float GetCustomInfluenceOfCurrentBuildingLevel(const std::string& type,
                                                   float otherwise) const override;
    float GetCustomInfluenceOfMaxBuildingLevel(const std::string& type) const override;
    std::string GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(const std::string& type,
                                                                float value) const override;
    bool IsBuildingUnlocked(const std::string& type) const override;
    int PlayerOwnedBuildingLevel(const std::string& type) const override;
    int GetBuildingRequiredXPLevel(const std::string& type) const override;
    void UnlockBuilding(const std::string& type, Callback<> callback,
                        ErrorCallback errorCallback) override;

    UpgradableEntityConfigPtr GetConfigFromLabel(const std::string& label) const;
    // The next higher and the next lower level of the same building or technology, if any.
    UpgradableEntityConfigPtr GetNextConfig(const UpgradableEntityConfig& config) const {
        return Neighbour(config, 1);
    }
    UpgradableEntityConfigPtr GetPreviousConfig(const UpgradableEntityConfig& config) const {
        return Neighbour(config, -1);
    }

    // The builder for buildings, the builder for technologies, and how many of each are working.
    // None if no level needs a builder.
    WorkerConfigPtr GetBuildingsWorker() const { return FindWorker(buildingLevels); }
    WorkerConfigPtr GetTechnologyWorker() const { return FindWorker(technologyLevels); }
    int GetAmountOfUsedBuildingsWorkers() const { return AmountOfWorkersUsed(buildings); }
    int GetAmountOfUsedTechnologyWorkers() const { return AmountOfWorkersUsed(technologies); }
    // Whether the player has a builder who is not working on a building.
    bool IsWorkerAvailable(const InventoryItemPtr& worker) const;
    WorkerConfigPtr GetWorker(const std::string& label) const;

private:
    using Configs = std::vector<UpgradableEntityConfigPtr>;
    UpgradableEntityConfigPtr Neighbour(const UpgradableEntityConfig& config, int offset) const;
    WorkerConfigPtr FindWorker(const Configs& configs) const;
    static int AmountOfWorkersUsed(const Handlers& handlers);
    Handlers MakeHandlers(const Configs& configs);
    void UpdateCampState(const std::vector<ItemUpgrade>& running);
    void SettleWork();
    void OweMissingBenefits();
    void AddMissingHouses();
    Task ReadAll();
    Task Reload(std::shared_ptr<CampDataHandler> self, Callback<> callback);

    Configs buildingLevels, technologyLevels; // in rising order
    std::vector<WorkerConfigPtr> workers;
    Handlers buildings, technologies;
    bool isInDoubt = false, askedForHouses = false;
    int ordersEnded = 0;
    TryAgain tryAgain;
};

// The camp of the current player; none before he has logged in.
std::shared_ptr<CampDataHandler> TheCamp();

} // namespace Kwy::CampBuilder
