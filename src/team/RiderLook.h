#pragma once

#include "engine/World.h"
#include "team/CyclistData.h"

namespace Kwy {

// The colours of a rider in that jersey, with a matching helmet.
RiderColors DressedIn(const JerseyPtr& jersey);

// The colours of one of the player's riders: in the team's jersey, on a bike painted in the colour
// of his speciality.
RiderColors ColorsOfOwnRider(const CyclistStaticData& rider);

} // namespace Kwy
