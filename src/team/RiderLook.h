#pragma once

#include "engine/World.h"
#include "team/CyclistData.h"

namespace Kwy {

// In a jersey, with a helmet to match.
RiderColors DressedIn(const JerseyPtr& jersey);

// One of the player's riders: in the team's jersey, on a bike painted for what he does best.
RiderColors ColorsOfOwnRider(const CyclistStaticData& rider);

} // namespace Kwy
