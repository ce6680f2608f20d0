#pragma once

#include "deeds/Deeds.h"

#include <string_view>

namespace Kwy {

// Plays a deed once for each state of the phone. The process forks at each moment: the child gets
// into trouble, and the parent plays on. So no moment has to be reached again.
//
// An end is fair if the phone, the same phone after a restart and another phone of this player show
// the same: either nothing of the deed, and it works when he repeats it, or all of it, once. What
// has come shows within a minute after the trouble, without a restart.
struct SweepOptions {
    int moment = -1;               // only this one
    std::string_view trouble = ""; // only those whose name begins so
    int every = 1;                 // above 1: only every so many moments
    bool onlyAfterChanges = false; // the game dies only when the backend may have changed something
    int sideBySide = 1;            // processes

    bool Wants(int moment, std::string_view trouble) const;
};
struct SweepResult {
    int cuts = 0, unfair = 0; // each unfair one is printed, with what repeats it
};
SweepResult Sweep(DeedGame& hub, const DeedRow& deed, const SweepOptions& options);

} // namespace Kwy
