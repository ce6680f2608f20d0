#pragma once

#include "race/engine/CyclistConditionHandler.h"
#include "race/engine/CyclistPhysicsHandler.h"
#include "race/engine/CyclistRankingDataHandler.h"
#include "race/engine/CyclistState.h"
#include "race/engine/CyclistStrategyHandler.h"
#include "race/engine/RaceSetup.h"

#include <memory>

namespace Kwy {

class Team;

// A rider of the race, whom everybody asks where he is, what he does and what he has left. Five
// handlers do the work; a step runs them in a fixed order.
class Cyclist {
public:
    Cyclist(Kwy::Team& team, const StartingRider& start, int assignedId, bool isFake = false);
    Cyclist(const Cyclist&) = delete; // his handlers know him by place
    Cyclist& operator=(const Cyclist&) = delete;

    Kwy::Race& Race;
    Kwy::Team& Team;
    const StartingRider& Start;
    const int AssignedId; // in this race
    const bool IsPlayerCyclist;
    const bool IsFake; // stays off the road, and has only energy, time and points
    bool Finished = false;
    float CareerDifficultyMultiplier =
        1; // makes the rivals of the career as strong as the stage asks

    // Whose skills he rides with: a rival has those of his kind and stage, not his own.
    const SkillSets& Skills() const { return *skills; }
    const CyclistStaticData& StaticData() const { return *Start.StaticData; }
    CyclistType Type() const { return StaticData().Type; }
    bool IsLeader() const { return Start.IsLeader; }
    bool IsLeaderForCyclist(const Cyclist& other) const;

    void Setup(); // before the first step, when all teams are complete
    void Reset();
    void UpdateCyclist(float seconds);
    void LateUpdateCyclist();

    // Motion
    Vector2 Position() const { return physics.Position(); } // along the road, across it
    void SetPosition(Vector2 position) { physics.SetPosition(position); }
    float ForwardVelocity() const { return physics.ForwardVelocity; }
    int RoadLane() const { return physics.CurrentRoadLane; }
    void SetRoadLane(int lane) { physics.SetRoadLane(lane); }
    int TargetLane() const { return physics.TargetLane; }
    void SetTargetLane(int lane) { physics.TargetLane = lane; } // -1: none
    int GetCurrentTile() const { return physics.CurrentTile / 2; }
    float RoadTilt() const { return physics.RoadTilt; }
    MapRoadType GetCurrentRoadType() const { return physics.CurrentRoadType; }
    MapRoadType GetCurrentAverageRoadType() const { return physics.CurrentAverageRoadType; }
    bool IsGoingUpHill() const;
    bool IsGoingDownHill() const;
    float ForceCurrentlyBeingApplied() const { return physics.ForceCurrentlyBeingApplied; }
    float ForceCurrentlyBeingAppliedPercent() const { return ForceCurrentlyBeingApplied() / 800; }
    float MaxPossibleForce() const { return 1; }

    // The riders around him
    Kwy::Group* Group() const { return physics.Group; }
    void SetGroup(Kwy::Group* group) { physics.Group = group; }
    GroupPositioning GetGroupPositioning() const { return physics.GetGroupPositioning(); }
    bool IsOnScreen() const;
    bool IsNotInMainPlayerGroup() const;
    bool IsBehindMainPlayerGroup() const;
    bool IsInFrontOfMainPlayerGroup() const;

    // Action
    const std::shared_ptr<CyclistState>& State() const { return StateHandler.State(); }
    void SetState(std::shared_ptr<CyclistState> state) { StateHandler.SetState(std::move(state)); }
    CyclistActionType Action() const { return State()->GetActionType(); }
    bool RecentlyReturnedToPeloton() const { return StateHandler.JustReturnedToPelotonTimer > 0; }
    bool ShouldBeHarderToRide() const;
    CyclistStateHandler StateHandler;

    // Strategy
    CyclistStrategyHandler* ExecutorStrategy() const { return strategy.get(); }
    void AssignStrategyHandler(bool shouldBeExecutor, StrategyAims aims, Cyclist* executor);
    bool ActionFinished(CyclistActionType action) { return strategy->ActionFinished(action); }

    // Energy
    float VirtualEnergy() const { return condition.VirtualEnergy; }
    void SetVirtualEnergy(float energy) { condition.VirtualEnergy = energy; }
    void GiveSupplies() { condition.GiveSupplies(); }
    bool EnoughEnergyForAction(CyclistActionType action) const;

    // Gates, times and points
    CyclistRankingDataHandler Standings;
    float VirtualTime() const { return Standings.VirtualTime; }
    void OnGatePassed(EtapeGateData& gate, int place, int mountainPoints, int sprintPoints);

private:
    void SetupDifficulty();

    CyclistPhysicsHandler physics;
    CyclistConditionHandler condition;
    std::unique_ptr<CyclistStrategyHandler> strategy;
    const SkillSets* skills;
};

} // namespace Kwy
