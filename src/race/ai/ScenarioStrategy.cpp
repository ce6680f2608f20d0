#include "race/ai/ScenarioStrategy.h"

namespace Kwy {

using enum CyclistActionType;

CyclistScenarioStrategyHandler::CyclistScenarioStrategyHandler(Cyclist& cyclist, StrategyAims aims)
    : LeaderStrategyHandler(cyclist, aims, cyclist.Race.Random.Between(0.0f, REVALIDATION_SECONDS)),
      stagePercentWhenToEscape(cyclist.Race.Random.Between(0.02f, 0.4f)),
      shouldCreateTrainWhileInPelotonBeforeEscaping(cyclist.Race.Random.Chance(0.3)) {}

void CyclistScenarioStrategyHandler::Begin(CyclistActionType action) {
    if (action != cyclist.Action())
        CyclistState::MakeAction(
            cyclist, action,
            {.checkIfWholeTeamShouldDo = true, .forScenario = true, .showNotifications = true});
}

void CyclistScenarioStrategyHandler::TakeAction(bool actionFinished) {
    const float ridden = ShareOfStage();
    const bool isMountain = cyclist.Race.Map.StaticData->SubType == EtapeSubType::NORMAL_MOUNTAIN;
    if (ridden > 0.9f && isMountain)
        Begin(SPRINTING_ATTACK_WITH_TRAIN);
    else if (ridden > 0.95f)
        Begin(OFFENSIVE_GIVE_ALL_YOU_HAVE);
    else if (ridden > 0.9f)
        Begin(SPRINTING_SPRINT_BEHIND_SOMEONE);
    else if (ridden > stagePercentWhenToEscape)
        Begin(OFFENSIVE_ESCAPE_FROM_PELOTON);
    else if (shouldCreateTrainWhileInPelotonBeforeEscaping &&
             cyclist.Action() != OFFENSIVE_ESCAPE_FROM_PELOTON)
        Begin(SPRINTING_CREATE_TRAIN);
}

void CyclistScenarioStrategyHandler::SprintByStrength() {
    switch (cyclist.Team.StrengthIndex) {
    case 0:
        return Begin(SPRINTING_ATTACK_WITH_TRAIN);
    case 1:
        return Begin(SPRINTING_SPRINT_BEHIND_SOMEONE);
    case 2:
    case 3:
        return Begin(OFFENSIVE_GIVE_ALL_YOU_HAVE);
    default:
        return;
    }
}

// All who escape together go at one place of the stage: the one that was drawn last.
CyclistScenarioBigEscapeStrategyHandler::CyclistScenarioBigEscapeStrategyHandler(Cyclist& cyclist,
                                                                                 StrategyAims aims)
    : CyclistScenarioStrategyHandler(cyclist, aims) {
    cyclist.Race.WhenToEscapeStageLengthPercentage = cyclist.Race.Random.Between(0.35f, 0.45f);
}

void CyclistScenarioBigEscapeStrategyHandler::RevalidateAction(bool actionFinished) {
    actionRevalidationTimer = REVALIDATION_SECONDS;
    const float ridden = ShareOfStage();
    if (ridden > 0.9f)
        SprintByStrength();
    else if (ridden <= cyclist.Race.WhenToEscapeStageLengthPercentage)
        Begin(GROUP_REACH_FRONT);
    else if (cyclist.Group()->Type == GroupType::ECHAPE)
        Begin(GROUP_SHARE_EFFORT);
    else
        Begin(SPRINTING_ATTACK_WITH_TRAIN);
}

// The base class may begin an escape; this replaces it at once.
void CyclistScenarioPelotonSpeedUpStrategyHandler::TakeAction(bool actionFinished) {
    CyclistScenarioStrategyHandler::TakeAction(actionFinished);
    const float ridden = ShareOfStage();
    if (ridden > 0.8f)
        SprintByStrength();
    else if (ridden > 0.75f)
        Begin(SPRINTING_ATTACK_WITH_TRAIN);
    else
        Begin(GROUP_REACH_FRONT);
}

} // namespace Kwy
