#pragma once

#include "race/engine/Cyclist.h"
#include "race/engine/CyclistState.h"
#include "race/engine/Race.h"

#include <memory>

namespace Kwy {

// A new state for this action, or none where it is plain that he cannot begin it. Helpers of a
// train come from the train, not from here.
std::shared_ptr<CyclistState> MakeState(Cyclist& cyclist, CyclistActionType action,
                                        bool forScenario = false);

// How eagerly a rider returns to his place, and how much slower or faster than the others he may
// ride for it.
struct Eagerness {
    float gain = 5, slowest = 0.3f, fastest = 1.2f;
};

// What the actions have in common: where the others are, and how to keep a place among them.
class ActionState : public CyclistState {
public:
    using CyclistState::CyclistState;

protected:
    static constexpr float SPACING = 1.45f; // tiles from one rider of a formation to the next

    float X() const { return cyclist->Position().x; }
    float TileWidth() const { return cyclist->Race.Map.RoadElementWidthInSceneValues; }
    const Group& Peloton() const { return *cyclist->Race.Peloton; }
    bool IsInPeloton() const { return cyclist->Group()->Type == GroupType::PELOTON; }
    // Whether a rider at this place can still get ahead of the peloton.
    bool KeepsUpWithPeloton(float x) const;
    bool EnoughEnergy() const { return cyclist->EnoughEnergyForAction(action); }
    bool IsFollowedByCamera() const { return cyclist->Race.CameraFollowedCyclist == cyclist; }

    // Each formation of a race takes another lane than the one before it.
    int ChooseTargetRoadLane(int shift = 0);
    void KeepPlace(float place, float velocity, float seconds, Eagerness eagerness);
};

} // namespace Kwy
