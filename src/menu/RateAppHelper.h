#pragma once

#include "data/Kinds.h"

// Asks the player for stars in the store when he is likely to be pleased, and never again once he
// has answered. Features report here what pleases him.
namespace Kwy::RateAppHelper {

void HandleGameplay(bool playerWon);       // a race has ended, outside the first lessons
void HandleCompetition();                  // a whole race of the career is over
void HandleCyclist(LeagueCategory league); // the player has got a rider of that league
void HandleWheelOfFortune(bool hardCurrencyReceived);

} // namespace Kwy::RateAppHelper
