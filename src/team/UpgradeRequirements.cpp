#include "team/UpgradeRequirements.h"

#include "base/Find.h"
#include "data/RiderTables.h"
#include "player/ICampHandlerService.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "team/ActionsLevelingManager.h"
#include "team/TrainingManager.h"

namespace Kwy {

constexpr int ALWAYS_ENOUGH = 1000; // bikes as a whole have no level

int UpgradeRequirementsData::GetCurrentValue(const CyclistData* rider) const {
    const auto& camp = ServiceLocator::Instance().Camp;
    switch (RequirementTypeValue) {
    case RequirementType::BUILDING:
        return camp && camp->HasBuildingLevelOrHigher(TargetId);
    case RequirementType::TECHNOLOGY:
        return camp && camp->HasTechnologyLevelOrHigher(TargetId);
    case RequirementType::TRAINING_LEVEL:
        return TrainingManager::Instance().FindHighestTrainingLevel();
    case RequirementType::BIKE_LEVEL:
    case RequirementType::BIKE_LEVEL_AND_QUANTITY:
        return ALWAYS_ENOUGH;
    case RequirementType::ACTIONS_LEVEL:
        return ActionsLevelingManager::Instance().FindLowestUpgradeLevel();
    case RequirementType::PERSONAL_TRAINING_LEVEL: {
        const TrainingBenefitsPtr trained = rider ? rider->TrainingData() : nullptr;
        return trained ? trained->CardLevel : 0;
    }
    case RequirementType::PERSONAL_BIKE_LEVEL:
        return rider ? ALWAYS_ENOUGH : 0;
    case RequirementType::SILVER_RIDER_LEVEL_AND_QUANTITY:
        return TrainingManager::Instance().FindAmountOfCyclistsWithTrainingLevel(
            LeagueCategory::SILVER, TargetValueParam);
    case RequirementType::GOLD_RIDER_LEVEL_AND_QUANTITY:
        return TrainingManager::Instance().FindAmountOfCyclistsWithTrainingLevel(
            LeagueCategory::GOLD, TargetValueParam);
    case RequirementType::PLAYER_XP_LEVEL:
        return PlayerState().Level();
    case RequirementType::SINGLE_ACTION_LEVEL:
        return ActionsLevelingManager::Instance().FindHighestUpgradeLevel();
    case RequirementType::BOOSTERS_LEVEL:
        break;
    }
    return 0;
}

const UpgradeRequirementsData*
UpgradeRequirementsListData::FirstMissing(const CyclistData* rider) const {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return nullptr;
    return FindWhere(RequirementsList, [rider](const UpgradeRequirementsData& one) {
        return !one.IsRequirementMet(rider);
    });
}

// The level of a building limits how far things can be improved. If no level of it is enough, it is
// no requirement.
static UpgradeRequirementsListData LargerHouse(const std::string& type, float reached,
                                               float wished) {
    const auto& camp = ServiceLocator::Instance().Camp;
    if (!camp || camp->GetCustomInfluenceOfCurrentBuildingLevel(type, 1) > reached)
        return {};
    const std::string house = camp->GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(type, wished);
    if (house.empty())
        return {};
    return {{{RequirementType::BUILDING, 1, -1, house}}};
}

UpgradeRequirementsListData RequirementsOfTraining(float valueOfRider) {
    return LargerHouse("training_ground", valueOfRider, valueOfRider);
}

UpgradeRequirementsListData RequirementsOfPart(const BikeDataPtr& bike, BikePartType part) {
    if (!bike)
        return {};
    const int level = bike->GetCurrentUpgradeLevelOfPart(part);
    return LargerHouse("hangar", float(level), float(level + 1));
}

// If the camp does not know the label, nothing is required.
UpgradeRequirementsListData RequirementsOfAction(const ActionLevelStaticData& next) {
    const std::string& label = next.RequirementBuildingOrTech;
    const auto& camp = ServiceLocator::Instance().Camp;
    if (camp && camp->IsBuilding(label))
        return {{{RequirementType::BUILDING, 1, -1, label}}};
    if (camp && camp->IsTech(label))
        return {{{RequirementType::TECHNOLOGY, 1, -1, label}}};
    return {};
}

} // namespace Kwy
