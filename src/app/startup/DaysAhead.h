#pragma once

#include "base/Dates.h"

// Moves the game and the backend that it brings along some days into the future, so that a week can
// be tried in ten minutes.
namespace Kwy::DaysAhead {

void Set(int days);
void BeginAt(DateTime moment); // instead of now; the clock goes on from there
DateTime UtcNow();             // can be called from any thread

// Call this before the game starts. Progress is then saved apart from the real one, so that no
// future date gets in there. The first time it begins as a copy of it.
void UseOwnProgress();

} // namespace Kwy::DaysAhead
