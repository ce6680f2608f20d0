#include "career/Standings.h"

#include "base/Sorting.h"
#include "career/CompetitionStateData.h"
#include "career/TourRankings.h"

#include <cmath>

namespace Kwy {

namespace {

RankingRow RowOf(const CyclistDataPtr& rider, float value) {
    return {0, rider->Name(), rider->TeamData.lock(),
            rider->StaticData ? rider->StaticData->Nationality : std::string(), value};
}

std::vector<RankingRow> RankTeams(const CompetitionStateData& race, int stages) {
    std::vector<RankingRow> rows;
    for (const TeamDataPtr& team : race.TourTeams) {
        float time = 0;
        for (const CyclistDataPtr& rider : team->Cyclists)
            time += ResultsAfter(stages, race, *rider).Time;
        rows.push_back({0, team->Name(), team, team->Nationality(), time});
    }
    SortBy(rows, [](const RankingRow& row) { return row.value * 10000; });
    return rows;
}

std::vector<RankingRow> RankStage(CompetitionStateData& race, const EtapeData& stage) {
    std::vector<RankingRow> rows;
    for (const CyclistDataPtr& rider : race.TourCyclists())
        rows.push_back(RowOf(rider, GetStageTime(stage, *rider)));
    SortBy(rows, [](const RankingRow& row) { return row.value; });
    return rows;
}

std::vector<RankingRow> RankRiders(CompetitionStateData& race, int stages, JerseyType ranking) {
    const bool isCombined = ranking == JerseyType::ADDITIONAL_RANKING_JERSEY &&
                            race.StaticData->Type == CompetitionType::OSTRANA_RULES_COMPETITION;
    std::vector<RankingRow> rows;
    for (const auto& [rider, won] : TourRankings(race, stages).Rank(ranking))
        rows.push_back(RowOf(rider, isCombined ? float(won.CombinedPoints) : won.In(ranking)));
    return rows;
}

} // namespace

void Standings::Number(std::vector<RankingRow>& rows) {
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i].place = int(i) + 1;
        // The difference of the whole seconds that are shown.
        rows[i].gap = std::floor(rows[i].value) - std::floor(rows.front().value);
    }
}

CareerStandings::CareerStandings(const EtapeDataPtr& stage, int stagesCounted)
    : stage(stage), race(stage->CompetitionStateDataReference.lock()),
      stagesCounted(stagesCounted) {}

std::string CareerStandings::Title() const {
    return race->StaticData->Name;
}

CompetitionType CareerStandings::Rules() const {
    return race->StaticData->Type;
}

bool CareerStandings::HasStageResult() const {
    return !stage->Rankings.empty() && stage->Rankings.front().Time.front() > 0;
}

std::vector<RankingRow> CareerStandings::Rank(JerseyType ranking) const {
    std::vector<RankingRow> rows =
        ranking == JerseyType::TEAM_JERSEY      ? RankTeams(*race, stagesCounted)
        : ranking == JerseyType::UNKNOWN_JERSEY ? RankStage(*race, *stage)
                                                : RankRiders(*race, stagesCounted, ranking);
    Number(rows);
    return rows;
}

} // namespace Kwy
