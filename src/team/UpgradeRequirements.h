#pragma once

#include "team/BikeData.h"

#include <string>

namespace Kwy {

struct ActionLevelStaticData;

// The house or technology that the camp must have before a rider, a part or an action gets any
// better, as `ShowRequirement` takes it. "" where nothing is missing, and in the lessons of the
// start.
std::string MissingForTraining(float valueOfRider); // his own, without his bike
std::string MissingForPart(const BikeDataPtr& bike, BikePartType part);
std::string MissingForAction(const ActionLevelStaticData& next);

} // namespace Kwy
