#pragma once

#include "team/CyclistData.h"

#include <vector>

namespace Kwy {

class CompetitionStateData;

// The rankings of a career race after all stages that were ridden so far, even if the last one that
// was ridden was an earlier stage.
class TourRankings {
public:
    explicit TourRankings(CompetitionStateData& competition);

    // The leaders of the rankings wear the jerseys in the next stage.
    void GiveJerseys() const;
    // Records the places of the player's riders after the last stage.
    void RecordFinishedTour() const;

    CyclistDataPtr Winner() const; // by time; none before the race has teams
    int PlaceOfPlayer() const;     // the place of his best rider, by time

private:
    CompetitionStateData& competition;
    std::vector<CyclistDataPtr> time, sprint, mountain, additional;
    bool hasSprintPoints = false, hasMountainPoints = false;
};

} // namespace Kwy
