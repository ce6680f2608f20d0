#pragma once

#include "race/engine/RaceSetup.h"

namespace Kwy {

// The scripted race of a lesson, from 1 to 3: the player's first team against the first eight
// others, on a stage that suits the lesson. It does not count for the career.
RaceSetup RaceLessonSetup(int lesson);

// Leaves the menu for it, from any lesson.
void BeginRaceLesson(int lesson);

} // namespace Kwy
