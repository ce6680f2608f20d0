#pragma once

#include "race/ai/ActionState.h"

#include <vector>

namespace Kwy {

// A team lines up behind its front rider, its leader last, and takes him somewhere. The leader's
// state enlists those who can help when it begins, and gives each a helper's state of the same
// class; both keep the same train.
class TeamTrain : public ActionState {
public:
    void OnEnterState() override;
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override;
    void OnExitState() override;

protected:
    struct Kind {
        CyclistActionType leads, helps;
        bool tellsOfHelpers = false; // the player reads who joins in
        int laneShift = 0;           // so that trains of different kinds ride apart
        Eagerness eagerness;
    };
    TeamTrain(Cyclist& cyclist, Cyclist* teamLeader, const Kind& kind);

    virtual std::shared_ptr<CyclistState> MakeHelper(Cyclist& helper) = 0;
    virtual void RideInFront(float seconds) = 0; // the front helper
    virtual int FollowersLane(const Cyclist& front) const { return front.RoadLane(); }
    virtual bool HasReason() { return true; } // for the leader to go on

    bool IsLeader() const { return action == kind.leads; }
    // The riders ahead of the leader, from front to back. Empty once he has let them go.
    const std::vector<Cyclist*>& HelpingCyclists() const;
    float TrainLength() const { return float(HelpingCyclists().size()) * SPACING * TileWidth(); }
    // The front helper has left his leader behind by more than a place.
    bool HasLostLeader() const;
    void FindPossibleHelpingCyclists();

private:
    void UpdateHelpingCyclists();
    TeamTrain& Of(const Cyclist& member) const;

    const Kind kind;
    Cyclist* teamLeader; // none for the leader himself, and for a helper who has been let go
    std::shared_ptr<const TeamTrain> teamLeaderState;
    std::vector<Cyclist*> helpingCyclists;
    int positionInTrain = 0;
    float updateTimer;
};

class CyclistStateSprintingCreateTrain : public TeamTrain {
public:
    explicit CyclistStateSprintingCreateTrain(Cyclist& cyclist, Cyclist* teamLeader = nullptr);

private:
    std::shared_ptr<CyclistState> MakeHelper(Cyclist& helper) override;
    void RideInFront(float seconds) override;
    int FollowersLane(const Cyclist& front) const override;
    int CountHelpersAhead() const; // of all teams

    float updatePositionInGroupIndexTimer = 0;
    int positionInGroup = 0;
};

class CyclistStateSprintingAttackWithTrain : public TeamTrain {
public:
    explicit CyclistStateSprintingAttackWithTrain(Cyclist& cyclist, Cyclist* teamLeader = nullptr);

private:
    std::shared_ptr<CyclistState> MakeHelper(Cyclist& helper) override;
    void RideInFront(float seconds) override;
};

// Leads a chase: in the peloton just ahead of those who only match its pace, else up to the escape.
class CyclistStateOffensiveFollowEscapeWithTeam : public TeamTrain {
public:
    explicit CyclistStateOffensiveFollowEscapeWithTeam(Cyclist& cyclist);
    bool IsCompleted() override;

private:
    CyclistStateOffensiveFollowEscapeWithTeam(Cyclist& helper, Cyclist* teamLeader,
                                              Cyclist* targetCyclist);
    std::shared_ptr<CyclistState> MakeHelper(Cyclist& helper) override;
    void RideInFront(float seconds) override;
    bool HasReason() override;

    Cyclist* targetCyclist;
    bool actionStartedInPeloton;
};

class CyclistStateOffensiveEscapeFromPeloton : public TeamTrain {
public:
    CyclistStateOffensiveEscapeFromPeloton(Cyclist& cyclist, bool forScenario,
                                           Cyclist* teamLeader = nullptr);

private:
    std::shared_ptr<CyclistState> MakeHelper(Cyclist& helper) override;
    void RideInFront(float seconds) override;
    bool IsFailed() override;
    bool IsClearOfPeloton() const;

    bool forScenario;
    bool hasGotAway;
};

} // namespace Kwy
