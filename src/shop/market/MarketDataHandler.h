#pragma once

#include "data/RiderTables.h"

#include <string>
#include <vector>

namespace Kwy {

// The offers of the two markets for each level of their building. A level below 0 stands for the
// one that the player's building has.
class IMarketDataHandler {
public:
    virtual ~IMarketDataHandler() = default;

    virtual float GetMinProbabilityValue() const = 0; // the smallest random number
    // None for a level without a row, which is also logged as an error.
    virtual const MarketStaticData* GetMarketConfig(MarketType marketType, int level) const = 0;

    virtual std::string GetBestRarityToGet(MarketType marketType, int level) const = 0; // localized
    virtual LeagueCategory GetBestRarityToGetEnum(MarketType marketType, int level) const = 0;
    virtual LeagueCategory SelectRarity(const MarketStaticData* marketConfig,
                                        float randomValue) const = 0;
    virtual float GetBestRarityProbability(MarketType marketType, int level) const = 0; // 0 to 1
    virtual float GetSpecialityLackingMostProbability(MarketType marketType, int level) const = 0;
    virtual CyclistType SelectSpeciality(const MarketStaticData* marketConfig, float randomValue,
                                         CyclistType mostRepresented,
                                         CyclistType leastRepresented) const = 0;
};

class MarketDataHandler : public IMarketDataHandler {
public:
    static constexpr float MIN_VALUE = 0.00001f;

    float GetMinProbabilityValue() const override { return MIN_VALUE; }
    const MarketStaticData* GetMarketConfig(MarketType marketType, int level) const override;
    std::string GetBestRarityToGet(MarketType marketType, int level) const override;
    LeagueCategory GetBestRarityToGetEnum(MarketType marketType, int level) const override;
    LeagueCategory SelectRarity(const MarketStaticData* marketConfig,
                                float randomValue) const override;
    float GetBestRarityProbability(MarketType marketType, int level) const override;
    float GetSpecialityLackingMostProbability(MarketType marketType, int level) const override;
    CyclistType SelectSpeciality(const MarketStaticData* marketConfig, float randomValue,
                                 CyclistType mostRepresented,
                                 CyclistType leastRepresented) const override;

    static CyclistType GetRandomType(CyclistType exclude);
    static std::vector<CyclistType> GetAllTypes(CyclistType exclude);
};

} // namespace Kwy
