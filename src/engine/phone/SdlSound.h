#pragma once

#include "engine/Phone.h"

namespace Kwy {

// Plays clips through the loudspeaker. The device is opened when the first clip is loaded.
std::shared_ptr<SoundOutput> MakeSdlSound();

} // namespace Kwy
