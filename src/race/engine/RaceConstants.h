#pragma once

#include "data/StageMaps.h"
#include "race/engine/RaceSetup.h"

#include <array>

namespace Kwy {

// What weather and balance give each step of a race, worked out once from its setup.
struct RaceConstants {
    explicit RaceConstants(const RaceSetup& setup);

    float WeatherImpactOnVelocity, WeatherImpactOnEnergy;
    int HarderToRideInHowSmallGroups; // in smaller ones a rider may feel more wind
    float MaxCyclistSkillRating;
    float GenericEnergyModifier;
    std::array<float, MAP_ROAD_TYPES> EnergyRegeneration; // in the peloton, by the road
};

} // namespace Kwy
