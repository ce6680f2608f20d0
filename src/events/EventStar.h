#pragma once

#include "data/ClanTables.h"
#include "engine/Task.h"
#include "team/CyclistData.h"

#include <memory>
#include <vector>

// The star of a rider event: a guest in the player's team, who may join it for good.
namespace Kwy::EventStar {

// Gives the star this level of training for display and race, unless the player owns him with a
// higher one.
void TrainGuest(CyclistData& star, int trainingLevel);
// The star and four of the player's riders, never the star twice.
std::vector<int> TeamWith(const std::vector<int>& playerRiders, int starId);

// Pays the rider of a passed stage: he joins with training and a bike, or gets that level if he is
// there already. No level is ever lowered. A new bike gets `bikeNumber`. Since the rider is owed,
// this tries again until it has worked.
Task Give(int cyclistId, int trainingLevel, int bikeLevel, int bikeNumber);

} // namespace Kwy::EventStar
