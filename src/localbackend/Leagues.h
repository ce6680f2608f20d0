#pragma once

#include "base/Dates.h"

#include <cstdint>
#include <string>

namespace Kwy::LocalBackend {

struct Call;

// The league score is a property of the profile. A change that was counted twice on the way heals
// with the next update of the profile.
void SetLeagueScore(Call& call, const std::string& profile, std::int64_t score);

DateTime SeasonEnd(const Call& call);

// The computer players with the highest ratings open a board on which the best compare themselves.
void FillBestPlayers(Call& call, const std::string& board);

} // namespace Kwy::LocalBackend
