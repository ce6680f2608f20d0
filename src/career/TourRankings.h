#pragma once

#include "team/CyclistData.h"

#include <vector>

namespace Kwy {

class CompetitionStateData;

// The rankings of a career race over all of its stages ridden so far, also after an earlier stage
// was ridden again.
class TourRankings {
public:
    explicit TourRankings(CompetitionStateData& competition);

    // The leaders of the rankings wear their jerseys in the next stage.
    void GiveJerseys() const;
    // The places of the player's riders, once the last stage is over.
    void RecordFinishedTour() const;

    CyclistDataPtr Winner() const; // by time; none while nobody has ridden
    int PlaceOfPlayer() const;     // of his best rider, by time

private:
    CompetitionStateData& competition;
    std::vector<CyclistDataPtr> time, sprint, mountain, additional;
    bool hasSprintPoints = false, hasMountainPoints = false;
};

} // namespace Kwy
