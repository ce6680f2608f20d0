#pragma once

#include "base/Dates.h"

#include <cstdint>
#include <string>

namespace Kwy::LocalBackend {

struct Call;

// The league score is a property of the profile. If a change was counted twice, the next update of
// the profile corrects the score.
void SetLeagueScore(Call& call, const std::string& profile, std::int64_t score);

std::int64_t RatingOf(Call& call, const std::string& profile);
// That of a computer player, who goes on racing: until the end of the season the good ones gain
// fans and the others lose some.
std::int64_t SeasonRating(Call& call, const std::string& group, const std::string& computer);

DateTime SeasonEnd(const Call& call);

// The computer players with the highest ratings open a board on which the best compare themselves.
void FillBestPlayers(Call& call, const std::string& board);

} // namespace Kwy::LocalBackend
