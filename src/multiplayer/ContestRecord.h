#pragma once

#include "engine/Ref.h"
#include "player/EventRecord.h"

namespace Kwy {

// The player's part in the race of the week or the challenge of the day, as their screens see it.
class ContestRecord : public EventRecord {
public:
    // Boards and the player's entries, one after the other; the callback follows the last answer.
    // The boards of the event that runs, or, with `final`, those with the final places.
    virtual void FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                           ErrorCallback errorCallback) = 0;
    void FetchCurrentLeaderboardsAndRanks(Callback<> callback, ErrorCallback errorCallback = {}) {
        FetchLeaderboardsAndRanks(false, callback, errorCallback);
    }
    virtual void ClaimParticipationReward() = 0; // for races ridden
};

} // namespace Kwy
