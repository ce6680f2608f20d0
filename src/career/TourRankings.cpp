#include "career/TourRankings.h"

#include "career/CompetitionStateData.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"

#include <algorithm>

namespace Kwy {

std::vector<TourRankings::Row> TourRankings::Rank(JerseyType ranking) const {
    const std::vector<CyclistDataPtr>& riders = competition.TourCyclists();
    std::vector<RankedValues> won;
    for (const CyclistDataPtr& rider : riders)
        won.push_back(ResultsAfter(stages, competition, *rider));
    std::vector<Row> rows;
    for (const std::size_t i : RankingOrder(won, ranking, competition.StaticData->Type))
        rows.push_back({riders[i], won[i]});
    return rows;
}

TourRankings::Row TourRankings::Leader(JerseyType ranking) const {
    const std::vector<Row> rows = Rank(ranking);
    return rows.empty() ? Row() : rows.front();
}

void TourRankings::GiveJerseys() const {
    const Row sprint = Leader(JerseyType::SPRINT_RANKING_JERSEY),
              mountain = Leader(JerseyType::MOUNTAIN_RANKING_JERSEY);
    Kwy::GiveJerseys(competition.TourCyclists(),
                     {Leader(JerseyType::ADDITIONAL_RANKING_JERSEY).rider,
                      sprint.won.SprintPoints > 0 ? sprint.rider : nullptr,
                      mountain.won.MountainPoints > 0 ? mountain.rider : nullptr, Winner()});
}

void TourRankings::RecordFinishedTour() const {
    const std::vector<Row> time = Rank(JerseyType::TIME_RANKING_JERSEY),
                           sprint = Rank(JerseyType::SPRINT_RANKING_JERSEY),
                           mountain = Rank(JerseyType::MOUNTAIN_RANKING_JERSEY);
    for (const CyclistDataPtr& rider : competition.PlayerTeam->Cyclists) {
        const auto placeIn = [&rider](const std::vector<Row>& rows) {
            return int(std::ranges::find(rows, rider, &Row::rider) - rows.begin()) + 1;
        };
        OrbituneManager::Instance()
            .GetCyclistStatisticsData(rider->CyclistId())
            ->CompetitionFinishedUpdate(competition.StaticData->CompetitionId, placeIn(time),
                                        placeIn(sprint), placeIn(mountain), false);
    }
}

CyclistDataPtr TourRankings::Winner() const {
    return Leader(JerseyType::TIME_RANKING_JERSEY).rider;
}

int TourRankings::PlaceOfPlayer() const {
    const std::vector<Row> rows = Rank(JerseyType::TIME_RANKING_JERSEY);
    const auto best = std::ranges::find_if(rows, [this](const Row& row) {
        return row.rider->TeamData.lock() == competition.PlayerTeam;
    });
    return int(best - rows.begin()) + 1;
}

} // namespace Kwy
