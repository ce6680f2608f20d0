#pragma once

#include "data/RiderTables.h"

#include <memory>
#include <string>

namespace Kwy {

struct BikeStaticData : SkillSets {
    std::string Label; // of its item in the inventory
    int Id = 0;
    LeagueCategory Rarity = LeagueCategory::ANY;
    CyclistType Speciality = CyclistType::UNKNOWN;
    std::string BikeNameLocId;
    int Cost_SoftCurrency = 0, Cost_HardCurrency = 0;
    bool AvailableInShop = false;
    std::string ImageName, ImageBundle, IconName, IconBundle;
    float Weight = 0;
};
using BikePtr = std::shared_ptr<BikeStaticData>;

// What a part of a bike gains at a level, and what the step to it costs.
struct BikeUpgradeStaticData : SkillSets {
    BikePartType Type = BikePartType::PEDAL;
    LeagueCategory Rarity = LeagueCategory::ANY;
    int Level = 0;
    int TimeInSeconds = 0;
    std::string Price_BikePart;
    int Price_BikePartAmount = 0;
    int Price_SoftCurrency = 0;
    float SpeedUpPrice_HardCurrency = 1;
};

// What clan members may ask each other for.
struct BikePartMarketData {
    std::string bikePart_orbituneLabel;
    int ammountOfElementsInRequest = 0;
    int costOfRequest = 0;
};

} // namespace Kwy
