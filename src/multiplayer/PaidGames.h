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
// Counts the game as paid, gives fans and experience, and says what is left to owe in the same
// frame, so that all is saved together: nothing if it was paid before. `coins` as they were shown.
Player::OwedReward Settle(const HeadToHeadMatchResultsData& results, int coins);

} // namespace Kwy::PaidGames
