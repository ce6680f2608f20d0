#pragma once

#include "data/Kinds.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class CompetitionStateData;
class EtapeData;
class TeamData;

// One line of a ranking: a rider or a whole team.
struct RankingRow {
    int place = 0; // from 1
    std::string name;
    std::shared_ptr<TeamData> team; // has the jersey, and tells whether it is the player's team
    std::string nationality;
    float value = 0; // seconds or points
    float gap = 0;   // to the leader, in the same unit
};

// The source of rankings: a race of the career, or a race that is running now.
class Standings {
public:
    virtual ~Standings() = default;

    virtual std::string Title() const = 0;
    virtual CompetitionType Rules() const = 0;
    virtual bool AreEstimated() const { return false; } // true during a race
    // TEAM_JERSEY gives the ranking of teams, UNKNOWN_JERSEY the result of the stage.
    virtual std::vector<RankingRow> Rank(JerseyType ranking) const = 0;
    virtual bool HasStageResult() const { return false; }

protected:
    // Sets places and gaps of rows that are in order.
    static void Number(std::vector<RankingRow>& rows);
};

// A race of the career: the totals after so many of its stages, and the result of one stage.
class CareerStandings : public Standings {
public:
    CareerStandings(const std::shared_ptr<EtapeData>& stage, int stagesCounted);

    std::string Title() const override;
    CompetitionType Rules() const override;
    std::vector<RankingRow> Rank(JerseyType ranking) const override;
    bool HasStageResult() const override;

private:
    std::shared_ptr<EtapeData> stage;
    std::shared_ptr<CompetitionStateData> race;
    int stagesCounted;
};

} // namespace Kwy
