#pragma once

#include "engine/Geometry.h"
#include "modules/ModuleItem.h"
#include "player/ICampHandlerService.h"

#include <string>
#include <vector>

// The camp has no design table of its own. Each level of a building or a technology is an item of
// the catalogue, whose properties describe it.
namespace Kwy::CampBuilder {

using Modules::InventoryItemPtr;

inline constexpr const char *CAMP_BUILDINGS_ITEMS_PREFIX = "camp_b_",
                            *CAMP_TECHNOLOGIES_ITEMS_PREFIX = "camp_t_",
                            *CAMP_WORKERS_ITEMS_PREFIX = "camp_w_";
// The types of buildings.
inline constexpr const char *CAMP_BIKE_MARKET_TYPE = "hall", *CAMP_ACADEMY_TYPE = "barracks",
                            *CAMP_STRATEGY_TYPE = "garage",
                            *CAMP_VELODROME_TYPE = "training_ground",
                            *CAMP_MERCH_SHOP_TYPE = "march_shop", *CAMP_HANGAR_TYPE = "hangar",
                            *CAMP_SCOUT_TYPE = "utilities", *CAMP_CLUB_HOUSE_TYPE = "club_lounge";

// One level of a building or a technology. The constructor may throw an Error.
struct UpgradableEntityConfig {
    explicit UpgradableEntityConfig(InventoryItemPtr item);

    std::string Category; // the tree of a technology
    std::string IdLabel;
    std::string Type;   // the same for all levels of a building or a technology
    std::string TierId; // of a technology; "0" if it has none
    int Level;
    Vector2 Pos;                          // of a building in the street
    std::vector<std::string> BranchUnder; // the types of the technologies before it in the tree
    int RequiredXPLevel;
    std::string NameLocId, DescriptionLocId, UnlockFeature;
    Modules::BundledDataConfig Visual;
    Price UnlockPrice;                  // empty, or one currency
    ItemsCollection Requirements;       // levels of the camp, by label; a higher one is enough, too
    ItemsCollection RewardForUpgrading; // shown in its popup
    ItemsCollection RewardForUpgrading_Invisible;
    float CustomInfluenceParam; // the strength of the building's own effect at this level
    bool HasPassiveEffects;
    InventoryItemPtr item;

    ItemsCollection AllRewards() const;
    bool IsTechnology() const { return IdLabel.starts_with(CAMP_TECHNOLOGIES_ITEMS_PREFIX); }
    std::uint32_t GetUpgradeTime() const;         // seconds
    Price GetUpgradeCost() const;                 // empty for a level that can't be built
    Price GetUpgradeFullSpeedupCost() const;      // the price for skipping all of its time
    ItemsCollection GetRatesOfProduction() const; // the goods of a building, and the amount of each
    std::string GetUpgradedBy() const;            // the label of the builder; "" if it needs none
    bool IsProducer() const { return item->GetProducerConfig() != nullptr; }
};

// A builder. A level may name the builder that it needs, and a builder works on one level at a
// time.
struct WorkerConfig {
    InventoryItemPtr InventoryItem;
};
using WorkerConfigPtr = std::shared_ptr<const WorkerConfig>;

// The effect of one item that a level brings, from the item's properties: "0.05" for 5%.
namespace InventoryHelper {
std::string GetBenefitEffectAsString(const std::string& itemName, InventoryItemPtr item = nullptr);
float GetBenefitEffectAsFloat_Single(const std::string& itemName);
int GetBenefitEffectAsInt_Single(const std::string& itemName); // rounded up
// The effect of all such items that the player owns.
float GetBenefitEffectAsFloat(const std::string& itemName);
int GetBenefitEffectAsInt(const std::string& itemName);
} // namespace InventoryHelper

// The levels that can be read, in rising order. The log names the others.
std::vector<UpgradableEntityConfigPtr> ReadConfigs(const std::vector<InventoryItemPtr>& items);

} // namespace Kwy::CampBuilder
