#pragma once

#include "engine/Names.h"
#include "ui/InteractiveElement.h"

#include <string>

namespace Kwy::AnimatorHandler {

// Calls once the animator has left the clip of this name, or with `diff` off once it plays it. The
// clips of screens and popups are named like their states and lead to a next one by themselves.
Task endTransition(Ref<Animator> animator, Callbacks callbacks, std::string clip, bool diff = true);

} // namespace Kwy::AnimatorHandler
