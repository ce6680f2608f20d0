#pragma once

#include "base/PerRun.h"
#include "engine/Workers.h"

#include <utility>

namespace Kwy {

// Frames without a window take no time, other threads do: what a test sees after some frames would
// hang on how busy the machine is. In such a run OnAnotherThread works within the next frame.
inline const PerRun<bool> HAS_NO_OTHER_THREADS;

// For a picture that may come late: its work takes only the time that the frames leave.
//
//     co_await OnAnotherThread(picture, InSpareTime([bytes] { return Picture::Decode(bytes); }));
template <typename Work>
auto InSpareTime(Work work) {
    return [work = std::move(work), hasThread = !*HAS_NO_OTHER_THREADS] {
        if (hasThread)
            ComeSecond();
        return work();
    };
}

} // namespace Kwy
