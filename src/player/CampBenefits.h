#pragma once

#include "data/Kinds.h"

#include <string>

namespace Kwy {

// What the buildings and technologies of the player's camp add to his team. Each benefit is a thing
// in his inventory, worth its "benefitValue" for each one that he holds; 0 for what he has not.
float GetBenefitEffectAsFloat(const std::string& itemName);
int GetBenefitEffectAsInt(const std::string& itemName); // rounded up
float GetFansMultiplierBuildingEffect();
float GetRiderSpecialityTechnologyEffect(CyclistType speciality, SkillSetType skillType,
                                         bool forFlat);
float GetRiderSpecialityTechnologyEffectOnStamina(CyclistType speciality);

} // namespace Kwy
