#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// Events and challenges are ranked on boards of their own, whose names begin so.
inline constexpr const char* CONTEST = "LB_";

// Finds the board of a name, and creates it with some computer players at the first request. A
// running event is asked for by its plain name, a past one by that name with its dates. Its scores
// are stored under the dated name from the beginning, so that nothing must be moved at the end.
// Gives the name of the board, or an empty text.
std::string OpenContest(Call& call, const std::string& name);

// Lets the computer players on the board race until now.
void AdvanceContest(Call& call, const std::string& board);

} // namespace Kwy::LocalBackend
