#pragma once

#include "race/ai/ActionState.h"

namespace Kwy {

// A teammate leads the sprinter out until the gate is near; then the sprinter gives all he has.
class CyclistStateSprintingSprintWithSomeone : public ActionState {
public:
    explicit CyclistStateSprintingSprintWithSomeone(Cyclist& sprinter);
    void OnEnterState() override;
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override { return EnoughEnergy(); }
    bool IsFailed() override;
    bool IsCompleted() override;
    void OnExitState() override;

private:
    Cyclist* FindPossibleHelpingCyclist() const;

    Cyclist* helpingCyclist = nullptr;
    const Gate* targetGate;
};

// The one who leads him out.
class CyclistStateSprintingSprintWithSomeoneHelper : public ActionState {
public:
    CyclistStateSprintingSprintWithSomeoneHelper(Cyclist& cyclist, Cyclist& sprinter);
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override { return sprinter && EnoughEnergy(); }
    bool IsFailed() override;
    void OnExitState() override { cyclist->SetTargetLane(-1); }
    void End(const Cyclist& endingSprinter); // he may do something else now

private:
    Cyclist* sprinter;
};

} // namespace Kwy
