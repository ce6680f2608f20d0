#pragma once

#include "player/OwedRewards.h"

#include <string>

namespace Kwy {
struct HeadToHeadMatchData;
struct HeadToHeadMatchResultsData;
} // namespace Kwy

// Of each duel the last game whose result the player has seen and been paid for, be it on another
// phone or right before a kill.
namespace Kwy::PaidGames {

std::string NameOf(const HeadToHeadMatchData& match); // of the payment for its last game
bool Knows(const HeadToHeadMatchData& match);
// False if it was paid before. Saves the record.
bool Note(const HeadToHeadMatchData& match);

int BonusCoins(int coins); // from the camp
// All in one frame, so that it is saved together: the game counts as paid, and what it pays is
// owed. `coins` as they were shown. False if it was paid before.
bool Pay(const HeadToHeadMatchResultsData& results, int coins,
         Callback<void(Player::Payment)> done);

} // namespace Kwy::PaidGames
