#pragma once

#include "base/Dates.h"

// Lets the game and the backend that it brings along live some days ahead, so that a week can be
// tried in ten minutes.
namespace Kwy::DaysAhead {

void Set(int days);
DateTime UtcNow(); // from any thread

// Before the game starts: a progress of its own, since nobody's real game lives in the future.
void UseOwnProgress();

} // namespace Kwy::DaysAhead
