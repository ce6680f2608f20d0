#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Kwy {
class Database;
}

namespace Kwy::LocalBackend {

struct Call;
class Catalogue;

// Adds the boards that the content names and the file lacks.
void PrepareBoards(Call& call);
// False when there was one of that name.
bool AddBoard(Call& call, const std::string& id, const std::string& name, std::string_view type,
              bool worseAccepted, bool ascending);

// Scores of one board or league group, best first, with the profiles that the query joins. Of
// several equal ones the first submitted leads.
std::string Ranking(Call& call, const std::string& board);
// One player's entry with its rank, in a list; an empty list without one.
std::string Standing(Call& call, const std::string& board, const std::string& profile);

void PutScore(Call& call, const std::string& board, const std::string& profile, std::int64_t value,
              bool ascending = false);

} // namespace Kwy::LocalBackend
