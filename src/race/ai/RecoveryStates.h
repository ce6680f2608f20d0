#pragma once

#include "race/ai/ActionState.h"

#include <vector>

namespace Kwy {

// Lets the peloton come up, to rest in it.
class CyclistStateRecoveryAwaitNextGroup : public ActionState {
public:
    explicit CyclistStateRecoveryAwaitNextGroup(Cyclist& cyclist)
        : ActionState(cyclist, CyclistActionType::RECOVER_AWAIT_NEXT_GROUP) {}
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override { return !EnoughEnergy(); }
    bool IsCompleted() override;
};

// All that an exhausted rider can do. It takes no energy, so it is always possible.
class CyclistStateRecoveryTryToFinishTheStage : public ActionState {
public:
    explicit CyclistStateRecoveryTryToFinishTheStage(Cyclist& cyclist)
        : ActionState(cyclist, CyclistActionType::RECOVER_TRY_TO_FINISH_THE_STAGE) {}
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackStateInCaseOfSuccess() override;
    bool IsCompleted() override { return IsInPeloton() && cyclist->VirtualEnergy() >= 300; }
};

// Fetches bottles behind the peloton and hands them to his teammates on the way back up.
class CyclistStateRecoveryBringSupplies : public ActionState {
public:
    explicit CyclistStateRecoveryBringSupplies(Cyclist& cyclist);
    void OnEnterState() override { cyclist->Race.PlayerUsedBringSupplies = true; }
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override { return suppliesFetched && !EnoughEnergy(); }
    bool IsCompleted() override;

    bool SuppliesFetched() const { return suppliesFetched; }

private:
    float TilesBehindPeloton() const; // where he fetches them
    void GiveToTeammatesInReach();

    std::vector<Cyclist*> suppliesGivenToTeammates;
    bool suppliesFetched = false, everybodyIsInReach = false;
    float updateTimer = 0;
};

} // namespace Kwy
