#pragma once

namespace Kwy {

class Cyclist;

// A rider's energy: hard pedalling burns it, shelter in the peloton brings it back.
class CyclistConditionHandler {
public:
    explicit CyclistConditionHandler(Cyclist& cyclist) : cyclist(cyclist) {}

    void Reset();
    void Update(float seconds);
    void GiveSupplies();

    // An improved sprint takes this many times as much energy, except uphill. Short races are over
    // before that matters.
    float SprintCost() const;

    float VirtualEnergy = 0; // from 0; more than 10000 is possible

private:
    void UpdateDrinkingAndEating();
    void UpdateHeartbeatAndEnergyConsumption(float seconds);

    Cyclist& cyclist;
    bool refilledEnergyAlready = false;
};

} // namespace Kwy
