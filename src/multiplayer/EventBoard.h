#pragma once

#include "backend/model/Boards.h"
#include "base/Dates.h"
#include "engine/Ref.h"
#include "engine/Task.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// One board of an event with the player's entry on it. What he wins counts here at once, also while
// the backend cannot be reached: see Unsent. A weekly event has three, a daily challenge one.
class EventBoard : public Tracked {
public:
    using Leaderboard = Larkvane::Orbitune::Entities::Leaderboard;
    using Score = Larkvane::Orbitune::Entities::Score;

    explicit EventBoard(std::string name = "") : Name(std::move(name)) {}
    void Forget() { *this = EventBoard(Name); } // for another event

    std::string Name; // without dates: the board of the event that runs
    std::optional<Leaderboard> leaderboard;
    std::optional<Score> score; // none: no entry, or nobody knows
    bool wasRead = false;       // the backend has answered, be it that there is no entry

    // The board by its name, or by that with the dates of an event that is over; then the player's
    // entry. Both end after a failure too, of which the first tells. The board must outlive them.
    Task FetchLeaderboard(std::string boardName, ErrorCallback failed = {});
    Task FetchScore();
    // Puts the player on the board, with nothing, when the backend has no entry of his.
    void SubmitZero();
    // Of the event with these dates; or on a board by its whole name, as long as it takes any.
    void Submit(int points, DateTime begin, DateTime end);
    void SubmitTo(const std::string& boardName, int points, DateTime end);
    // `limit` entries from `offset` on, with names, jerseys and flags. Without a board it is never
    // answered.
    void GetScores(int limit, int offset, Callback<void(std::vector<Score>)> callback) const;

    int Rank() const;  // 0 without one
    int Value() const; // -1 when unknown

    static int GetPlayerRank(const std::optional<Score>& score);
    static int GetPlayerScore(const std::optional<Score>& score);

private:
    int won = -1; // the highest total that this run knows of: an older answer does not lower it
};

} // namespace Kwy
