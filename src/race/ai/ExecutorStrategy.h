#pragma once

#include "race/ai/LeaderStrategy.h"

namespace Kwy {

// The leader of a computer team. He measures the race in numbers from 0 to 1, the network of his
// objective weighs them, and what it likes more he does more often.
class CyclistExecutorStrategyHandler : public LeaderStrategyHandler {
public:
    CyclistExecutorStrategyHandler(Cyclist& cyclist, StrategyAims aims)
        : LeaderStrategyHandler(cyclist, aims, REVALIDATION_SECONDS) {}

    float GetInputValue(int index) const;
    static CyclistActionType GetActionFromOutputIndex(int outputIndex);
    // How much the gate that a rider aims at is worth to him; 1 at most.
    static float GetInterestLevelForGate(const Cyclist& cyclist, JerseyType ranking);

protected:
    void TakeAction(bool actionFinished) override;

private:
    CyclistActionType DrawAction() const;
    bool ShouldLeadChase() const;

    float PositionRegardingGroups() const;
    bool IsAheadOfPeloton() const; // in a group of its own
    float DistanceToFirstGroup() const;
    float DistanceToGroupBehind() const;
    float DistanceToPeloton() const;
    float GateDistance() const;
    float GateInterest() const;
    float RivalDistance() const;
};

} // namespace Kwy
