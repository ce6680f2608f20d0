#pragma once

#include "base/Value.h"
#include "data/BikePartItemReward.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class CompetitionStateData;
class EtapeObjectivesData;

// A run of a career stage that the player has not been paid for yet.
struct OpenResult {
    std::string Name; // its payment's
    int Season = 1, CompetitionId = 0;
    std::int64_t EtapeId = 0;
    int Rank = 0, SprintPoints = 0, MountainPoints = 0;
    int StarsBefore = 0;
    bool IsAutowin = false;
    std::string Advice = {}; // from the race; empty: none
    // What the popup has drawn and what a video has made of it: a restart must not draw again.
    std::optional<std::vector<BikePartItemReward>> Parts;
    int Factor = 1;
};

// Runs are in the player's record from the finish on, until he has seen and taken what they pay. So
// a game that dies in between costs him neither a star nor its reward.
namespace OpenResults {

// LET'S RIDE, right before the stamina is taken. A race that never begins gives it back, and takes
// back what a race against others has `counted`.
void RaceLaunched(int staminaCost, const Value& counted = {});
// START: from here on a race against others counts. A stage of the career is paid for once it has
// ended or the player has left it: if the game dies on the way, its stamina comes back too.
void RaceBegan();
void StageLeft();

// After a stage was ridden or worked out, once its run is recorded.
void StageEnded(const CompetitionStateData& competition, std::int64_t etapeId);
void Advise(const std::string& advice); // shown with the latest result; empty: nothing
// AUTO WIN, right before the stamina is taken.
void StageWonAgain(const EtapeObjectivesData& stage);

std::optional<OpenResult> Next(); // the oldest one that waits to be seen
void Keep(const OpenResult& result);
void Remove(const std::string& name); // in the frame in which it is paid

void Restore(); // when the career has been loaded: stars, last run and outcome
// When the menu opens: undoes a race that never began, and gives back the stamina of a stage that
// was cut off. Gives the text id of what to say about a race that was cut off under way; else
// empty.
std::string GiveBackStamina();

} // namespace OpenResults

} // namespace Kwy
