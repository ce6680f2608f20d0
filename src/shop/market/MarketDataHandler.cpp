#include "shop/market/MarketDataHandler.h"

#include "base/Log.h"
#include "data/GameDataManager.h"
#include "shop/market/MarketBuilding.h"
#include "shop/packs/Chance.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

static float ChanceOf(const MarketStaticData& row, LeagueCategory rarity) {
    const auto chance = row.RarityProbabilities.find(rarity);
    return chance == row.RarityProbabilities.end() ? 0 : chance->second;
}

const MarketStaticData* MarketDataHandler::GetMarketConfig(MarketType marketType, int level) const {
    if (level < 0)
        level = MarketBuilding(marketType).Level();
    const GameDataManager& data = GameDataManager::Instance();
    const std::vector<MarketStaticData>& rows = marketType == MarketType::BIKE
                                                    ? data.BikeMarketProbabilities
                                                    : data.RiderMarketProbabilities;
    const auto row = std::ranges::find_if(rows, [level](const MarketStaticData& candidate) {
        return candidate.MarketLevel == level;
    });
    if (row != rows.end())
        return &*row;
    Log::Error(fmt::format("Market config not found - {} - level: {}",
                           marketType == MarketType::BIKE ? "BIKE" : "RIDER", level));
    return nullptr;
}

std::string MarketDataHandler::GetBestRarityToGet(MarketType marketType, int level) const {
    return RarityName(GetBestRarityToGetEnum(marketType, level));
}

LeagueCategory MarketDataHandler::GetBestRarityToGetEnum(MarketType marketType, int level) const {
    return SelectRarity(GetMarketConfig(marketType, level), MIN_VALUE);
}

LeagueCategory MarketDataHandler::SelectRarity(const MarketStaticData* marketConfig,
                                               float randomValue) const {
    if (marketConfig) {
        float total = 0;
        for (int rarity = int(LeagueCategory::MASTER); rarity > int(LeagueCategory::BRONZE);
             --rarity) {
            total += ChanceOf(*marketConfig, LeagueCategory(rarity));
            if (randomValue <= total)
                return LeagueCategory(rarity);
        }
    }
    return LeagueCategory::BRONZE; // the share that the other rarities leave
}

float MarketDataHandler::GetBestRarityProbability(MarketType marketType, int level) const {
    const MarketStaticData* row = GetMarketConfig(marketType, level);
    return row ? ChanceOf(*row, SelectRarity(row, MIN_VALUE)) : 0;
}

float MarketDataHandler::GetSpecialityLackingMostProbability(MarketType marketType,
                                                             int level) const {
    const MarketStaticData* row = GetMarketConfig(marketType, level);
    return row ? row->SpecialityProbability_LeastRepresented : 0;
}

CyclistType MarketDataHandler::SelectSpeciality(const MarketStaticData* marketConfig,
                                                float randomValue, CyclistType mostRepresented,
                                                CyclistType leastRepresented) const {
    if (!marketConfig)
        return mostRepresented;
    const float surprise = marketConfig->SpecialityProbability_RandomExceptMostRepresented;
    if (randomValue <= surprise)
        return GetRandomType(mostRepresented);
    if (randomValue <= surprise + marketConfig->SpecialityProbability_LeastRepresented)
        return leastRepresented;
    return mostRepresented;
}

CyclistType MarketDataHandler::GetRandomType(CyclistType exclude) {
    return Chance::Current().Choice(GetAllTypes(exclude));
}

std::vector<CyclistType> MarketDataHandler::GetAllTypes(CyclistType exclude) {
    std::vector<CyclistType> types{CyclistType::SPRINTER,   CyclistType::BAROUDEUR,
                                   CyclistType::ROULEUR,    CyclistType::CLIMBER,
                                   CyclistType::PUNCHER,    CyclistType::TIME_TRIALIST,
                                   CyclistType::DOMESTIQUE, CyclistType::THE_LEAD_OUT_MAN};
    std::erase(types, exclude);
    return types;
}

} // namespace Kwy
