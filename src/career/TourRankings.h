#pragma once

#include "team/CyclistData.h"

#include <vector>

namespace Kwy {

class CompetitionStateData;

// How a race of the career stands with all that has been ridden of it, also after an earlier stage
// was ridden again.
class TourRankings {
public:
    explicit TourRankings(CompetitionStateData& competition);

    // Whoever leads a ranking wears its jersey in the next stage.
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
