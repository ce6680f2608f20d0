#pragma once

#include "data/Kinds.h"

#include <array>

namespace Kwy {

class Cyclist;
class Race;

// The boosters that the player took into the race. Each slot serves once.
class RaceBoosters {
public:
    explicit RaceBoosters(Race& race);

    bool IsAvailable(BoosterType type) const;
    float Start(BoosterType type); // seconds that it works; 0 when it is not there
    bool IsOngoing(BoosterType type) const;
    float SecondsLeft(BoosterType type) const;        // of the race; 0 when it does not work
    bool IsAnyOngoing() const { return longest > 0; } // asked first: mostly none is
    float Modifier(BoosterType type) const;           // 1 for one that the tables do not know
    Cyclist* TargetCyclist(BoosterType type) const;
    void Update(float seconds);

private:
    struct Slot {
        BoosterType type = BoosterType::NONE;
        bool isUsed = true;
        float timer = 0;
        Cyclist* target = nullptr;
    };
    const Slot* Find(BoosterType type) const;
    Cyclist* FindTarget(BoosterType type) const;

    Race& race;
    std::array<Slot, 3> slots;
    float longest = 0; // seconds until the last one ends
};

} // namespace Kwy
