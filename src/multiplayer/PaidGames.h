#pragma once

#include "player/OwedRewards.h"

#include <string>

namespace Kwy {
struct HeadToHeadMatchData;
struct HeadToHeadMatchResultsData;
} // namespace Kwy

// For each duel the last race whose result the player has seen and been paid for, also on another
// phone or right before the game was killed.
namespace Kwy::PaidGames {

std::string NameOf(const HeadToHeadMatchData& match); // of the order that pays its latest race
bool Knows(const HeadToHeadMatchData& match);
// Counts the race as paid and saves the record. False if it was paid before.
bool Note(const HeadToHeadMatchData& match);

int BonusCoins(int coins); // the camp's bonus
// Counts the race as paid and gives fans and experience. Returns the rest, which the caller must
// owe in the same frame, so that all is saved together. Empty if the race was paid before. `coins`
// is the amount that was shown.
Player::OwedReward Settle(const HeadToHeadMatchResultsData& results, int coins);

} // namespace Kwy::PaidGames
