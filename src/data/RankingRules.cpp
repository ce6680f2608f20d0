#include "data/RankingRules.h"

#include "base/Log.h"
#include "base/Sorting.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <numeric>

namespace Kwy {

namespace {

const EtapeGateTypeStaticData* RulesOf(const GatePointRules& rules, int rawRuleValue) {
    const auto found = rules.find(rawRuleValue);
    return found == rules.end() ? nullptr : &found->second;
}

int GetPointsForGateType(const std::vector<int>& points, int place) {
    if (place < 1)
        return std::accumulate(points.begin(), points.end(), 0);
    return place <= int(points.size()) ? points[std::size_t(place - 1)] : 0;
}

using Order = std::vector<std::size_t>;

template <typename Key>
void SortOrder(Order& order, Key key, bool largestFirst = false) {
    SortBy(order, [&](std::size_t i) -> float { return key(i); }, largestFirst);
}

// The sum of a rider's places in the rankings by time, sprint points and mountain points.
void CountCombinedPoints(std::vector<RankedValues>& riders, Order order) {
    SortOrder(order, [&](std::size_t i) { return riders[i].Time * 10000; });
    int place = 0;
    for (std::size_t i : order)
        riders[i].CombinedPoints = ++place;
    for (const auto points : {&RankedValues::SprintPoints, &RankedValues::MountainPoints}) {
        SortOrder(order, [&](std::size_t i) { return float(riders[i].*points); }, true);
        place = 0;
        for (std::size_t i : order) {
            ++place;
            int& combined = riders[i].CombinedPoints;
            combined = riders[i].*points < 1 || combined < 1 ? -1 : combined + place;
        }
    }
}

} // namespace

int SprintPointForGate(const EtapeStaticData& stage, const EtapeGateStaticData& gate, int place,
                       const GatePointRules& rules, int rawRuleValue) {
    const EtapeGateTypeStaticData* points = RulesOf(rules, rawRuleValue);
    if (!points)
        return 0;
    if (!gate.IsFinishLine)
        return gate.Type == EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT
                   ? GetPointsForGateType(points->SprintIntermediate, place)
                   : 0;
    switch (stage.Type) {
    case EtapeType::ETAPE_NORMAL:
        switch (stage.FinishType) {
        case EtapeFinishType::ETAPE_FINISH_FLAT:
            return GetPointsForGateType(points->SprintFinishFlat, place);
        case EtapeFinishType::ETAPE_FINISH_MEDIUM_MOUNTAIN:
            return GetPointsForGateType(points->SprintFinishMediumMountains, place);
        case EtapeFinishType::ETAPE_FINISH_HIGH_MOUNTAIN:
            return GetPointsForGateType(points->SprintFinishHardMountains, place);
        }
        return 0;
    case EtapeType::ETAPE_TIME_TRIAL:
    case EtapeType::ETAPE_TEAM_TIME_TRIAL:
        return GetPointsForGateType(points->SprintFinishTimeTrial, place);
    default:
        return 0;
    }
}

int MountainPointForGate(const EtapeGateStaticData& gate, int place, const GatePointRules& rules,
                         int rawRuleValue) {
    const EtapeGateTypeStaticData* points = RulesOf(rules, rawRuleValue);
    if (!points || !gate.IsMountainGate())
        return 0;
    const std::vector<int>* const byCategory[] = {&points->MountainHC, &points->MountainCAT1,
                                                  &points->MountainCAT2, &points->MountainCAT3,
                                                  &points->MountainCAT4};
    const int category = int(gate.Type) - int(EtapeGateType::GATE_TYPE_MOUNTAIN_HC);
    const int won = GetPointsForGateType(*byCategory[category], place);
    return gate.IsFinishLine && points->ShouldPointsBeDoubledForMountainGatesOnFinishLine ? 2 * won
                                                                                          : won;
}

int BonusTimeOnArrival(int place, const GatePointRules& rules, int rawRuleValue) {
    const EtapeGateTypeStaticData* points = RulesOf(rules, rawRuleValue);
    return points && place > 0 ? GetPointsForGateType(points->BonusTimeOnArrival, place) : 0;
}

float RankedValues::In(JerseyType ranking) const {
    return ranking == JerseyType::MOUNTAIN_RANKING_JERSEY ? float(MountainPoints)
           : ranking == JerseyType::SPRINT_RANKING_JERSEY ? float(SprintPoints)
                                                          : Time;
}

std::vector<std::size_t> RankingOrder(std::vector<RankedValues>& riders, JerseyType jerseyType,
                                      CompetitionType competitionType) {
    Order order(riders.size());
    std::iota(order.begin(), order.end(), std::size_t(0));
    const auto byTime = [&](std::size_t i) { return riders[i].Time * 10000; };
    // With equal points the faster rider comes first.
    const auto byPoints = [&](auto points) {
        return [&riders, points](std::size_t i) {
            return (100 / (riders[i].Time + 1) + float(riders[i].*points)) * 1000000;
        };
    };
    switch (jerseyType) {
    case JerseyType::TIME_RANKING_JERSEY:
        SortOrder(order, byTime);
        return order;
    case JerseyType::SPRINT_RANKING_JERSEY:
        SortOrder(order, byPoints(&RankedValues::SprintPoints), true);
        return order;
    case JerseyType::MOUNTAIN_RANKING_JERSEY:
        SortOrder(order, byPoints(&RankedValues::MountainPoints), true);
        return order;
    case JerseyType::ADDITIONAL_RANKING_JERSEY:
        if (competitionType == CompetitionType::OSTRANA_RULES_COMPETITION) {
            CountCombinedPoints(riders, order);
            std::erase_if(order, [&](std::size_t i) { return riders[i].CombinedPoints < 1; });
            SortOrder(order, [&](std::size_t i) {
                return (1 / (riders[i].Time + 1) + float(riders[i].CombinedPoints)) * 10000;
            });
        } else {
            std::erase_if(order, [&](std::size_t i) {
                return riders[i].Age > Globals::RANKING_KWY_WHITE_JERSEY_MAX_AGE;
            });
            SortOrder(order, byTime);
        }
        return order;
    default:
        Log::Error(fmt::format("RankingOrder - wrong jersey type provided: {}", int(jerseyType)));
        return {};
    }
}

} // namespace Kwy
