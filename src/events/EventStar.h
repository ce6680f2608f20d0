#pragma once

#include "data/ClanTables.h"
#include "engine/Task.h"
#include "team/CyclistData.h"

#include <memory>
#include <vector>

// The star of a rider event: he rides along as a guest, and may stay for good.
namespace Kwy::EventStar {

// Shows him, and lets him ride, at that level, unless the player owns him and has trained him
// further.
void TrainGuest(CyclistData& star, int trainingLevel);
// Four of the player's riders and the star, who is the fifth and never comes twice.
std::vector<int> TeamWith(const std::vector<int>& playerRiders, int starId);

// Pays what a passed stage has promised: he joins trained and with a bike, or is raised to that;
// nothing is ever lowered. `bikeNumber` is for a new bike. It is owed, so this tries until it is
// done.
Task Give(int cyclistId, int trainingLevel, int bikeLevel, int bikeNumber);

} // namespace Kwy::EventStar
