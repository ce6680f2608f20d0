#pragma once

namespace Kwy {

// A race for the clan's event, with the five whom the player has picked.
namespace ClanEventRace {
int StaminaCost();
void Launch(); // or says what is missing
} // namespace ClanEventRace

} // namespace Kwy
