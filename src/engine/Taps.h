#pragma once

#include "engine/Ref.h"

namespace Kwy {

// Raised after each tap on a button, once the button's own listeners have heard of it.
Event<>& ButtonTaps();

} // namespace Kwy
