#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// Events and challenges are ranked on boards of their own, whose names begin so.
inline constexpr const char* CONTEST = "LB_";

// Finds the board that is meant by a name, and opens it with some computer players on it when
// nobody has asked before. An event that runs is asked for by its plain name, one that is over by
// that name with its dates; its scores stand under the dated name from the beginning, so that
// nothing must be moved at the end. Gives the name of the board, or an empty text.
std::string OpenContest(Call& call, const std::string& name);

// Lets the computer players on the board race until now.
void AdvanceContest(Call& call, const std::string& board);

} // namespace Kwy::LocalBackend
