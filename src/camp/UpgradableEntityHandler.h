#pragma once

#include "camp/CampServices.h"
#include "engine/Task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

class CampDataHandler;

// One building or one technology: all its levels, how far the player has come, and the work
// on the next one. It is updated in place, so views can keep it.
//
// Each change is ordered from the backend, and then the whole camp is read again: what the backend
// says is what is shown. Meanwhile it waits, and takes no other order.
class UpgradableEntityHandler : public Tracked,
                                public std::enable_shared_from_this<UpgradableEntityHandler> {
public:
    UpgradableEntityHandler(CampDataHandler& camp, std::vector<UpgradableEntityConfigPtr> levels);

    const std::string& GetType() const { return levels.front()->Type; }
    bool IsTechnology() const { return levels.front()->IsTechnology(); }
    int GetLevel() const; // 0: the player does not have it
    int GetMaxLevel() const { return levels.back()->Level; }
    // The level that the player has; if he has none, the lowest.
    const UpgradableEntityConfigPtr& GetConfig() const;
    UpgradableEntityConfigPtr GetNextConfig() const; // none if he has the highest

    bool IsCurrentlyUpgrading() const { return upgrade.has_value(); }
    bool IsCurrentlyUpgradedBy(const Modules::InventoryItem& worker) const;
    bool IsWaitingForClaim() const; // the upgrade is finished
    TimeSpan GetTimeLeft() const;
    float GetProgress() const; // of the running upgrade, 0 to 1
    Price GetSpeedupCost() const;
    bool IsWaitingForServerResponse() const { return isWaiting; }

    // Goods are produced once in each interval, and wait until the player collects them.
    bool AreProducedItemsReady() const;

    // Each returns whether the order was sent. If the player can't pay, a popup says so.
    bool StartUpgrade();
    bool SpeedupUpgrade(); // or claims it for nothing once its time is over
    bool ClaimProducedItems();

private:
    friend class CampDataHandler;
    void Setup(int ownedLevel, std::optional<ItemUpgrade> running);

    void Order(Task order, const char* name);
    Task Carry(std::shared_ptr<UpgradableEntityHandler> self, std::shared_ptr<CampDataHandler> all,
               Task order, std::string name);
    Task Start(UpgradableEntityConfigPtr next);
    Task End(UpgradableEntityConfigPtr next, Price price);
    Task Claim();
    std::string Family() const { return IsTechnology() ? "Technologies" : "Buildings"; }
    void ReportStart(const UpgradableEntityConfig& next) const;
    void ReportEnd(const UpgradableEntityConfig& next, int cost, int secondsLeft) const;

    Ref<CampDataHandler> camp;
    const std::vector<UpgradableEntityConfigPtr> levels; // in rising order
    std::size_t owned = 0;                               // how many of them the player has
    std::optional<ItemUpgrade> upgrade;
    bool isWaiting = false;
};

} // namespace Kwy::CampBuilder
