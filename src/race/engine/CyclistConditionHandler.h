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

    float VirtualEnergy = 0; // from 0; more than 10000 is possible

private:
    void UpdateDrinkingAndEating();
    void UpdateHeartbeatAndEnergyConsumption(float seconds);

    Cyclist& cyclist;
    bool refilledEnergyAlready = false;
};

} // namespace Kwy
