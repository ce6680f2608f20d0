#pragma once

#include <string>

namespace Kwy {
struct HeadToHeadMatchData;
}

// Of each duel the last game whose result the player has seen and been paid for, be it on another
// phone or right before a kill.
namespace Kwy::PaidGames {

std::string NameOf(const HeadToHeadMatchData& match); // of the payment for its last game
bool Knows(const HeadToHeadMatchData& match);
// False if it was paid before. Saves the record.
bool Note(const HeadToHeadMatchData& match);

} // namespace Kwy::PaidGames
