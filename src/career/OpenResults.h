#pragma once

#include "base/Value.h"
#include "data/BikePartItemReward.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class CompetitionStateData;
class EtapeData;
class EtapeObjectivesData;

// A run of a career stage whose rewards the player has not claimed yet.
struct OpenResult {
    std::string Name; // of the order that pays it, see OwedRewards.h
    int Season = 1, CompetitionId = 0;
    std::int64_t EtapeId = 0;
    int Rank = 0, SprintPoints = 0, MountainPoints = 0;
    int StarsBefore = 0;
    bool IsAutowin = false;
    std::string Advice = {}; // shown with the result; empty: none
    // The random parts, and the factor after a video: a restart must not change them.
    std::optional<std::vector<BikePartItemReward>> Parts;
    int Factor = 1;

    // A record of its stage with nothing but this run, since it may have been ridden again.
    EtapeObjectivesData RunOn(const std::shared_ptr<EtapeData>& stage) const;
};

// The player's record keeps each run from the finish until its rewards are claimed. So if the game
// dies in between, he loses neither a star nor a reward.
namespace OpenResults {

// Called by LET'S RIDE, right before the stamina is taken. If the race never begins, the stamina
// comes back, and a race against others also takes back the counters in `counted`.
void RaceLaunched(int staminaCost, const Value& counted = {});
// Called by START: from here on a race against others counts. A stage of the career costs its
// stamina only once it has ended or the player has left it. If the game dies before that, the
// stamina comes back.
void RaceBegan();
void StageLeft();

// Called after a stage was ridden or calculated, once its run is recorded.
void StageEnded(const CompetitionStateData& competition, std::int64_t etapeId);
void Advise(const std::string& advice); // shown with the latest result; empty: nothing
// Called by AUTO WIN, right before the stamina is taken.
void StageWonAgain(const EtapeObjectivesData& stage);

std::optional<OpenResult> Next(); // the oldest one that the player has not claimed
// The player's record of its stage; none if the tables no longer have that.
std::shared_ptr<EtapeObjectivesData> RecordOf(const OpenResult& result);
void Keep(const OpenResult& result);
void Raise(OpenResult& result, int factor); // what it pays, after a video
void Remove(const std::string& name);       // in the frame in which its rewards become owed

void Restore(); // after the career has loaded: restores stars, the last run and its outcome
// Called when the menu opens. If a race never began, all that it has cost or counted is undone. If
// a stage was cut off, its stamina comes back. Gives the text id of a message about a race that was
// cut off; else empty.
std::string GiveBackStamina();

} // namespace OpenResults

} // namespace Kwy
