#include "race/engine/CyclistStrategyHandler.h"

#include "race/ai/AutoplayStrategy.h"
#include "race/ai/ExecutorStrategy.h"
#include "race/ai/Objectives.h"
#include "race/ai/ScenarioStrategy.h"
#include "race/ai/TeammateStrategy.h"

#include <algorithm>

namespace Kwy {

CyclistStrategyHandler::CyclistStrategyHandler(Cyclist& cyclist, StrategyAims aims)
    : Aims(aims), cyclist(cyclist) {}

void CyclistStrategyHandler::Reset(Gate* poi, Cyclist* rival) {
    Aims.Poi = poi;
    Aims.Rival = rival;
}

bool CyclistStrategyHandler::ShouldBeInterestedByMountainGates() const {
    if (cyclist.IsPlayerCyclist && Aims.Objective)
        return Aims.Objective->Type == CyclistAIObjectiveType::FOCUS_ON_MOUNTAIN_POINTS;
    return cyclist.Type() == CyclistType::CLIMBER;
}

// In a team that wants to win by an escape, only the first three riders go after their leader, who
// is mostly one of them.
static CyclistTeammateStrategyHandler::Following FollowingOf(const Cyclist& cyclist) {
    using Following = CyclistTeammateStrategyHandler::Following;
    const auto& team = cyclist.Team.Cyclists;
    return std::ranges::find(team, &cyclist) - team.begin() >= 3 ? Following::STAYS
                                                                 : Following::ALONE;
}

std::unique_ptr<CyclistStrategyHandler> MakeStrategyHandler(StrategyType type, Cyclist& cyclist,
                                                            StrategyAims aims) {
    using Teammate = CyclistTeammateStrategyHandler;
    switch (type) {
    case StrategyType::NONE:
    case StrategyType::TEAMMATE:
        break;
    case StrategyType::TEAMMATE_WIN_BY_FINAL_SPRINT:
    case StrategyType::TEAMMATE_FOCUS_ON_POINTS:
        return std::make_unique<Teammate>(cyclist, aims, Teammate::Following::WITH_TRAIN);
    case StrategyType::TEAMMATE_WIN_BY_ESCAPE:
        return std::make_unique<Teammate>(cyclist, aims, FollowingOf(cyclist));
    case StrategyType::EXECUTOR:
        return std::make_unique<CyclistExecutorStrategyHandler>(cyclist, aims);
    case StrategyType::AUTOPLAY:
        return std::make_unique<CyclistAutoplayStrategyHandler>(cyclist, aims);
    case StrategyType::SCENARIO_ESCAPE:
        return std::make_unique<CyclistScenarioStrategyHandler>(cyclist, aims);
    case StrategyType::SCENARIO_BIG_ESCAPE:
        return std::make_unique<CyclistScenarioBigEscapeStrategyHandler>(cyclist, aims);
    case StrategyType::SCENARIO_PELOTON_SPEED_UP:
        return std::make_unique<CyclistScenarioPelotonSpeedUpStrategyHandler>(cyclist, aims);
    }
    return std::make_unique<CyclistStrategyHandler>(cyclist, aims);
}

} // namespace Kwy
