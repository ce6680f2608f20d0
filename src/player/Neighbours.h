#pragma once

#include <string_view>

// Functions of later folders that the player's records call, each with the source that defines it.
// They do nothing while the feature is not there.
namespace Kwy::Neighbours {

void AddFansToCurrentClanGoal(int fans); // clans/ClanGoalHistory.cpp
// clans/events/ClanEventDataPlayer.cpp: the rider takes part in a clan event that still runs, so he
// cannot be sold.
bool RidesForClan(int cyclistId);

// rewards/PlayerDailyTasks.cpp: counts it for daily tasks and for the player's habits.
void StaminaSpent(int amount);
void RefreshTopBar(); // app/Neighbours.cpp: of the hub, if it is on the screen
// camp/CampBridge.cpp: the effect of a building of the camp, or `otherwise` without the building.
float CampInfluence(std::string_view name, float otherwise);

} // namespace Kwy::Neighbours
