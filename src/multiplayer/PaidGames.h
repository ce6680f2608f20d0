#pragma once

#include <string>

namespace Kwy {
struct HeadToHeadMatchData;
}

// Of each duel the last game whose result was paid. Its popup may come back after a kill, or on
// another phone, but then it pays nothing more.
namespace Kwy::PaidGames {

std::string NameOf(const HeadToHeadMatchData& match); // of the payment for its last game
// False if it was paid before. Saves the record.
bool Note(const HeadToHeadMatchData& match);

} // namespace Kwy::PaidGames
