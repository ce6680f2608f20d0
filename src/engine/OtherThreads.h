#pragma once

#include "base/PerRun.h"

namespace Kwy {

// Frames without a window take no time, other threads do: what a test sees after some frames would
// hang on how busy the machine is. In such a run OnAnotherThread works within the next frame.
inline const PerRun<bool> HAS_NO_OTHER_THREADS;

} // namespace Kwy
