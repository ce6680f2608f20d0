#pragma once

#include "data/Kinds.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class TeamData;

// One line of a ranking: a rider or a whole team, in the order of the ranking.
struct RankingRow {
    int place = 0; // from 1
    std::string name;
    std::shared_ptr<TeamData> team; // gives the jersey, and says whether it is the player's
    std::string nationality;
    float value = 0; // seconds or points
    float gap = 0;   // to the leader, in the same unit
};

// Where rankings come from: a race of the career, or a race that is running right now.
class Standings {
public:
    virtual ~Standings() = default;

    virtual std::string Title() const = 0;
    virtual CompetitionType Rules() const = 0;
    virtual bool AreEstimated() const { return false; } // while riders are on the road
    // TEAM_JERSEY asks for the teams, UNKNOWN_JERSEY for the result of the stage.
    virtual std::vector<RankingRow> Rank(JerseyType ranking) const = 0;
    virtual bool HasStageResult() const { return false; }

protected:
    // Places and gaps follow from the order.
    static void Number(std::vector<RankingRow>& rows);
};

// The race that the player has selected in the career: the totals of its stages, and the result of
// the selected one, or of the one whose result is being shown.
class CareerStandings : public Standings {
public:
    std::string Title() const override;
    CompetitionType Rules() const override;
    std::vector<RankingRow> Rank(JerseyType ranking) const override;
    bool HasStageResult() const override;
};

} // namespace Kwy
