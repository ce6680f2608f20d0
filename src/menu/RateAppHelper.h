#pragma once

#include "data/Kinds.h"

// Asks the player for stars in the store when he is likely to be pleased, and never again once he
// has answered. Features report here what pleases him.
namespace Kwy::RateAppHelper {

void HandleGameplay(bool playerWon);       // a race has ended, outside the first lessons
void HandleCompetition();                  // one of the career is finished
void HandleCyclist(LeagueCategory league); // he has got a rider of that league
void HandleWheelOfFortune(bool hardCurrencyReceived);

} // namespace Kwy::RateAppHelper
