#pragma once

#include "data/Kinds.h"

namespace Kwy {

// Analytics about bikes: each part that was upgraded, and once a day how many were.
void ReportBikeUpgrade(BikePartType part, bool fromSpeedUp);
void ReportBikesOncePerDay();

void ReportFrame(int generatedBikeId); // some of its levels are achievements

} // namespace Kwy
