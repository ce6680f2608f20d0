#pragma once

#include "engine/Ref.h"
#include "player/EventRecord.h"

namespace Kwy {

// The player's part in the race of the week or the challenge of the day, in the form that their
// screens use.
class ContestRecord : public EventRecord {
public:
    // Reads the rankings and the player's entries, one after the other, and calls back after the
    // last answer. With `final` it reads the rankings with the final places, otherwise those of the
    // running event.
    virtual void FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                           ErrorCallback errorCallback) = 0;
    void FetchCurrentLeaderboardsAndRanks(Callback<> callback, ErrorCallback errorCallback = {}) {
        FetchLeaderboardsAndRanks(false, callback, errorCallback);
    }
    virtual void ClaimParticipationReward() = 0; // for races ridden
};

} // namespace Kwy
