#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Dates.h"
#include "data/BikeTables.h"
#include "team/CyclistData.h"

#include <array>
#include <memory>

namespace Kwy {

// What tapping a bike's card would do for the rider who is to get a bike.
enum class BikeCardState {
    NONE,
    NOT_ASSIGNED,
    ASSIGNED_AVAILABLE_TO_CHANGE,
    ASSIGNED_BLOCKED,
    CURRENTLY_USED_BY_SELECTED_RIDER_POSSIBLE_TO_REMOVE,
    CURRENTLY_USED_BY_SELECTED_RIDER_BLOCKED
};

// The row of the design table for a part at a level; none beyond the last one.
const BikeUpgradeStaticData* GetUpgradeDataOfSpecificLevel(BikePartType part, int level,
                                                           LeagueCategory rarity);
// The highest level of a part; 1 if the table has none.
int GetMaxUpgradeForPart(BikePartType part, LeagueCategory rarity);

// The effect of a skill in a row of one of the bike tables; 0 for a value that is no skill.
float EffectOf(const SkillSets& row, SkillSetType skillType, bool flat);

// The items that an upgrade to this row costs; empty if it is free.
ItemsCollection GetUpgradePriceItemsCollection(const BikeUpgradeStaticData& upgrade);
// The part's bonus, with what the camp's mechanics add.
float GetSkillTypeBenefit(const BikeUpgradeStaticData& upgrade, SkillSetType skillType, bool flat);

// The levels of a bike's parts, and the part that is being upgraded.
struct BikeUpgradeData {
    std::array<int, BIKE_PARTS> Levels{1, 1, 1, 1, 1}; // by BikePartType
    DateTime DateOfGrantingUpgrade;                    // when the running upgrade ends
    BikePartType PartToBeGranted = BikePartType::FRAME;
    bool IsCurrentlyBeingUpgraded = false; // also while it only has to be claimed

    int GetLevelOfBikePart(BikePartType part) const { // 1 for a value that is no part
        return int(part) >= 0 && int(part) < BIKE_PARTS ? Levels[std::size_t(part)] : 1;
    }
    int RemainingTimeInSeconds() const;
};

// One of the player's bikes, or a new one on the card of an offer, a pack or the market.
class BikeData {
public:
    BikeData(int generatedId, BikePtr staticData, int pairedCyclistId, BikeUpgradeData upgradeData);
    BikeData(const BikeData&) = delete; // its skills hold its address
    BikeData& operator=(const BikeData&) = delete;

    const BikePtr StaticData;
    int GeneratedBikeId; // unique among the player's bikes; fixed once it is stored
    int PairedCyclistId; // below 1: the bike has no rider
    BikeUpgradeData UpgradeData;

    CyclistSkillsSetData SkillWithTraining_Paceline, SkillWithTraining_Slipstream,
        SkillWithTraining_Train_Escape, SkillWithTraining_Sprint, SkillWithTraining_Catch,
        SkillWithTraining_Await_Supplies;

    int GetGeneratedId() const { return GeneratedBikeId; }
    int GetBikeId() const { return StaticData->Id; }
    int GetCurrentUpgradeLevelOfPart(BikePartType part) const {
        return UpgradeData.GetLevelOfBikePart(part);
    }
    bool AreAllUpgradesOfPartDone(BikePartType part) const;
    bool AreAllUpgradesDone() const;
    // The level that is being made; none if no upgrade runs.
    const BikeUpgradeStaticData* CurrentUpgradeStaticData() const;
    int SpeedUpPrice() const; // 0 if it only has to be claimed

    // With its parts and all that the camp adds to bikes.
    float GetSkillTypeBenefit(SkillSetType skillType, bool flat) const;
    float GetSkillTypeBenefit(SkillSetType skillType) const; // the mean of flat and mountain
    // The same with all parts at full level, but of the camp only its mechanics count.
    float GetBikeParamMax(SkillSetType skillType) const;

    // A bike counts less under a rider of another speciality, unless the bonus is forced to 100%.
    float GetOverallValue(bool force100PercentPairingBonus) const;
    int GetOverallValueAsInt(bool force100PercentPairingBonus) const;
    int GetOverallValueFor(int cyclistId) const; // as if he rode it; in full for an id below 1
    float GetAverageFlatValue() const;
    float GetAverageMountainValue() const;

private:
    using PartRows = std::array<const BikeUpgradeStaticData*, BIKE_PARTS>;
    PartRows CurrentParts() const;
    float SkillWithParts(const PartRows& parts, SkillSetType skillType, bool flat) const;
    float PairingBonus() const;

    // The bonus, and the rider for whom it was calculated.
    mutable float pairingBonusCache = 1;
    mutable int pairingBonusCyclistId = -1;
};

} // namespace Kwy
