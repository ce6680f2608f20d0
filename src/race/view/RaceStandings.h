#pragma once

#include "career/Standings.h"

namespace Kwy {

class Race;

// What the riders have in the race that is being ridden, or has just been.
class RaceStandings : public Standings {
public:
    explicit RaceStandings(Race& race) : race(race) {} // must outlive it

    std::string Title() const override;
    CompetitionType Rules() const override;
    bool AreEstimated() const override;
    std::vector<RankingRow> Rank(JerseyType ranking) const override;

private:
    std::vector<RankingRow> RankTeams() const;
    std::vector<RankingRow> RankRiders(JerseyType ranking) const;
    Race& race;
};

} // namespace Kwy
