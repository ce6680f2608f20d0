#include "race/view/RaceStandings.h"

#include "base/Sorting.h"
#include "data/LocalizationManager.h"
#include "race/engine/Race.h"
#include "team/TeamData.h"

namespace Kwy {

static float ValueOf(const Cyclist& cyclist, JerseyType ranking, CompetitionType rules) {
    const CyclistRankingDataHandler& standings = cyclist.Standings;
    switch (ranking) {
    case JerseyType::MOUNTAIN_RANKING_JERSEY:
        return float(standings.VirtualMountainPoints);
    case JerseyType::SPRINT_RANKING_JERSEY:
        return float(standings.VirtualSprintPoints);
    case JerseyType::ADDITIONAL_RANKING_JERSEY:
        return rules == CompetitionType::OSTRANA_RULES_COMPETITION
                   ? float(standings.VirtualOstranaCombinedRankingPoints)
                   : standings.VirtualTime;
    default:
        return standings.VirtualTime;
    }
}

std::string RaceStandings::Title() const {
    return race.Setup.EventName.empty() ? "" : Localized(race.Setup.EventName);
}

CompetitionType RaceStandings::Rules() const {
    return race.Setup.CompetitionType;
}

bool RaceStandings::AreEstimated() const {
    return !race.Finished;
}

std::vector<RankingRow> RaceStandings::RankTeams() const {
    std::vector<RankingRow> rows;
    for (Team& team : race.Teams)
        rows.push_back({0, team.Start.Name, team.Start.Data, team.Start.Data->Nationality(),
                        team.TotalVirtualTime()});
    SortBy(rows, [](const RankingRow& row) { return row.value; });
    return rows;
}

// Riders who stay off the road on weak phones are ranked all the same.
std::vector<RankingRow> RaceStandings::RankRiders(JerseyType ranking) const {
    std::vector<Cyclist*> riders = race.Cyclists;
    for (Team& team : race.Teams) {
        team.CalculateValuesForInactives();
        riders.insert(riders.end(), team.InactiveCyclists.begin(), team.InactiveCyclists.end());
    }
    std::vector<RankingRow> rows;
    for (const Cyclist* cyclist : race.Rankings.Order(riders, ranking))
        rows.push_back({0, cyclist->StaticData().Name, cyclist->Team.Start.Data,
                        cyclist->StaticData().Nationality, ValueOf(*cyclist, ranking, Rules())});
    return rows;
}

std::vector<RankingRow> RaceStandings::Rank(JerseyType ranking) const {
    std::vector<RankingRow> rows =
        ranking == JerseyType::TEAM_JERSEY ? RankTeams() : RankRiders(ranking);
    Number(rows);
    return rows;
}

} // namespace Kwy
