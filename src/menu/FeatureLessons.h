#pragma once

#include "data/Kinds.h"

namespace Kwy {

class TutorialData;

// What the coach explains about duels and clan events goes along with the player: these lessons
// read where he is, and hold nothing up.
namespace FeatureLessons {

// None once it is over, during the lessons of the first start, and where nobody looks on.
TutorialData* Unfinished(TutorialType type);
// Moves a lesson on or back into what is said at this place.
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
