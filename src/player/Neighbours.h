#pragma once

#include <string_view>

// What the player's records tell features that lie above them. Where a feature is not there yet,
// nothing happens.
namespace Kwy::Neighbours {

void AddFansToCurrentClanGoal(int fans);
bool RidesForClan(int cyclistId); // in an event that still runs, so he cannot be sold

void StaminaSpent(int amount); // for daily tasks and the player's habits
void RefreshTopBar();          // of the hub, where it is on the screen
// What a building of the camp makes of something; `otherwise` without the building.
float CampInfluence(std::string_view name, float otherwise);

} // namespace Kwy::Neighbours
