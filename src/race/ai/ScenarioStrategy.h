#pragma once

#include "race/ai/LeaderStrategy.h"

namespace Kwy {

// In long races the strongest teams ride by a script, so that something happens. This leader gets
// away early and sees how far it takes him.
class CyclistScenarioStrategyHandler : public LeaderStrategyHandler {
public:
    CyclistScenarioStrategyHandler(Cyclist& cyclist, StrategyAims aims);
    bool IsEscapeScenario() const override { return true; }

protected:
    void TakeAction(bool actionFinished) override;
    void Begin(CyclistActionType action); // unless he does it already
    // Rides the end of the stage, in a way that depends on the strength of his team.
    void SprintByStrength();

private:
    float stagePercentWhenToEscape;
    bool shouldCreateTrainWhileInPelotonBeforeEscaping;
};

// Four leaders go together, a little before the middle of the stage.
class CyclistScenarioBigEscapeStrategyHandler : public CyclistScenarioStrategyHandler {
public:
    CyclistScenarioBigEscapeStrategyHandler(Cyclist& cyclist, StrategyAims aims);
    void RevalidateAction(bool actionFinished) override;
};

// Four teams drive the peloton, to keep others from getting away.
class CyclistScenarioPelotonSpeedUpStrategyHandler : public CyclistScenarioStrategyHandler {
public:
    using CyclistScenarioStrategyHandler::CyclistScenarioStrategyHandler;
    bool IsEscapeScenario() const override { return false; }

protected:
    void TakeAction(bool actionFinished) override;
};

} // namespace Kwy
