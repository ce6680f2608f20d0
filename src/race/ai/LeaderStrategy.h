#pragma once

#include "race/engine/Cyclist.h"
#include "race/engine/CyclistStrategyHandler.h"
#include "race/engine/Race.h"

namespace Kwy {

// Leaders decide every two seconds, and at once when an attack has taken them past the gate that
// they rode for.
class LeaderStrategyHandler : public CyclistStrategyHandler {
public:
    using CyclistStrategyHandler::Reset;
    void Reset() override { actionRevalidationTimer = REVALIDATION_SECONDS; }
    void Update(float seconds) override;
    bool ActionFinished(CyclistActionType action) override;
    void RevalidateAction(bool actionFinished) override;

protected:
    static constexpr float REVALIDATION_SECONDS = 2;

    LeaderStrategyHandler(Cyclist& cyclist, StrategyAims aims, float firstDecision);
    virtual void TakeAction(bool actionFinished) = 0;
    float ShareOfStage() const; // that he has ridden

    float actionRevalidationTimer;
};

} // namespace Kwy
