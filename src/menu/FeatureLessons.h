#pragma once

#include "data/Kinds.h"

namespace Kwy {

class TutorialData;

// The lessons about duels and clan events. Their sentences are spread over several screens, and in
// the menu the player can do other things meanwhile.
namespace FeatureLessons {

// None once it is over, during the lessons of the first start, and while scripts play
// (Hub::IS_QUIET).
TutorialData* Unfinished(TutorialType type);
// Moves a lesson into the steps from `first` to `last`, which belong to this place.
void KeepBetween(TutorialData& lesson, int first, int last);

bool IsFirstDuel(); // its race is short and free, and the opponents hold back
// In its race the player can only touch what the coach has explained already.
bool IsFirstDuelRunning();
bool IsFirstSprintToCome();
bool IsSpeedToCome();

bool IsFirstClanRace(); // which costs nothing either
void ClanRaceStarted();
void ClanRaceTakenBack(); // the first clan race did not begin, so the lesson starts again

} // namespace FeatureLessons

} // namespace Kwy
