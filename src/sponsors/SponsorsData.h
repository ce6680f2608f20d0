#pragma once // open to all folders

#include "modules/ModuleItem.h"
#include "sponsors/ISponsorsHandlerService.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Kwy::Sponsors {

inline constexpr const char* SPONSORS_ITEMS_PREFIX = "f_sponsor_";

// A contract that the catalogue offers. A property that can't be read throws a FormatError.
struct SponsorConfig {
    explicit SponsorConfig(const Modules::InventoryItem& item);

    std::string IdLabel, NameLocId, DescriptionLocId, DetailsLocId;
    bool IsCancelable;
    std::string BuildingRequirement; // the label of a building's level; "" for none
    int TimeLenghtInDays;
    Modules::BundledDataConfig LogoData;
    std::string RewardType; // the currency of all its rewards
    std::uint32_t RewardQuantity_Instant, RewardQuantity_EverydayAlways,
        RewardQuantity_EverydayDailyTask;
    // Extra rewards for coming back on the next day. The index is how many times in a row the
    // player has done so before. The first entry is 0.
    std::vector<std::uint32_t> RewardQuantity_DayLogin;
    ItemsCollection CancelationPrice;

    std::uint32_t RewardsForDaysInARow() const; // their sum
    std::uint32_t MostRewards() const;          // about what a player gets who plays every day
};

// The sponsors of the catalogue that can be read, by label. The log names the others.
std::vector<SponsorConfigPtr> ReadSponsors(const std::vector<Modules::InventoryItemPtr>& items);

} // namespace Kwy::Sponsors
