#include "team/UpgradeRequirements.h"

#include "data/RiderTables.h"
#include "player/ICampHandlerService.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

// A label that the camp does not know asks for nothing.
static std::string UnlessThere(const std::string& label) {
    const auto& camp = ServiceLocator::Instance().Camp;
    const bool isMissing = camp && !RunningLesson::IsMandatoryTutorialInProgress() &&
                           ((camp->IsBuilding(label) && !camp->HasBuildingLevelOrHigher(label)) ||
                            (camp->IsTech(label) && !camp->HasTechnologyLevelOrHigher(label)));
    return isMissing ? label : "";
}

// A house lets things grow until they have reached what it is worth.
static std::string MissingHouse(const std::string& type, float reached, float wished) {
    const auto& camp = ServiceLocator::Instance().Camp;
    if (!camp || camp->GetCustomInfluenceOfCurrentBuildingLevel(type, 1) > reached)
        return "";
    return UnlessThere(camp->GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(type, wished));
}

std::string MissingForTraining(float valueOfRider) {
    return MissingHouse("training_ground", valueOfRider, valueOfRider);
}

std::string MissingForPart(const BikeDataPtr& bike, BikePartType part) {
    if (!bike)
        return "";
    const int level = bike->GetCurrentUpgradeLevelOfPart(part);
    return MissingHouse("hangar", float(level), float(level + 1));
}

std::string MissingForAction(const ActionLevelStaticData& next) {
    return UnlessThere(next.RequirementBuildingOrTech);
}

} // namespace Kwy
