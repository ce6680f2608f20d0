#pragma once

#include "base/Dates.h"

// Lets the game and the backend that it brings along live some days ahead, so that a week can be
// tried in ten minutes.
namespace Kwy::DaysAhead {

void Set(int days);
void BeginAt(DateTime moment); // in place of today; the clock goes on from there
DateTime UtcNow();             // from any thread

// Before the game starts: keeps its progress apart from the real one, so that no future date gets
// in there. The first time it begins as a copy.
void UseOwnProgress();

} // namespace Kwy::DaysAhead
