#pragma once

#include "data/Kinds.h"

namespace Kwy {

// What the analytics hear of bikes: each part that got better, and once a day how many did.
void ReportBikeUpgrade(BikePartType part, bool fromSpeedUp);
void ReportBikesOncePerDay();

void ReportFrame(int generatedBikeId); // some of its levels are achievements

} // namespace Kwy
