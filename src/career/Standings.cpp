#include "career/Standings.h"

#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "data/GameDataManager.h"
#include "team/TeamData.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

CompetitionStatePtr ShownRace() {
    const EtapeDataPtr& stage = Career().StageOfShownResults;
    return stage ? stage->CompetitionStateDataReference.lock() : Career().GetCurrentCompetition();
}

EtapeDataPtr ShownStage() {
    if (Career().StageOfShownResults)
        return Career().StageOfShownResults;
    return Career().GetSelectedStage();
}

RankingRow RowOf(const CyclistDataPtr& rider, float value) {
    return {0, rider->Name(), rider->TeamData.lock(),
            rider->StaticData ? rider->StaticData->Nationality : std::string(), value};
}

float RankedValue(const CyclistData& rider, JerseyType ranking, CompetitionType rules) {
    switch (ranking) {
    case JerseyType::MOUNTAIN_RANKING_JERSEY:
        return float(rider.MountainPoints());
    case JerseyType::SPRINT_RANKING_JERSEY:
        return float(rider.SprintPoints());
    case JerseyType::ADDITIONAL_RANKING_JERSEY:
        return rules == CompetitionType::OSTRANA_RULES_COMPETITION
                   ? float(rider.CombinedRankingPoints)
                   : rider.TotalTime();
    default:
        return rider.TotalTime();
    }
}

std::vector<RankingRow> RankTeams(const CompetitionStateData& race) {
    std::vector<RankingRow> rows;
    for (const TeamDataPtr& team : OrderForTeamRanking(race.TourTeams))
        rows.push_back({0, team->Name(), team, team->Nationality(), team->TotalTime()});
    return rows;
}

std::vector<RankingRow> RankStage(CompetitionStateData& race) {
    std::vector<RankingRow> rows;
    if (const EtapeDataPtr stage = ShownStage())
        for (const CyclistDataPtr& rider : race.TourCyclists())
            rows.push_back(RowOf(rider, GetStageTime(*stage, *rider)));
    std::ranges::stable_sort(
        rows, [](const RankingRow& a, const RankingRow& b) { return a.value < b.value; });
    return rows;
}

std::vector<RankingRow> RankRiders(CompetitionStateData& race, JerseyType ranking) {
    const CompetitionType rules = race.StaticData->Type;
    std::vector<RankingRow> rows;
    for (const CyclistDataPtr& rider : OrderForJerseyRanking(race.TourCyclists(), ranking, rules))
        rows.push_back(RowOf(rider, RankedValue(*rider, ranking, rules)));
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

std::string CareerStandings::Title() const {
    const CompetitionStatePtr race = ShownRace();
    return race ? race->StaticData->Name : "";
}

CompetitionType CareerStandings::Rules() const {
    const CompetitionStatePtr race = ShownRace();
    return race ? race->StaticData->Type : CompetitionType::VELMARRE_RULES_COMPETITION;
}

bool CareerStandings::HasStageResult() const {
    const EtapeDataPtr stage = ShownStage();
    return stage && !stage->Rankings.empty() && stage->Rankings.front().Time.front() > 0;
}

std::vector<RankingRow> CareerStandings::Rank(JerseyType ranking) const {
    const CompetitionStatePtr race = ShownRace();
    if (!race)
        return {};
    std::vector<RankingRow> rows = ranking == JerseyType::TEAM_JERSEY ? RankTeams(*race)
                                   : ranking == JerseyType::UNKNOWN_JERSEY
                                       ? RankStage(*race)
                                       : RankRiders(*race, ranking);
    Number(rows);
    return rows;
}

} // namespace Kwy
