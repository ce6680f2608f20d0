#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Dates.h"
#include "data/BikeTables.h"
#include "team/CyclistData.h"

#include <array>
#include <memory>

namespace Kwy {

// What a bike means for the rider who is to get one.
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
// The highest level of a part; 1 where the table has none.
int GetMaxUpgradeForPart(BikePartType part, LeagueCategory rarity);

// The effect of a skill in a row of one of the bike tables; 0 for what is no skill.
float EffectOf(const SkillSets& row, SkillSetType skillType, bool flat);

// What an upgrade to this row takes from the inventory; empty when it is free.
ItemsCollection GetUpgradePriceItemsCollection(const BikeUpgradeStaticData& upgrade);
// The part's bonus with the help of the camp's mechanics.
float GetSkillTypeBenefit(const BikeUpgradeStaticData& upgrade, SkillSetType skillType, bool flat);

// How far the parts of a bike have come, and which one is in the workshop.
struct BikeUpgradeData {
    std::array<int, BIKE_PARTS> Levels{1, 1, 1, 1, 1}; // by BikePartType
    DateTime DateOfGrantingUpgrade;                    // the end, while one is in the workshop
    BikePartType PartToBeGranted = BikePartType::FRAME;
    bool IsCurrentlyBeingUpgraded = false; // also when it only waits to be claimed

    int GetLevelOfBikePart(BikePartType part) const { // 1 for what is no part
        return int(part) >= 0 && int(part) < BIKE_PARTS ? Levels[std::size_t(part)] : 1;
    }
    int RemainingTimeInSeconds() const;
};

// One of the player's bikes.
class BikeData {
public:
    BikeData(int generatedId, BikePtr staticData, int pairedCyclistId, BikeUpgradeData upgradeData);
    BikeData(const BikeData&) = delete; // its skills hold its address
    BikeData& operator=(const BikeData&) = delete;

    const BikePtr StaticData;
    int GeneratedBikeId; // its own among the player's bikes, for good once it is stored
    int PairedCyclistId; // below 1: nobody rides it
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
    // The step that is in the workshop; none when nothing is.
    const BikeUpgradeStaticData* CurrentUpgradeStaticData() const;
    int SpeedUpPrice() const; // 0 once it only waits to be claimed

    // With its parts and all that the camp adds to bikes.
    float GetSkillTypeBenefit(SkillSetType skillType, bool flat) const;
    float GetSkillTypeBenefit(SkillSetType skillType) const; // the mean of both roads
    float GetBikeParamMax(SkillSetType skillType) const; // the same with all parts at their best

    // A bike is worth less under a rider of another speciality, unless told otherwise.
    float GetOverallValue(bool force100PercentPairingBonus) const;
    int GetOverallValueAsInt(bool force100PercentPairingBonus) const;
    int GetOverallValueFor(int cyclistId) const; // as if he rode it; in full for nobody
    float GetAverageFlatValue() const;
    float GetAverageMountainValue() const;

private:
    using PartRows = std::array<const BikeUpgradeStaticData*, BIKE_PARTS>;
    PartRows CurrentParts() const;
    float SkillWithParts(const PartRows& parts, SkillSetType skillType, bool flat) const;
    float PairingBonus() const;

    // For the rider whom the bonus was worked out for.
    mutable float pairingBonusCache = 1;
    mutable int pairingBonusCyclistId = -1;
};

} // namespace Kwy
