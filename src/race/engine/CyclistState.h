#pragma once

#include "data/CyclistActions.h"
#include "race/engine/RaceTypes.h"

#include <memory>

namespace Kwy {

class Cyclist;

// What a rider does: each action is a state that says, step by step, how fast he wants to go, with
// how much of his force, and on which lane. Others may hold it after it has been replaced.
class CyclistState {
public:
    CyclistState(Cyclist& cyclist, CyclistActionType action);
    virtual ~CyclistState() = default;

    virtual void OnEnterState() {}
    virtual void UpdateState(float seconds); // ends by asking whether the action is over
    virtual void Callback(CallbackType type);
    // Where the rider goes from here; none leaves it to the handler.
    virtual std::shared_ptr<CyclistState> GetFallbackState() { return nullptr; }
    virtual std::shared_ptr<CyclistState> GetFallbackStateInCaseOfSuccess() {
        return GetFallbackState();
    }
    virtual std::shared_ptr<CyclistState> GetFallbackStateInCaseOfFailure() {
        return GetFallbackState();
    }
    virtual bool IsPossible() { return true; }
    virtual bool IsFailed() { return false; }
    virtual bool IsCompleted() { return false; }
    virtual bool IsSlowingDown() const { return false; } // the group ahead
    virtual void OnExitState() { cyclist = nullptr; }

    CyclistActionType GetActionType() const { return action; }
    // What it takes to reach the wanted velocity, or the given one where that is above 0.
    float NeededForce(float wantedVelocityOverride = -1);
    float PredefinedForceFactor() const { return forceFactor; } // 0: as much as is needed
    bool TryToRideOnLeftSideOfTheRoad = false;

    struct Request {
        bool checkIfWholeTeamShouldDo = false; // teammates in sight join in
        bool forScenario = false;
        bool showNotifications = false;
        bool isForSingleCyclistOnly = false;
    };
    // All orders to riders come through here. Actions set states themselves for their helpers, and
    // when they end.
    static void MakeAction(Cyclist& cyclist, CyclistActionType action, Request request);
    static bool IsPossible(Cyclist& cyclist, CyclistActionType action); // could he start it now?
    static void ShowActionNotification(Cyclist& cyclist, CyclistActionType action,
                                       bool showNotifications);

protected:
    void SetForceFactor(float factor); // kept from 0 to 1

    CyclistActionType action;
    Cyclist* cyclist;
    float wantedVelocity;
    bool wantedVelocityNotDependantOnSlopes = false;

private:
    float forceFactor = 0;
};

// The one action that a rider performs, and what the race asks about it.
class CyclistStateHandler {
public:
    explicit CyclistStateHandler(Cyclist& cyclist) : cyclist(cyclist) {}

    void Reset(); // he matches the pace
    void Update(float seconds);

    const std::shared_ptr<CyclistState>& State() const { return state; }
    // An action that he cannot do is replaced by one that he can.
    void SetState(std::shared_ptr<CyclistState> newState);
    CyclistActionType Action() const { return action; } // of the state, for quick reading

    bool ShouldEasilyRepositionInPeloton() const;
    bool IsOffensive() const;
    bool IsInGroupAction(bool forPeloton) const {
        return ActionSets::GROUP.Has(action) && (!forPeloton || JustReturnedToPelotonTimer <= 0);
    }
    bool IsInTeamAction() const;
    bool IsInEscapeCreatingAction() const;
    bool IsInOutsideMainGroupAction() const { return ActionSets::OUTSIDE_MAIN_GROUP.Has(action); }
    bool IsLeaderChangingAction() const { return ActionSets::LEADER_CHANGING.Has(action); }
    bool IsActionThatWholeTeamShouldDo() const;
    bool IsDoingCorrelatedAction(CyclistActionType action) const;
    bool ShouldBeCountedAsPelotonBegining() const;
    bool IsDoingInfiniteAction() const;
    CyclistActionType GetMainActionType() const;

    float JustReturnedToPelotonTimer = 0; // above 0: not settled yet
    float BeingInSmallGroupTimerAfterActionChange = 0;

private:
    Cyclist& cyclist;
    std::shared_ptr<CyclistState> state;
    CyclistActionType action = CyclistActionType::GROUP_MATCH_PACE;
    CyclistActionType beingAloneCurrentAction = CyclistActionType::GROUP_MATCH_PACE;
};

} // namespace Kwy
