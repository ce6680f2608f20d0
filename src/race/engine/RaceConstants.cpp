#include "race/engine/RaceConstants.h"

#include <algorithm>

namespace Kwy {

RaceConstants::RaceConstants(const RaceSetup& setup) {
    const RaceBalance& balance = *setup.Tables.Balance;
    const WeatherConfigStaticData weather =
        setup.Weather ? *setup.Weather : WeatherConfigStaticData();
    WeatherImpactOnVelocity = std::clamp(0.2f * weather.SpeedInfluence, -0.2f, 0.2f);
    WeatherImpactOnEnergy = weather.StaminaInfluence;
    HarderToRideInHowSmallGroups = balance.HARDER_TO_RIDE_GROUP_QUANTITY;
    MaxCyclistSkillRating = balance.MAX_CYCLIST_SKILL_RATING;
    GenericEnergyModifier = std::max(balance.ENERGY_CONSUMATION_MODIFIER, 0.05f);

    const auto regeneration = [this](MapRoadType type) -> float& {
        return EnergyRegeneration[std::size_t(type)];
    };
    EnergyRegeneration.fill(float(balance.ENERGY_REGENERATION_MODIFIER_FLAT));
    regeneration(MapRoadType::LIGHT_ASC) = float(balance.ENERGY_REGENERATION_MODIFIER_LIGHT_ASC);
    regeneration(MapRoadType::HARD_ASC) = float(balance.ENERGY_REGENERATION_MODIFIER_HARD_ASC);
    regeneration(MapRoadType::LIGHT_DESC) = float(balance.ENERGY_REGENERATION_MODIFIER_LIGHT_DESC);
    regeneration(MapRoadType::HARD_DESC) = float(balance.ENERGY_REGENERATION_MODIFIER_HARD_DESC);
}

} // namespace Kwy
