#pragma once

#include "backend/client/Criteria.h"
#include "backend/model/Boards.h"
#include "engine/Ref.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// Boards on which players are ranked. Failures pass the facade's HandleErrors first.
class OrbituneLeaderboardsRequests {
public:
    using Leaderboard = Larkvane::Orbitune::Entities::Leaderboard;
    using Score = Larkvane::Orbitune::Entities::Score;

    // For a board that does not exist (yet) the error is an UndefinedObjectException.
    static void GetLeaderboard(std::string name,
                               Callback<void(std::optional<Leaderboard>)> callback,
                               ErrorCallback errorCallback = {});
    // The player's new total, not what he has added.
    static void SubmitLeaderboardScore(const Leaderboard& leaderboard, int score,
                                       std::string profileId, Callback<void(Score)> callback,
                                       ErrorCallback errorCallback = {});
    static void GetScoreOfPlayer(const Leaderboard& leaderboard, std::string profileId,
                                 Callback<void(Score)> callback, ErrorCallback errorCallback = {});
    static void
    GetLeaderboardScores(Larkvane::Orbitune::Services::ScoreFilteringParameters parameters,
                         Callback<void(std::vector<Score>)> callback,
                         ErrorCallback errorCallback = {});
};

} // namespace Kwy
