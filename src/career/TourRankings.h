#pragma once

#include "career/StageResults.h"
#include "team/CyclistData.h"

#include <limits>
#include <vector>

namespace Kwy {

// The rankings of a career race after so many of its stages. Without a number all stages that were
// ridden so far count, even if the last one that was ridden was an earlier stage.
class TourRankings {
public:
    explicit TourRankings(CompetitionStateData& competition,
                          int stages = std::numeric_limits<int>::max())
        : competition(competition), stages(stages) {}

    struct Row {
        CyclistDataPtr rider;
        RankedValues won;
    };
    std::vector<Row> Rank(JerseyType ranking) const; // the leader comes first

    // The leaders of the rankings wear the jerseys in the next stage.
    void GiveJerseys() const;
    // Records the places of the player's riders after the last stage.
    void RecordFinishedTour() const;

    CyclistDataPtr Winner() const; // by time; none before the race has teams
    int PlaceOfPlayer() const;     // the place of his best rider, by time

private:
    Row Leader(JerseyType ranking) const;

    CompetitionStateData& competition;
    int stages;
};

} // namespace Kwy
