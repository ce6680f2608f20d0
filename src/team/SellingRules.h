#pragma once

#include "team/BikeData.h"

#include <string>

namespace Kwy {

// Why the player may not sell a rider or a bike.
enum class SellingCyclistsBlockers {
    NONE,
    USED_IN_CAREER,
    CURRENTLY_TRAINED,
    HIS_BIKE_CURRENTLY_UPGRADED,
    ASSIGNED_IN_TEAMSET,
    LAST_OF_5_RIDERS,
    ASSIGNED_TO_CLUB_EVENT,
    FEATURED_CYCLIST_IN_CYCLIST_EVENT,
    BIKE_ITSELF_CURRENTLY_UPGRADED,
    BIKE_PAIRED_WITH_RIDER
};
const char* NameOf(SellingCyclistsBlockers blocker);

SellingCyclistsBlockers CanSellCyclist(int cyclistId);
SellingCyclistsBlockers CanSellBike(const BikeData& bike);
// Bikes have no item label of their own, and a later bike may get the same number. So the order
// needs a name that no later sale can have.
std::string NameOfSale(const BikeData& bike);
// True if it is sold and only the payment is missing. Then it also tells the player.
bool TellIfSold(int cyclistId);
bool TellIfSold(const BikeData& bike);
int TeamOfCyclist(int cyclistId); // the first of the player's teams with him, from 1; 0 for none
// Whether its rider is in one of the teams that the player may use, rides for his clan, or is a
// prize of the rider event.
bool IsBikeInAnyTeam(const BikeData& bike);

} // namespace Kwy
