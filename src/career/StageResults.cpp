#include "career/StageResults.h"

#include "base/Random.h"
#include "base/Sorting.h"
#include "career/CompetitionStateData.h"
#include "runtime/Globals.h"
#include "team/TeamData.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <ranges>

namespace Kwy {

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
    std::vector<std::size_t> strongest(riders.size());
    std::iota(strongest.begin(), strongest.end(), std::size_t(0));
    SortBy(strongest, [&](std::size_t i) { return expected[i]; });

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
        std::vector<std::size_t> order = strongest;
        SortBy(order, [&](std::size_t i) { return times[i]; });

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
