#pragma once

#include "data/Kinds.h"

namespace Kwy {

class Cyclist;
struct EtapeGateData;

// What a race reports to its view. The race does not care whether anybody listens.
class RaceEvents {
public:
    virtual ~RaceEvents() = default;

    virtual void GateAhead(const Cyclist& cyclist, const EtapeGateData& gate) {} // player's riders
    virtual void GatePassed(const Cyclist& cyclist, const EtapeGateData& gate, int place,
                            int mountainPoints, int sprintPoints) {}
    // One of the player's riders wins the stage.
    virtual void FirstOverTheLine(const Cyclist& cyclist) {}
    // One of the player's riders begins a new action. `alone`: nobody else is in his group.
    virtual void ActionStarted(CyclistActionType mainAction, const Cyclist& cyclist, bool alone) {}
    virtual void BoosterStarted(BoosterType type) {}
    virtual void AutoplayChanged(bool on) {}
    virtual void Finished() {}
};

} // namespace Kwy
