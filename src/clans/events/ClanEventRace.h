#pragma once

namespace Kwy {

// A race in the clan's event, with the team that the player has picked.
namespace ClanEventRace {
int StaminaCost();
void Launch(); // or tells the player what is missing
} // namespace ClanEventRace

} // namespace Kwy
