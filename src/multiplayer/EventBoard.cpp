#include "multiplayer/EventBoard.h"

#include "backend/model/Errors.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneLeaderboardsRequests.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "runtime/Answer.h"

#include <algorithm>

namespace Kwy {

using Larkvane::Orbitune::UndefinedObjectException;
using Larkvane::Orbitune::Services::ScoreFilteringParameters;

Task EventBoard::FetchLeaderboard(std::string boardName, ErrorCallback failed) {
    Answer<std::optional<Leaderboard>> found;
    OrbituneLeaderboardsRequests::GetLeaderboard(std::move(boardName), found, found);
    ErrorPtr error;
    try {
        leaderboard = co_await found;
    } catch (const FailedAnswer& failure) {
        leaderboard.reset();
        error = failure.error;
    }
    if (error)
        failed(error);
}

// No entry is not the same as no answer: SubmitZero() creates an entry only in the first case.
Task EventBoard::FetchScore() {
    wasRead = false;
    score.reset();
    if (!leaderboard)
        co_return;
    Answer<Score> found;
    OrbituneLeaderboardsRequests::GetScoreOfPlayer(*leaderboard, PlayerSide::ProfileId(), found,
                                                   found);
    try {
        Score entry = co_await found;
        wasRead = true;
        if (entry.Value) {
            won = std::max(won, *entry.Value);
            score = std::move(entry);
        }
    } catch (const FailedAnswer& failure) {
        wasRead = IsA<UndefinedObjectException>(failure.error); // there is no entry
    }
}

void EventBoard::SubmitZero() {
    if (!leaderboard || !wasRead || score)
        return;
    const Ref<EventBoard> self = this;
    OrbituneLeaderboardsRequests::SubmitLeaderboardScore(
        *leaderboard, 0, PlayerSide::ProfileId(),
        OrbituneManager::Instance().Bind([self](Score entry) {
            if (self && !self->score && entry.Value) {
                self->won = std::max(self->won, *entry.Value);
                self->score = std::move(entry);
            }
        }));
}

void EventBoard::Submit(int points, DateTime begin, DateTime end) {
    SubmitTo(OrbituneManager::GetLeaderBoardNameFromDates(begin, end, Name), points, end);
}

void EventBoard::SubmitTo(const std::string& boardName, int points, DateTime end) {
    const int known = std::max(Value(), wasRead ? 0 : -1);
    Unsent::AddPoints(boardName, known < 0 ? std::nullopt : std::optional(known), points, end);
    won = std::max(won, Unsent::TotalOn(boardName).value_or(won));
}

void EventBoard::GetScores(int limit, int offset, Callback<void(std::vector<Score>)> callback,
                           ErrorCallback failed) const {
    if (!leaderboard)
        return failed(nullptr);
    ScoreFilteringParameters parameters;
    parameters.LeaderboardId = leaderboard->Id;
    parameters.Limit = std::uint32_t(limit);
    parameters.Offset = std::uint32_t(offset);
    parameters.WithProfileData = {{"Nationality", "Jersey", "UniqueTeamName", "FacebookId"}};
    OrbituneLeaderboardsRequests::GetLeaderboardScores(std::move(parameters), std::move(callback),
                                                       std::move(failed));
}

int EventBoard::Rank() const {
    return GetPlayerRank(score);
}

int EventBoard::Value() const {
    return std::max(GetPlayerScore(score), won);
}

int EventBoard::GetPlayerRank(const std::optional<Score>& score) {
    return score ? score->Rank.value_or(0) : 0;
}

int EventBoard::GetPlayerScore(const std::optional<Score>& score) {
    return score ? score->Value.value_or(-1) : -1;
}

} // namespace Kwy
