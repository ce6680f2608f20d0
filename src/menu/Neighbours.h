#pragma once

#include <memory>
#include <string>

namespace Kwy {
struct EtapeStaticData;
}

// Functions of later folders that the menu and others call, each with the source that defines it.
namespace Kwy::Neighbours {

// career/OpenResults.cpp: the player has not seen yet how his last stage ended.
bool WaitsForResult();
// career/OpenResults.cpp: undoes a race that never began, and gives back the stamina of a career
// stage that was cut off. Gives the text id of a message about a race that was cut off; else empty.
std::string GiveBackStamina();
// tutorial/TutorialTextBox.cpp: the coach is explaining something on the open page.
bool IsCoachSpeaking();
// tutorial/RaceLessons.cpp: while a lesson of the menu leads to a race, that race's stage with its
// goal and what it pays. None otherwise.
std::shared_ptr<EtapeStaticData> StageOfNextRace();
// career/CareerScreen.cpp: opens the career at the race that the player has reached, whichever
// season he looked at last.
void GoToCareer();
// camp/CampEntryPoint.cpp: leads to the building or technology that the player still needs. `label`
// names a level of it, or the type of a building.
void GoToCamp(const std::string& label);

} // namespace Kwy::Neighbours
