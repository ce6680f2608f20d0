#include "career/TourRankings.h"

#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"

#include <algorithm>
#include <utility>

namespace Kwy {

TourRankings::TourRankings(CompetitionStateData& newCompetition) : competition(newCompetition) {
    // Counts up to the last stage; those that were not ridden yet add nothing.
    EtapeDataPtr& counted = Career().StageOfShownResults;
    const EtapeDataPtr before = std::exchange(counted, competition.EtapesDataList.back());
    const auto rank = [this](JerseyType jersey) {
        return OrderForJerseyRanking(competition.TourCyclists(), jersey,
                                     competition.StaticData->Type);
    };
    time = rank(JerseyType::TIME_RANKING_JERSEY);
    sprint = rank(JerseyType::SPRINT_RANKING_JERSEY);
    mountain = rank(JerseyType::MOUNTAIN_RANKING_JERSEY);
    additional = rank(JerseyType::ADDITIONAL_RANKING_JERSEY);
    hasSprintPoints = !sprint.empty() && sprint.front()->SprintPoints() > 0;
    hasMountainPoints = !mountain.empty() && mountain.front()->MountainPoints() > 0;
    counted = before;
}

void TourRankings::GiveJerseys() const {
    if (time.empty())
        return;
    Kwy::GiveJerseys(competition.TourCyclists(),
                     {additional.empty() ? nullptr : additional.front(),
                      hasSprintPoints ? sprint.front() : nullptr,
                      hasMountainPoints ? mountain.front() : nullptr, time.front()});
}

void TourRankings::RecordFinishedTour() const {
    for (const CyclistDataPtr& rider : competition.PlayerTeam->Cyclists) {
        const auto placeIn = [&rider](const std::vector<CyclistDataPtr>& ranking) {
            return int(std::ranges::find(ranking, rider) - ranking.begin()) + 1;
        };
        OrbituneManager::Instance()
            .GetCyclistStatisticsData(rider->CyclistId())
            ->CompetitionFinishedUpdate(competition.StaticData->CompetitionId, placeIn(time),
                                        placeIn(sprint), placeIn(mountain), false);
    }
}

CyclistDataPtr TourRankings::Winner() const {
    return time.empty() ? nullptr : time.front();
}

int TourRankings::PlaceOfPlayer() const {
    const auto best = std::ranges::find_if(time, [this](const CyclistDataPtr& rider) {
        return rider->TeamData.lock() == competition.PlayerTeam;
    });
    return int(best - time.begin()) + 1;
}

} // namespace Kwy
