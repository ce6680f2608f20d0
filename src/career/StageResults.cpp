#include "career/StageResults.h"

#include "base/Log.h"
#include "base/Random.h"
#include "base/Sorting.h"
#include "career/CompetitionStateData.h"
#include "runtime/Globals.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <ranges>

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

void GiveJerseys(const std::vector<CyclistDataPtr>& riders, const RankingLeaders& leaders) {
    for (const CyclistDataPtr& rider : riders) {
        rider->JerseyType = JerseyType::TEAM_JERSEY;
        rider->IsAdditionalRankingJerseyWearer = rider == leaders.additional;
        rider->IsSprintRankingJerseyWearer = rider == leaders.sprint;
        rider->IsMountainRankingJerseyWearer = rider == leaders.mountain;
        rider->IsTimeRankingJerseyWearer = rider == leaders.time;
    }
    const auto wear = [](const CyclistDataPtr& rider, JerseyType jersey) {
        if (rider)
            rider->JerseyType = jersey;
    };
    wear(leaders.additional, JerseyType::ADDITIONAL_RANKING_JERSEY);
    wear(leaders.sprint, JerseyType::SPRINT_RANKING_JERSEY);
    wear(leaders.mountain, JerseyType::MOUNTAIN_RANKING_JERSEY);
    wear(leaders.time, JerseyType::TIME_RANKING_JERSEY);
}

void RestTiredCyclists(const std::vector<CyclistDataPtr>& riders) {
    constexpr float RESTED = 5000;
    for (const CyclistDataPtr& rider : riders)
        rider->Energy = std::max(rider->Energy, RESTED);
}

void AutoAssignCyclistEnergy(TeamData& team, const EtapeData& stage, int points) {
    const JerseyType jersey = stage.StaticData->SubType == EtapeSubType::NORMAL_MOUNTAIN
                                  ? JerseyType::MOUNTAIN_RANKING_JERSEY
                                  : JerseyType::SPRINT_RANKING_JERSEY;
    const auto race = stage.CompetitionStateDataReference.lock();
    std::vector<CyclistDataPtr> riders = team.Cyclists;
    SortBy(riders, [&](const CyclistDataPtr& rider) {
        const RankedValues before = ResultsAfter(stage.StaticData->EtapeNumber - 1, *race, *rider);
        return before.Time - before.In(jersey) / 1000;
    });
    std::stable_partition(riders.begin(), riders.end(),
                          [](const CyclistDataPtr& rider) { return rider->IsLeader(); });
    for (const CyclistDataPtr& rider : riders)
        for (; points > 0 && rider->Energy < CyclistData::MAX_ENERGY; --points)
            rider->Energy = std::min(rider->Energy + Globals::CYCLIST_ENERGY_FOR_ONE_ENERGY_POINT,
                                     CyclistData::MAX_ENERGY);
}

std::vector<int> GetListOfEnergyPointsForEachCyclist(const TeamData& team) {
    std::vector<int> points;
    for (const CyclistDataPtr& rider : team.Cyclists)
        points.push_back(int(std::ceil((CyclistData::MAX_ENERGY - std::max(rider->Energy, 0.0f)) /
                                       Globals::CYCLIST_ENERGY_FOR_ONE_ENERGY_POINT)));
    const int wanted = std::accumulate(points.begin(), points.end(), 0);
    const int tooMany = wanted - Globals::OVERNIGHT_RECOVERY_ENERGY_POINTS_FOR_WHOLE_TEAM;
    for (int i = 0; i < tooMany; ++i)
        --points[std::size_t(i) % points.size()];
    return points;
}

bool AddEnergyForCyclist(CyclistData& rider) {
    if (rider.Energy == CyclistData::MAX_ENERGY)
        return false;
    rider.Energy = std::clamp(rider.Energy + Globals::CYCLIST_ENERGY_FOR_ONE_ENERGY_POINT, 0.0f,
                              CyclistData::MAX_ENERGY);
    return true;
}

namespace {

// The position of the rider's team in the competition, and his position in it.
struct Slot {
    std::size_t team = 0, rider = 0;
    bool isFound = false;
};

Slot FindSlot(const EtapeData& stage, const CyclistData& rider) {
    const CompetitionStatePtr competition = stage.CompetitionStateDataReference.lock();
    const TeamDataPtr team = rider.TeamData.lock();
    if (!competition || !team)
        return {};
    const auto& teams = competition->TourTeams;
    const auto row = std::ranges::find(teams, team);
    const auto slot = std::ranges::find_if(
        team->Cyclists, [&](const CyclistDataPtr& other) { return other.get() == &rider; });
    const Slot found{std::size_t(row - teams.begin()), std::size_t(slot - team->Cyclists.begin()),
                     row != teams.end() && slot != team->Cyclists.end()};
    return found.isFound && found.team < stage.Rankings.size() &&
                   found.rider < TeamRankingData::CYCLISTS
               ? found
               : Slot();
}

} // namespace

float GetStageTime(const EtapeData& stage, const CyclistData& rider) {
    const Slot slot = FindSlot(stage, rider);
    return slot.isFound ? stage.Rankings[slot.team].Time[slot.rider] : 0;
}

void AddRankingValues(EtapeData& stage, const CyclistData& rider, float time, int sprintPoints,
                      int mountainPoints) {
    const Slot slot = FindSlot(stage, rider);
    if (!slot.isFound)
        return;
    TeamRankingData& results = stage.Rankings[slot.team];
    results.Time[slot.rider] += time;
    results.SprintPoints[slot.rider] += sprintPoints;
    results.MountainPoints[slot.rider] += mountainPoints;
}

