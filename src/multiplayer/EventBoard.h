#pragma once

#include "backend/model/Boards.h"
#include "base/Dates.h"
#include "engine/Ref.h"
#include "engine/Task.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// One ranking of an event with the player's entry. What he wins counts here at once, even if the
// backend can't be reached: see Unsent. A weekly event has three rankings, a daily challenge has
// one.
class EventBoard : public Tracked {
public:
    using Leaderboard = Larkvane::Orbitune::Entities::Leaderboard;
    using Score = Larkvane::Orbitune::Entities::Score;

    explicit EventBoard(std::string name = "") : Name(std::move(name)) {}
    void Forget() { *this = EventBoard(Name); } // for another event

    std::string Name; // without dates, which name the ranking of a certain event
    std::optional<Leaderboard> leaderboard;
    std::optional<Score> score; // none: there is no entry, or it was not read
    bool wasRead = false;       // the backend has answered, perhaps that there is no entry

    // Read the ranking by its name, or with the dates of an event that is over, and the player's
    // entry. Both also end after a failure; the first one reports it. The board must live until
    // they end.
    Task FetchLeaderboard(std::string boardName, ErrorCallback failed = {});
    Task FetchScore();
    // Creates an entry without points if the backend has none.
    void SubmitZero();
    // Adds points in the ranking of the event with these dates, or in the one with this complete
    // name. `end` is when it closes.
    void Submit(int points, DateTime begin, DateTime end);
    void SubmitTo(const std::string& boardName, int points, DateTime end);
    // Gets `limit` entries from `offset` on, with names, jerseys and flags. Fails if the ranking
    // was not read.
    void GetScores(int limit, int offset, Callback<void(std::vector<Score>)> callback,
                   ErrorCallback failed = {}) const;

    int Rank() const;  // 0 without a place
    int Value() const; // -1 if it is not known

    static int GetPlayerRank(const std::optional<Score>& score);
    static int GetPlayerScore(const std::optional<Score>& score);

private:
    int won = -1; // the highest total that this run knows of: an older answer does not lower it
};

} // namespace Kwy
