#pragma once

#include "team/CyclistData.h"

#include <vector>

namespace Kwy {

class CompetitionStateData;
class EtapeData;

// How a race of the career stands after one of its stages, with that stage counted in. These are
// the lists that the player reads next, so jerseys and records agree with them.
class TourRankings {
public:
    TourRankings(CompetitionStateData& competition, const EtapeData& stage);

    // Who leads a ranking wears its jersey in the next stage.
    void GiveJerseys() const;
    // The places of the player's riders, once the last stage is over.
    void RecordFinishedTour() const;

private:
    CompetitionStateData& competition;
    std::vector<CyclistDataPtr> time, sprint, mountain, additional;
    bool hasSprintPoints = false, hasMountainPoints = false;
};

} // namespace Kwy
