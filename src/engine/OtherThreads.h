#pragma once

#include "base/PerRun.h"
#include "engine/Workers.h"

#include <utility>

namespace Kwy {

// For tests. Frames without a window take no time, other threads do, so results would depend on how
// busy the machine is. With this set, OnAnotherThread works within the next frame.
inline const PerRun<bool> HAS_NO_OTHER_THREADS;

// For work that may come late, such as a picture: it takes only the time that the frames leave.
//
//     picture = co_await OnAnotherThread(InSpareTime([bytes] { return Picture::Decode(bytes); }));
template <typename Work>
auto InSpareTime(Work work) {
    return [work = std::move(work), hasThread = !*HAS_NO_OTHER_THREADS] {
        if (hasThread)
            GiveWayToFrames();
        return work();
    };
}

} // namespace Kwy
