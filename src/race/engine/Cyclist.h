#pragma once

#include "race/engine/CyclistConditionHandler.h"
#include "race/engine/CyclistPhysicsHandler.h"
#include "race/engine/CyclistRankingDataHandler.h"
#include "race/engine/CyclistState.h"
#include "race/engine/CyclistStrategyHandler.h"
#include "race/engine/RaceSetup.h"

#include <array>
#include <memory>

namespace Kwy {

class Team;

// A rider of the race: where he is, what he does and what he has left. Five handlers do the work; a
// step runs them in a fixed order.
class Cyclist {
public:
    Cyclist(Kwy::Team& team, const StartingRider& start, int assignedId, bool isFake = false);
    Cyclist(const Cyclist&) = delete; // his handlers hold his address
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

    // What his skill for this action and this road makes of his speed and his use of energy.
    float SkillSpeedFactor() const { return CurrentSkill().speed; }
    float SkillEnergyFactor() const { return CurrentSkill().energy; }
    const CyclistStaticData& StaticData() const { return *Start.StaticData; }
    CyclistType Type() const { return StaticData().Type; }
    bool IsLeader() const { return Start.IsLeader; }

    void Setup(); // before the first step, when all teams are complete
    void Reset();
    void UpdateCyclist(float seconds);
    void LateUpdateCyclist();

    // Motion
    static constexpr float UNITS_PER_VELOCITY = 0.08f;      // along the road, in a second
    Vector2 Position() const { return physics.Position(); } // along the road, across it
    void SetPosition(Vector2 position) { physics.SetPosition(position); }
    Vector2 ShownPosition() const { return physics.ShownPosition(); }
    float ShownX() const { return Position().x - 0.61f; }
    float ForwardVelocity() const { return physics.ForwardVelocity; }
    int RoadLane() const { return physics.CurrentRoadLane; }
    void SetRoadLane(int lane) { physics.SetRoadLane(lane); }
    int TargetLane() const { return physics.TargetLane; }
    void SetTargetLane(int lane) { physics.TargetLane = lane; } // -1: none
    int GetCurrentTile() const { return physics.CurrentTile / 2; }
    float RoadTilt() const { return physics.RoadTilt; }
    float RoadSine() const { return physics.RoadSine; }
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
    bool IsInFrontOfMainPlayerGroup() const;
    bool IsBehindMainPlayerGroup() const;

    // Action
    const std::shared_ptr<CyclistState>& State() const { return StateHandler.State(); }
    void SetState(std::shared_ptr<CyclistState> state) { StateHandler.SetState(std::move(state)); }
    CyclistActionType Action() const { return StateHandler.Action(); }
    bool RecentlyReturnedToPeloton() const { return StateHandler.JustReturnedToPelotonTimer > 0; }
    bool ShouldBeHarderToRide() const;
    CyclistStateHandler StateHandler;

    // Strategy
    CyclistStrategyHandler* ExecutorStrategy() const { return strategy.get(); }
    void AssignStrategyHandler(bool shouldBeExecutor, StrategyAims aims);
    bool ActionFinished(CyclistActionType action) { return strategy->ActionFinished(action); }

    // Energy
    float VirtualEnergy() const { return condition.VirtualEnergy; }
    void SetVirtualEnergy(float energy) { condition.VirtualEnergy = energy; }
    void GiveSupplies() { condition.GiveSupplies(); }
    float LongSprintCost() const { return condition.LongSprintCost(); }
    bool EnoughEnergyForAction(CyclistActionType action) const;

    // Gates, times and points
    CyclistRankingDataHandler Standings;
    float VirtualTime() const { return Standings.VirtualTime; }

private:
    struct SkillFactors {
        float speed = 1, energy = 1;
    };
    const SkillFactors& CurrentSkill() const;
    void SetupDifficulty();
    ScenarioType ScenarioOfTeam() const;
    StrategyType StrategyFor(bool shouldBeExecutor, const StrategyAims& aims) const;

    CyclistPhysicsHandler physics;
    CyclistConditionHandler condition;
    std::unique_ptr<CyclistStrategyHandler> strategy;
    // By skill; first on flat roads, then on all others.
    std::array<std::array<SkillFactors, 2>, SKILL_SETS> skills;
};

} // namespace Kwy
