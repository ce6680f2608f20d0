#include "race/ai/LeaderStrategy.h"

namespace Kwy {

LeaderStrategyHandler::LeaderStrategyHandler(Cyclist& cyclist, StrategyAims aims,
                                             float firstDecision)
    : CyclistStrategyHandler(cyclist, aims), actionRevalidationTimer(firstDecision) {
    IsStrategyExecutor = true;
}

void LeaderStrategyHandler::Update(float seconds) {
    actionRevalidationTimer -= seconds;
    if (actionRevalidationTimer <= 0) {
        RevalidateAction(false);
    } else if (Aims.Poi && Aims.Poi->Position.x <= cyclist.Position().x &&
               cyclist.StateHandler.IsOffensive()) {
        Aims.Poi = nullptr;
        actionRevalidationTimer = REVALIDATION_SECONDS;
        RevalidateAction(false);
    }
}

bool LeaderStrategyHandler::ActionFinished(CyclistActionType action) {
    if (cyclist.StateHandler.IsDoingInfiniteAction())
        return false;
    RevalidateAction(true);
    return true;
}

void LeaderStrategyHandler::RevalidateAction(bool actionFinished) {
    actionRevalidationTimer = REVALIDATION_SECONDS;
    Aims.Poi = AIManager::GetPointOfInterest(Aims.Objective, cyclist);
    Aims.Rival = AIManager::GetRival(Aims.Objective, cyclist);
    TakeAction(actionFinished);
}

float LeaderStrategyHandler::ShareOfStage() const {
    return cyclist.Position().x / cyclist.Race.Map.LengthInSceneValue;
}

} // namespace Kwy
