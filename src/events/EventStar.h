#pragma once

#include "data/ClanTables.h"
#include "engine/Task.h"
#include "team/CyclistData.h"

#include <memory>
#include <vector>

// The star of a rider event: he rides along as a guest, and may stay for good.
namespace Kwy::EventStar {

// He is shown and rides at that level, unless the player owns him and has trained him further.
void TrainGuest(CyclistData& star, int trainingLevel);
// Four of the player's riders and the star, who is the fifth and never comes twice.
std::vector<int> TeamWith(const std::vector<int>& playerRiders, int starId);

// What a passed stage promises of him: he comes trained and with a bike, or rises to that. Nothing
// is ever lowered. The bike gets that number where he has none. Tries until it is done, since it is
// owed.
Task Give(int cyclistId, int trainingLevel, int bikeLevel, int bikeNumber);

} // namespace Kwy::EventStar
