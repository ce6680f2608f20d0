#pragma once

#include "camp/CampServices.h"
#include "engine/Task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

class CampDataHandler;

// One house or one line of technologies: all its levels, how far the player has come, and the work
// on the next one. It is updated in place, so views can keep it.
//
// Each change is ordered from the backend, and then the whole camp is read again: what the backend
// says is what is shown. Meanwhile it waits, and takes no other order.
class UpgradableEntityHandler : public Tracked,
                                public std::enable_shared_from_this<UpgradableEntityHandler> {
public:
    UpgradableEntityHandler(CampDataHandler& camp, std::vector<UpgradableEntityConfigPtr> levels)
        : camp(&camp), levels(std::move(levels)) {}

    const std::string& GetType() const { return levels.front()->Type; }
    bool IsTechnology() const { return levels.front()->IsTechnology(); }
    int GetLevel() const; // 0: he has none of it
    int GetMaxLevel() const { return levels.back()->Level; }
    // The level that he has, else the lowest.
    const UpgradableEntityConfigPtr& GetConfig() const;
    UpgradableEntityConfigPtr GetNextConfig() const; // none at the highest

    bool IsCurrentlyUpgrading() const { return upgrade.has_value(); }
    bool IsCurrentlyUpgradedBy(const Modules::InventoryItem& worker) const;
    bool IsWaitingForClaim() const; // the work is over
    TimeSpan GetTimeLeft() const;
    float GetProgress() const; // of the work, 0 to 1
    Price GetSpeedupCost() const;
    bool IsWaitingForServerResponse() const { return isWaiting; }

    // Goods are made whole intervals at a time, and wait until somebody takes them.
    bool AreProducedItemsReady() const;

    // Each gives whether it was ordered; without the means a popup says so.
    bool StartUpgrade();
    bool SpeedupUpgrade(); // or claim it, for nothing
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
    const std::vector<UpgradableEntityConfigPtr> levels; // from the lowest
    std::size_t owned = 0;                               // how many of them
    std::optional<ItemUpgrade> upgrade;
    bool isWaiting = false;
};

} // namespace Kwy::CampBuilder