RankedValues ResultsAfter(int stages, const CompetitionStateData& race, const CyclistData& rider) {
    RankedValues sum;
    sum.Age = rider.StaticData ? rider.StaticData->Age : 0;
    for (const EtapeDataPtr& stage : race.EtapesDataList | std::views::take(stages))
        if (const Slot slot = FindSlot(*stage, rider); slot.isFound) {
            const TeamRankingData& results = stage->Rankings[slot.team];
            sum.Time += results.Time[slot.rider];
            sum.SprintPoints += results.SprintPoints[slot.rider];
            sum.MountainPoints += results.MountainPoints[slot.rider];
        }
    return sum;
}

namespace {

constexpr float DEFAULT_BEST_TIME = 1000, DEFAULT_WORST_TIME = 2000,
                FORM_OF_THE_DAY = 30;       // seconds
constexpr float RIVALS_VALUE_SHARE = 0.78f; // of the value that the season recommends to the player

// The rivals are the same riders in every season, so their values are scaled to the season's
// recommended value.
std::vector<float> ValuesInSeason(const CompetitionStateData& competition,
                                  const std::vector<CyclistDataPtr>& riders,
                                  const EtapeStaticData& stage) {
    std::vector<float> values;
    float rivalsSum = 0;
    int rivals = 0;
    const auto isRival = [&](const CyclistDataPtr& rider) {
        return rider->TeamData.lock() != competition.PlayerTeam;
    };
    for (const CyclistDataPtr& rider : riders) {
        values.push_back(rider->GetOverallValue());
        if (isRival(rider)) {
            rivalsSum += values.back();
            ++rivals;
        }
    }
    const float wanted = stage.GetRecommendedGearscore(competition.SeasonNumber);
    if (rivalsSum > 0 && wanted > 0)
        for (std::size_t i = 0; i < riders.size(); ++i)
            if (isRival(riders[i]))
                values[i] *= RIVALS_VALUE_SHARE * wanted * float(rivals) / rivalsSum;
    return values;
}

// The times that follow from the riders' values, in the same order: the best rider gets the stage's
// best time.
std::vector<float> ExpectedTimes(const std::vector<float>& values, const EtapeStaticData& stage) {
    const float best = stage.BestTimeTrialTime > 0 ? stage.BestTimeTrialTime : DEFAULT_BEST_TIME;
    const float worst =
        stage.WorstTimeTrialTime > 0 ? stage.WorstTimeTrialTime : DEFAULT_WORST_TIME;
    const auto [low, high] = std::minmax_element(values.begin(), values.end());
    std::vector<float> times;
    for (const float value : values)
        times.push_back(*high > *low ? best + (worst - best) * (*high - value) / (*high - *low)
                                     : best);
    return times;
}

// All riders of a team get the time of the third one.
void RideTogether(std::vector<float>& times, const std::vector<CyclistDataPtr>& riders) {
    const std::vector<float> alone = times;
    for (std::size_t i = 0; i < riders.size(); ++i) {
        const TeamDataPtr team = riders[i]->TeamData.lock();
        const CyclistDataPtr& pace = team->Cyclists[team->Cyclists.size() < 3 ? 0 : 2];
        times[i] = alone[std::size_t(std::ranges::find(riders, pace) - riders.begin())];
    }
}

} // namespace

PlayerResult DrawStageResults(CompetitionStateData& competition, EtapeData& stage,
                              bool isTeamTimeTrial, const GatePointRules& rules, Random& random) {
    const std::vector<CyclistDataPtr>& riders = competition.TourCyclists();
    const std::vector<float> expected =
        ExpectedTimes(ValuesInSeason(competition, riders, *stage.StaticData), *stage.StaticData);
    Order strongest(riders.size());
    std::iota(strongest.begin(), strongest.end(), std::size_t(0));
    SortOrder(strongest, [&](std::size_t i) { return expected[i]; });

    const int rawRules = competition.StaticData->TypeRawValue;
    stage.Rankings.assign(competition.TourTeams.size(), {});
    PlayerResult player{std::numeric_limits<int>::max()};
    for (const GateDataPtr& gate : stage.EtapeGatesData) {
        const EtapeGateStaticData& data = *gate->StaticData;
        std::vector<float> times(riders.size());
        for (const std::size_t i : strongest)
            times[i] = random.Between(expected[i] - FORM_OF_THE_DAY, expected[i] + FORM_OF_THE_DAY);
        if (isTeamTimeTrial)
            RideTogether(times, riders);
        Order order = strongest;
        SortOrder(order, [&](std::size_t i) { return times[i]; });

        gate->Ranking.clear();
        gate->CyclistsTime.clear();
        for (const std::size_t i : order) {
            gate->Ranking.push_back(int(i));
            const int place = int(gate->Ranking.size());
            const int bonus = data.IsFinishLine ? BonusTimeOnArrival(place, rules, rawRules) : 0;
            gate->CyclistsTime.push_back(times[i] + float(place) / 1000 - float(bonus));
            const int sprint = SprintPointForGate(*stage.StaticData, data, place, rules, rawRules);
            const int mountain = MountainPointForGate(data, place, rules, rawRules);
            AddRankingValues(stage, *riders[i], data.IsFinishLine ? times[i] : 0, sprint, mountain);
            if (riders[i]->TeamData.lock() != competition.PlayerTeam)
                continue;
            player.SprintPoints += sprint;
            player.MountainPoints += mountain;
            if (data.IsFinishLine)
                player.BestPlace = std::min(player.BestPlace, place);
        }
    }
    return player;
}

} // namespace Kwy
