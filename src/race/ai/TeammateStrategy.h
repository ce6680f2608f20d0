#pragma once

#include "race/engine/CyclistStrategyHandler.h"

namespace Kwy {

// Looks every second where the team's leader is, and goes to him or works for him.
class CyclistTeammateStrategyHandler : public CyclistStrategyHandler {
public:
    // Who goes after a leader ahead, and who leaves it to the others.
    enum class Following { WITH_TRAIN, ALONE, STAYS };

    CyclistTeammateStrategyHandler(Cyclist& cyclist, StrategyAims aims, Following following)
        : CyclistStrategyHandler(cyclist, aims), following(following) {}
    void Update(float seconds) override;
    void RevalidateAction(bool actionFinished) override;

private:
    CyclistActionType ChooseAction() const;

    Following following;
    float updateTimer = 1;
};

} // namespace Kwy
