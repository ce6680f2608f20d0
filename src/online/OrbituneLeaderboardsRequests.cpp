#include "online/OrbituneLeaderboardsRequests.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "online/SendRequest.h"

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;
using Larkvane::Orbitune::Services::ScoreFilteringParameters;

void OrbituneLeaderboardsRequests::GetLeaderboard(
    std::string name, Callback<void(std::optional<Leaderboard>)> callback,
    ErrorCallback errorCallback) {
    SendRequest<Leaderboard>(
        [&name] {
            return Registry::LeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest(name);
        },
        callback.Then([](Leaderboard found) {
            return found.Id ? std::optional(std::move(found)) : std::nullopt;
        }),
        errorCallback);
}

void OrbituneLeaderboardsRequests::SubmitLeaderboardScore(const Leaderboard& leaderboard, int score,
                                                          std::string profileId,
                                                          Callback<void(Score)> callback,
                                                          ErrorCallback errorCallback) {
    SendRequest<Score>(
        [&] {
            return Registry::ScoreRequestFactory().PrepareSubmitScoreRequest(
                leaderboard.Id.value_or(""), profileId, score);
        },
        callback, errorCallback);
}

void OrbituneLeaderboardsRequests::GetScoreOfPlayer(const Leaderboard& leaderboard,
                                                    std::string profileId,
                                                    Callback<void(Score)> callback,
                                                    ErrorCallback errorCallback) {
    SendRequest<Score>(
        [&] {
            return Registry::ScoreRequestFactory().PrepareGetScoreRequest(
                leaderboard.Id.value_or(""), profileId);
        },
        callback, errorCallback);
}

void OrbituneLeaderboardsRequests::GetLeaderboardScores(ScoreFilteringParameters parameters,
                                                        Callback<void(std::vector<Score>)> callback,
                                                        ErrorCallback errorCallback) {
    SendRequest<std::vector<Score>>(
        [&parameters] {
            return Registry::ScoreRequestFactory().PrepareGetScoresRequest(parameters);
        },
        callback, errorCallback);
}

} // namespace Kwy
