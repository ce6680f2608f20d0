#pragma once // open to all folders

#include "modules/ModuleItem.h"
#include "sponsors/ISponsorsHandlerService.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Kwy::Sponsors {

inline constexpr const char* SPONSORS_ITEMS_PREFIX = "f_sponsor_";

// A contract as the catalogue offers it. A property that does not read throws a FormatError.
struct SponsorConfig {
    explicit SponsorConfig(const Modules::InventoryItem& item);

    std::string IdLabel, NameLocId, DescriptionLocId, DetailsLocId;
    bool IsCancelable;
    std::string BuildingRequirement; // the level of a house; "" for none
    int TimeLenghtInDays;
    Modules::BundledDataConfig LogoData;
    std::string RewardType; // what all its rewards are paid in
    std::uint32_t RewardQuantity_Instant, RewardQuantity_EverydayAlways,
        RewardQuantity_EverydayDailyTask;
    // For coming back on the next day, by how often that was done in a row. The first entry is 0.
    std::vector<std::uint32_t> RewardQuantity_DayLogin;
    ItemsCollection CancelationPrice;

    std::uint32_t RewardsForDaysInARow() const; // the sum of them
    std::uint32_t MostRewards() const;          // for somebody who never misses a day
};

// Of the catalogue's sponsors those that read, by label. The others are named in the log.
std::vector<SponsorConfigPtr> ReadSponsors(const std::vector<Modules::InventoryItemPtr>& items);

} // namespace Kwy::Sponsors
