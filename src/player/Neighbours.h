#pragma once

#include <string_view>

// Functions of later folders that the player's records call, each with the source that defines it.
// They do nothing while the feature is not there.
namespace Kwy::Neighbours {

void AddFansToCurrentClanGoal(int fans); // clans/ClanGoalHistory.cpp
// clans/events/ClanEventDataPlayer.cpp: in an event that still runs, so he cannot be sold.
bool RidesForClan(int cyclistId);

// rewards/PlayerDailyTasks.cpp: for daily tasks and the player's habits.
void StaminaSpent(int amount);
void RefreshTopBar(); // app/Neighbours.cpp: of the hub, where it is on the screen
// camp/CampBridge.cpp: what a building of the camp makes of something; `otherwise` without the
// building.
float CampInfluence(std::string_view name, float otherwise);

} // namespace Kwy::Neighbours
