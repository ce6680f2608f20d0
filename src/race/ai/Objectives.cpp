#include "race/ai/Objectives.h"

#include "data/RankingRules.h"
#include "data/SaveHelper.h"
#include "race/engine/Race.h"

#include <algorithm>

namespace Kwy {

using enum CyclistAIObjectiveType;

// In the order in which a team looks for one that suits it.
constexpr CyclistAIObjectiveType OBJECTIVES[] = {WIN_BY_FINAL_SPRINT, WIN_BY_ESCAPE,
                                                 FOCUS_ON_POINTS, FOCUS_ON_MOUNTAIN_POINTS};

std::string GetCyclistAIObjectiveFileName(CyclistAIObjectiveType type) {
    switch (type) {
    case WIN_BY_FINAL_SPRINT:
        return "kwy2016_static_cyclist_strategy_final_sprint";
    case WIN_BY_ESCAPE:
        return "kwy2016_static_cyclist_strategy_escape";
    case FOCUS_ON_POINTS:
        return "kwy2016_static_cyclist_strategy_points";
    case FOCUS_ON_MOUNTAIN_POINTS:
        return "kwy2016_static_cyclist_strategy_mountain_points";
    }
    return "error";
}

std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>>
SaveHelper::LoadCyclistAIObjectiveStaticDataList() {
    std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> objectives;
    for (CyclistAIObjectiveType type : OBJECTIVES) {
        const std::string label = GetCyclistAIObjectiveFileName(type);
        objectives.push_back(std::make_shared<CyclistAIObjectiveStaticData>(
            CyclistAIObjectiveStaticData{type, DownloadedNetworkData::LoadNeuralNetwork(label)}));
        DownloadedNetworkData::RemoveNeuralNetwork(label);
    }
    return objectives;
}

static bool IsMountain(const EtapeStaticData& stage) {
    return stage.SubType == EtapeSubType::NORMAL_MOUNTAIN;
}

bool CyclistAIObjectiveStaticData::IsPossible(const EtapeStaticData& stage, int teamIndex) const {
    const bool isForMountains = Type == WIN_BY_ESCAPE || Type == FOCUS_ON_MOUNTAIN_POINTS;
    const bool isWin = Type == WIN_BY_FINAL_SPRINT || Type == WIN_BY_ESCAPE;
    return isForMountains == IsMountain(stage) && (!isWin || teamIndex % 2 == 0);
}

namespace AIManager {

// The player's team goes for the points that its last star asks for, else for the win.
static CyclistAIObjectiveType ObjectiveOfPlayer(const Race& race) {
    const EtapeStaticData& stage = *race.Map.StaticData;
    const auto& tiers = stage.ObjectivesStaticData.Objectives;
    constexpr std::size_t LAST = std::size_t(EtapeObjectiveTier::STARS_3);
    if (!race.Setup.IsMultiplayer() && !race.Setup.IsTutorial() && tiers.size() > LAST) {
        if (tiers[LAST].SprintPointsToGather > 0)
            return FOCUS_ON_POINTS;
        if (tiers[LAST].MountainPointsToGather > 0)
            return FOCUS_ON_MOUNTAIN_POINTS;
    }
    return IsMountain(stage) ? WIN_BY_ESCAPE : WIN_BY_FINAL_SPRINT;
}

const CyclistAIObjectiveStaticData* SelectObjectiveForTeam(const Race& race, const Team& team) {
    const auto& objectives = *race.Setup.Tables.AIObjectiveStaticDataList;
    const int index = race.Setup.IsMultiplayer() ? 0 : team.Index;
    const auto found = std::ranges::find_if(objectives, [&](const auto& objective) {
        return team.IsPlayerTeam() ? objective->Type == ObjectiveOfPlayer(race)
                                   : objective->IsPossible(*race.Map.StaticData, index);
    });
    return found == objectives.end() ? nullptr : found->get();
}

CyclistAIObjectiveType TypeOf(const CyclistAIObjectiveStaticData& objective) {
    return objective.Type;
}

Gate* GetPointOfInterest(const CyclistAIObjectiveStaticData* objective, Cyclist& cyclist) {
    if (!objective)
        return nullptr;
    Map& map = cyclist.Race.Map;
    if (objective->Type == WIN_BY_FINAL_SPRINT || objective->Type == WIN_BY_ESCAPE)
        return map.FinishingLine;
    if (!cyclist.ExecutorStrategy())
        return nullptr;
    const bool mountains = cyclist.ExecutorStrategy()->ShouldBeInterestedByMountainGates();
    Gate* nearest = nullptr;
    for (Gate& gate : map.Gates) {
        const EtapeGateStaticData& line = *gate.Data->StaticData;
        if ((mountains ? line.IsMountainGate() : line.IsSprintGate()) && gate.Data->IsValid() &&
            gate.Position.x > cyclist.Position().x &&
            (!nearest || gate.Position.x < nearest->Position.x))
            nearest = &gate;
    }
    return nearest;
}

Cyclist* GetRival(const CyclistAIObjectiveStaticData* objective, const Cyclist& cyclist) {
    if (objective)
        for (Cyclist* other : cyclist.Race.Cyclists) // from front to back
            if (&other->Team != &cyclist.Team)
                return other;
    return nullptr;
}

} // namespace AIManager

} // namespace Kwy
