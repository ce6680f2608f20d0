#pragma once

#include "team/BikeData.h"

#include <string>
#include <vector>

namespace Kwy {

struct ActionLevelStaticData;

enum class RequirementType {
    BUILDING,
    TECHNOLOGY,
    TRAINING_LEVEL,
    BIKE_LEVEL,
    ACTIONS_LEVEL,
    BOOSTERS_LEVEL,
    PERSONAL_TRAINING_LEVEL,
    PERSONAL_BIKE_LEVEL,
    BIKE_LEVEL_AND_QUANTITY,
    SILVER_RIDER_LEVEL_AND_QUANTITY,
    GOLD_RIDER_LEVEL_AND_QUANTITY,
    PLAYER_XP_LEVEL,
    SINGLE_ACTION_LEVEL
};

// One thing that the player must have before he can improve a rider, a part or an action.
struct UpgradeRequirementsData {
    RequirementType RequirementTypeValue = RequirementType::BUILDING;
    int TargetValue = 1;       // the value that the current one must reach
    int TargetValueParam = -1; // for kinds with QUANTITY: the level that each needs; otherwise -1
    std::string TargetId;      // the label of a building's or a technology's level

    bool IsOfCamp() const { return RequirementTypeValue <= RequirementType::TECHNOLOGY; }
    // Requirements whose names begin with PERSONAL are about this rider.
    int GetCurrentValue(const CyclistData* rider = nullptr) const;
    bool IsRequirementMet(const CyclistData* rider = nullptr) const {
        return GetCurrentValue(rider) >= TargetValue;
    }
};

struct UpgradeRequirementsListData {
    std::vector<UpgradeRequirementsData> RequirementsList;

    // None if nothing is missing, and during the first lessons.
    const UpgradeRequirementsData* FirstMissing(const CyclistData* rider = nullptr) const;
    bool AreAllRequirementsMet(const CyclistData* rider = nullptr) const {
        return !FirstMissing(rider);
    }
};

// The requirements of the next step.
UpgradeRequirementsListData RequirementsOfTraining(float valueOfRider); // without his bike
UpgradeRequirementsListData RequirementsOfPart(const BikeDataPtr& bike, BikePartType part);
UpgradeRequirementsListData RequirementsOfAction(const ActionLevelStaticData& next);

} // namespace Kwy
