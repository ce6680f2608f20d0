#pragma once

#include "race/ai/ActionState.h"

namespace Kwy {

// Everything he has, up to the next gate.
class CyclistStateOffensiveGiveAllYouHave : public ActionState {
public:
    explicit CyclistStateOffensiveGiveAllYouHave(Cyclist& cyclist);
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override { return EnoughEnergy(); }
    bool IsFailed() override { return !EnoughEnergy(); }
    bool IsCompleted() override { return targetGate && targetGate->Position.x <= X(); }

private:
    const Gate* targetGate;
};

// Rides up to a group of the other side and gets in its way, until the group of the rider whom the
// player looks at has caught up. One rider of the race at a time.
class CyclistStateOffensiveSlowDownGroupAhead : public ActionState {
public:
    explicit CyclistStateOffensiveSlowDownGroupAhead(Cyclist& cyclist);
    void OnEnterState() override;
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackStateInCaseOfSuccess() override;
    std::shared_ptr<CyclistState> GetFallbackStateInCaseOfFailure() override;
    bool IsPossible() override;
    bool IsFailed() override { return !targetCyclist || !EnoughEnergy(); }
    bool IsCompleted() override;
    bool IsSlowingDown() const override { return isSlowingDown; }
    void OnExitState() override;

    bool IsWorthTheWay() const; // for a card; the way costs him a third of his energy

private:
    Cyclist* FindTargetCyclist() const;

    Cyclist* targetCyclist;
    int amountOfCyclistsPossibleToSlowDown;
    bool isSlowingDown = false;
};

class CyclistStateOffensiveTryToEscape : public ActionState {
public:
    explicit CyclistStateOffensiveTryToEscape(Cyclist& cyclist);
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override { return escapeTimer < 0 || !EnoughEnergy(); }
    bool IsCompleted() override;

private:
    float DistanceToTheGroup() const; // that he has left; 0: it is not behind him yet

    int previousGroupCyclistCount;
    float escapeTimer, escapeUpdateTimer, distanceToTheGroup = 0;
};

class CyclistStateOffensiveFollowEscape : public ActionState {
public:
    explicit CyclistStateOffensiveFollowEscape(Cyclist& cyclist);
    void UpdateState(float seconds) override;
    std::shared_ptr<CyclistState> GetFallbackState() override;
    bool IsPossible() override;
    bool IsFailed() override { return !IsPossible() || timer <= 0; }
    bool IsCompleted() override { return targetCyclist && targetCyclist->Position().x <= X(); }

private:
    Cyclist* targetCyclist;
    float timer;
    bool actionStartedInPeloton;
};

// The next arch on his way; none when the last one is behind him.
const Gate* FindGateAhead(const Cyclist& cyclist);

// The first one who gets away from this rider or rides in a group ahead; none if nobody does.
Cyclist* FindFollowEscapeTargetCyclist(const Cyclist& cyclist);

} // namespace Kwy
