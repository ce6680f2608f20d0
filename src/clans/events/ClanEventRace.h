#pragma once

namespace Kwy {

// A race in the clan's event, with the team that the player has picked.
namespace ClanEventRace {
int StaminaCost();
void Launch(); // or tells the player that he lacks stamina
} // namespace ClanEventRace

} // namespace Kwy
