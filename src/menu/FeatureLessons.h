#pragma once

#include "data/Kinds.h"

namespace Kwy {

class TutorialData;

// The lessons about duels and clan events. They follow the player wherever he goes, and hold
// nothing up.
namespace FeatureLessons {

// None once it is over, during the lessons of the first start, and for scripts, see Hub::IS_QUIET.
TutorialData* Unfinished(TutorialType type);
// Moves a lesson into the steps from `first` to `last`, which belong to this place.
void KeepBetween(TutorialData& lesson, int first, int last);

bool IsFirstDuel(); // it is short, the others hold back, and it costs nothing
// In its race nothing can be touched that the coach has not spoken of yet.
bool IsFirstDuelRunning();
bool IsFirstSprintToCome();
bool IsSpeedToCome();

bool IsFirstClanRace(); // which costs nothing either
void ClanRaceStarted();
void ClanRaceTakenBack(); // the first one: it never began

} // namespace FeatureLessons

} // namespace Kwy
