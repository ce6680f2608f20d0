#pragma once

#include "race/ai/ActionState.h"

namespace Kwy {

// Riding in the peloton: each rider takes his place among those who do the same, counted from the
// front.
class PlaceInPelotonState : public ActionState {
public:
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackStateInCaseOfFailure() override;
    bool IsPossible() override { return IsInPeloton() && EnoughEnergy(); }
    bool IsFailed() override { return !IsPossible(); }

protected:
    PlaceInPelotonState(Cyclist& cyclist, CyclistActionType action, float secondsBetweenCounts)
        : ActionState(cyclist, action), secondsBetweenCounts(secondsBetweenCounts) {}

private:
    float secondsBetweenCounts, untilCount = 0;
    int positionInGroup = 0;
};

class CyclistStateGroupMatchPace : public PlaceInPelotonState {
public:
    explicit CyclistStateGroupMatchPace(Cyclist& cyclist)
        : PlaceInPelotonState(cyclist, CyclistActionType::GROUP_MATCH_PACE, 2) {}
    void UpdateState(float seconds) override;

private:
    bool CatchesUpWithTeammate(float seconds);
    Cyclist* FindTargetCyclist() const;

    float updateTargetCyclistTimer = 0;
    Cyclist* targetCyclist = nullptr;
};

class CyclistStateGroupReachFrontOfTheGroup : public PlaceInPelotonState {
public:
    explicit CyclistStateGroupReachFrontOfTheGroup(Cyclist& cyclist)
        : PlaceInPelotonState(cyclist, CyclistActionType::GROUP_REACH_FRONT, 0.5f) {}
};

// Rides in the slipstream of another rider, where there is room for only one.
class CyclistStateGroupSlipstream : public ActionState {
public:
    explicit CyclistStateGroupSlipstream(Cyclist& cyclist);
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override { return !IsPossible(); }
    void OnExitState() override { cyclist->SetTargetLane(-1); }

private:
    Cyclist* FindCyclistToWheelSuck(const Cyclist* preferedCyclist) const;

    Cyclist* slipstreamedCyclist;
    float updateTimer;
};

// Brings a rider back to the one whom the player looks at.
class CyclistStateGroupTryToGoToLeader : public ActionState {
public:
    explicit CyclistStateGroupTryToGoToLeader(Cyclist& cyclist);
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override { return !IsCompleted() && EnoughEnergy(); }
    bool IsFailed() override { return !EnoughEnergy(); }
    bool IsCompleted() override;
};

} // namespace Kwy
