#pragma once

#include "deeds/Deeds.h"

#include <string_view>

namespace Kwy {

// Plays a deed once, and at each moment the process splits: the child meets a trouble, and the
// parent plays on. So nothing is played twice.
//
// Fair is an end where the phone, the same phone after a start and another phone of this player
// show the same: either nothing of the deed, and he does it again and gets it, or all of it, once.
// What has come shows within a minute of the trouble's end, without a start.
struct SweepOptions {
    int moment = -1;               // only this one
    std::string_view trouble = ""; // only those whose name begins so
    int every = 1;                 // only each so many-th moment, for a quick look
    bool onlyAfterChanges = false; // the game dies only when the backend has changed something
    int sideBySide = 1;            // processes

    bool Wants(int moment, std::string_view trouble) const;
};
struct SweepResult {
    int cuts = 0, unfair = 0; // each unfair one is printed, with what repeats it
};
SweepResult Sweep(DeedGame& hub, const DeedRow& deed, const SweepOptions& options);

} // namespace Kwy
