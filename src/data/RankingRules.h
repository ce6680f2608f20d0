#pragma once

#include "data/CareerTables.h"

#include <cstddef>
#include <map>
#include <memory>
#include <vector>

// What riders win at the gates of a stage, and how rankings order them. Races go by these rules,
// and so do stages that are not ridden.
namespace Kwy {

// A gate of a stage during the race: who has passed it, and when.
struct EtapeGateData {
    explicit EtapeGateData(GatePtr data) : StaticData(std::move(data)) {}

    GatePtr StaticData;
    std::vector<int> Ranking;        // rider ids, the first to pass comes first
    std::vector<float> CyclistsTime; // of these riders, in the same order, less their bonuses
    bool FlagNoMorePoints = false;

    bool IsValid() const { return !FlagNoMorePoints; }
};
using GateDataPtr = std::shared_ptr<EtapeGateData>;

using GatePointRules = std::map<int, EtapeGateTypeStaticData>; // by raw rule value

// The values that rankings compare.
struct RankedValues {
    float Time = 0;
    int SprintPoints = 0, MountainPoints = 0;
    int Age = 0;
    int CombinedPoints = 0; // written by the combined ranking: the sum of three places, or -1

    float In(JerseyType ranking) const; // seconds, or points of that kind
};
// Which of the riders is first, second ... The additional ranking leaves out riders who are too old
// or, under Ostrana's rules, lack points of one kind.
std::vector<std::size_t> RankingOrder(std::vector<RankedValues>& riders, JerseyType jerseyType,
                                      CompetitionType competitionType);

// The points for a place at a gate. A place below 1 gives the sum for all places.
int SprintPointForGate(const EtapeStaticData& stage, const EtapeGateStaticData& gate, int place,
                       const GatePointRules& rules, int rawRuleValue);
int MountainPointForGate(const EtapeGateStaticData& gate, int place, const GatePointRules& rules,
                         int rawRuleValue);
// The bonus seconds for the first riders at the finish.
int BonusTimeOnArrival(int place, const GatePointRules& rules, int rawRuleValue);

} // namespace Kwy
