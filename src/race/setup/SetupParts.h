#pragma once

#include "race/engine/RaceSetup.h"

namespace Kwy {

// What setups have in common, as the tables and the player's records have it now. From the main
// thread only.
StartingTeam EnterTeam(const std::shared_ptr<TeamData>& team);
RaceTables CurrentRaceTables();
PlayerRaceEffects CurrentPlayerEffects(); // of his upgrades and his camp

// Until the second season is unlocked, the career's first races spare the player the wilder plots.
bool AreSpecialScenariosAllowed(int competitionId, int lastUnlockedSeason);

} // namespace Kwy
