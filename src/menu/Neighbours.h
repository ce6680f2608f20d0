#pragma once

#include <memory>
#include <string>

namespace Kwy {
struct EtapeStaticData;
}

// What the menu asks of features that lie above it, and which source answers.
namespace Kwy::Neighbours {

// career/OpenResults.cpp: the player has not seen yet how his last stage ended.
bool WaitsForResult();
// career/OpenResults.cpp: what a race has raised that never began, or was cut off. The id of what
// there is to say about one that was cut off under way; else empty.
std::string GiveBackStamina();
// tutorial/TutorialTextBox.cpp: the coach explains something of the page that is open.
bool IsCoachSpeaking();
// tutorial/RaceLessons.cpp: while a lesson of the menu leads to a race, that race's stage with its
// goal and what it pays. None otherwise.
std::shared_ptr<EtapeStaticData> StageOfNextRace();

} // namespace Kwy::Neighbours
