#include "race/engine/StatisticsHelper.h"

#include "data/RankingRules.h"
#include "race/engine/Race.h"

#include <algorithm>
#include <limits>

namespace Kwy {

namespace {

using Position = int CyclistRankingDataHandler::*;
using Points = int CyclistRankingDataHandler::*;

void Number(const std::vector<Cyclist*>& ranking, Position position) {
    for (std::size_t i = 0; i < ranking.size(); ++i)
        ranking[i]->Standings.*position = int(i);
}

float PointsBeforeTime(const Cyclist& cyclist, Points points) {
    return (1000 / (cyclist.Start.TotalTime + 1) + float(cyclist.Standings.*points)) * 1000000;
}

void MoveUp(std::vector<Cyclist*>& ranking, Cyclist& cyclist, Position position, Points points) {
    int& place = cyclist.Standings.*position;
    for (; place > 0; --place) {
        Cyclist*& ahead = ranking[std::size_t(place - 1)];
        if (PointsBeforeTime(cyclist, points) <= PointsBeforeTime(*ahead, points))
            return;
        ++(ahead->Standings.*position);
        std::swap(ahead, ranking[std::size_t(place)]);
    }
}

} // namespace

std::vector<Cyclist*> StatisticsHelper::Order(const std::vector<Cyclist*>& cyclists,
                                              JerseyType jerseyType) const {
    std::vector<RankedValues> values;
    for (const Cyclist* cyclist : cyclists) {
        const CyclistRankingDataHandler& standings = cyclist->Standings;
        values.push_back({standings.VirtualTime, standings.VirtualSprintPoints,
                          standings.VirtualMountainPoints, cyclist->StaticData().Age,
                          standings.VirtualOstranaCombinedRankingPoints});
    }
    std::vector<Cyclist*> ranking;
    for (std::size_t i : RankingOrder(values, jerseyType, race.Setup.CompetitionType))
        ranking.push_back(cyclists[i]);
    for (std::size_t i = 0; i < cyclists.size(); ++i)
        cyclists[i]->Standings.VirtualOstranaCombinedRankingPoints = values[i].CombinedPoints;
    return ranking;
}

void StatisticsHelper::StartRanking() {
    TimeRanking = Order(race.Cyclists, JerseyType::TIME_RANKING_JERSEY);
    MountainRanking = Order(race.Cyclists, JerseyType::MOUNTAIN_RANKING_JERSEY);
    SprintRanking = Order(race.Cyclists, JerseyType::SPRINT_RANKING_JERSEY);
    AdditionalRanking = Order(race.Cyclists, JerseyType::ADDITIONAL_RANKING_JERSEY);
    Number(TimeRanking, &CyclistRankingDataHandler::VirtualTimeRankingPosition);
    Number(MountainRanking, &CyclistRankingDataHandler::VirtualMountainRankingPosition);
    Number(SprintRanking, &CyclistRankingDataHandler::VirtualSprintRankingPosition);
    Number(AdditionalRanking, &CyclistRankingDataHandler::VirtualAdditionalRankingPosition);
}

void StatisticsHelper::UpdateVirtualTimeRanking() {
    const float now = race.GetCurrentRaceTime();
    const float multiplier = race.Map.StaticData->TimeFakingMultiplicator;
    const float finish = race.Map.FinishingLine->Position.x;
    // A rider who stands still comes in last.
    const auto timeFor = [multiplier](float way, float velocity) {
        return velocity > 0 ? std::max(0.0f, way) / velocity * multiplier
                            : std::numeric_limits<float>::max() / 1e6f;
    };
    float behind = 0;
    const Cyclist* ahead = nullptr;
    for (Cyclist* cyclist : race.Cyclists) {
        float& time = cyclist->Standings.VirtualTime;
        const float x = cyclist->Position().x;
        if (cyclist->Finished) {
            // He keeps the time of the finish.
        } else if (!ahead) {
            time = now;
        } else if (ahead->Finished) {
            time = now + timeFor(finish - x, cyclist->ForwardVelocity());
        } else {
            behind += timeFor(ahead->Position().x - x, cyclist->ForwardVelocity());
            time = now + behind;
        }
        ahead = cyclist;
    }
    TimeRanking = Order(race.Cyclists, JerseyType::TIME_RANKING_JERSEY);
    AdditionalRanking = Order(race.Cyclists, JerseyType::ADDITIONAL_RANKING_JERSEY);
    Number(TimeRanking, &CyclistRankingDataHandler::VirtualTimeRankingPosition);
    Number(AdditionalRanking, &CyclistRankingDataHandler::VirtualAdditionalRankingPosition);
}

void StatisticsHelper::ReorderSprintRanking(Cyclist& cyclist) {
    MoveUp(SprintRanking, cyclist, &CyclistRankingDataHandler::VirtualSprintRankingPosition,
           &CyclistRankingDataHandler::VirtualSprintPoints);
}

void StatisticsHelper::ReorderMountainRanking(Cyclist& cyclist) {
    MoveUp(MountainRanking, cyclist, &CyclistRankingDataHandler::VirtualMountainRankingPosition,
           &CyclistRankingDataHandler::VirtualMountainPoints);
}

int StatisticsHelper::GetMainRankingIndex(const Cyclist& cyclist) const {
    return TimeRanking.empty() ? 1 : cyclist.Standings.VirtualTimeRankingPosition;
}

} // namespace Kwy
