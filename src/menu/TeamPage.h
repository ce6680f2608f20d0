#pragma once

#include "base/PerRun.h"

namespace Kwy {

// The pages of team management, to say which one it opens with.
enum class TeamPage { TRAINING, BIKE, ACTIONS, TECH };
inline const PerRun<TeamPage> CURRENT_PAGE;

} // namespace Kwy
