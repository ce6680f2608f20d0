#pragma once

#include "engine/Geometry.h"
#include "modules/ModuleItem.h"
#include "player/ICampHandlerService.h"

#include <string>
#include <vector>

// The camp has no design table of its own: each level of a house or of a technology is a thing of
// the catalogue, and its properties say all that there is to know.
namespace Kwy::CampBuilder {

using Modules::InventoryItemPtr;

inline constexpr const char *CAMP_BUILDINGS_ITEMS_PREFIX = "camp_b_",
                            *CAMP_TECHNOLOGIES_ITEMS_PREFIX = "camp_t_",
                            *CAMP_WORKERS_ITEMS_PREFIX = "camp_w_";
// The types of the houses.
inline constexpr const char *CAMP_BIKE_MARKET_TYPE = "hall", *CAMP_ACADEMY_TYPE = "barracks",
                            *CAMP_STRATEGY_TYPE = "garage",
                            *CAMP_VELODROME_TYPE = "training_ground",
                            *CAMP_MERCH_SHOP_TYPE = "march_shop", *CAMP_HANGAR_TYPE = "hangar",
                            *CAMP_SCOUT_TYPE = "utilities", *CAMP_CLUB_HOUSE_TYPE = "club_lounge";

// One level of a house or of a technology. A property that does not read throws a FormatError.
struct UpgradableEntityConfig {
    explicit UpgradableEntityConfig(InventoryItemPtr item);

    std::string Category; // of a technology: the tree that it belongs to
    std::string IdLabel;
    std::string Type;   // all levels of one house or technology share it
    std::string TierId; // of a technology; "0" without
    int Level;
    Vector2 Pos;                          // of a house, in its street
    std::vector<std::string> BranchUnder; // types of the technologies that come before
    int RequiredXPLevel;
    std::string NameLocId, DescriptionLocId, UnlockFeature;
    Modules::BundledDataConfig Visual;
    Price UnlockPrice;                  // empty, or one currency
    ItemsCollection Requirements;       // by label; those of the camp at that level or higher
    ItemsCollection RewardForUpgrading; // shown in its popup
    ItemsCollection RewardForUpgrading_Invisible;
    float CustomInfluenceParam; // what the level is worth for what its house does
    bool HasPassiveEffects;
    InventoryItemPtr item;

    ItemsCollection AllRewards() const;
    bool IsTechnology() const { return IdLabel.starts_with(CAMP_TECHNOLOGIES_ITEMS_PREFIX); }
    std::uint32_t GetUpgradeTime() const;         // seconds
    Price GetUpgradeCost() const;                 // empty: there is no way to this level
    Price GetUpgradeFullSpeedupCost() const;      // to skip all of its time
    ItemsCollection GetRatesOfProduction() const; // what its goods are, and how many at a time
    std::string GetUpgradedBy() const; // the label of a builder; "" where nobody is asked for
    bool IsProducer() const { return item->GetProducerConfig() != nullptr; }
};

// A builder. A level names the one who works on it, one level at a time.
struct WorkerConfig {
    InventoryItemPtr InventoryItem;
};
using WorkerConfigPtr = std::shared_ptr<const WorkerConfig>;

// What one thing that a level brings is worth, as its entry of the catalogue says: "0.05" for 5%.
namespace InventoryHelper {
std::string GetBenefitEffectAsString(const std::string& itemName, InventoryItemPtr item = nullptr);
float GetBenefitEffectAsFloat_Single(const std::string& itemName);
int GetBenefitEffectAsInt_Single(const std::string& itemName); // rounded up
// All of them that the player owns.
float GetBenefitEffectAsFloat(const std::string& itemName);
int GetBenefitEffectAsInt(const std::string& itemName);
} // namespace InventoryHelper

// Of the catalogue's things those that read, by level. The others are named in the log.
std::vector<UpgradableEntityConfigPtr> ReadConfigs(const std::vector<InventoryItemPtr>& items);

} // namespace Kwy::CampBuilder
