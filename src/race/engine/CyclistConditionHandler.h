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

    // An improved sprint takes more energy the longer the rider has sprinted in this race, except
    // uphill: after LONG_SPRINT this many times as much. Short races are over before that matters.
    float LongSprintCost() const;

    float VirtualEnergy = 0; // from 0; more than 10000 is possible

private:
    void UpdateDrinkingAndEating();
    void UpdateHeartbeatAndEnergyConsumption(float seconds);

    Cyclist& cyclist;
    bool refilledEnergyAlready = false;
    float secondsOfSprints = 0; // in this race
};

} // namespace Kwy
