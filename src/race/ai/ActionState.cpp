#include "race/ai/ActionState.h"

#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

bool ActionState::KeepsUpWithPeloton(float x) const {
    return x > Peloton().GroupBegining() - Globals::GROUPS_SPLITTING_GAP;
}

int ActionState::ChooseTargetRoadLane(int shift) {
    constexpr int LANES = 9;
    return (++cyclist->Race.RoadLaneChosingCounter + shift) % LANES;
}

void ActionState::KeepPlace(float place, float velocity, float seconds, Eagerness eagerness) {
    const float share = 1 + seconds * eagerness.gain * (place - X()) / TileWidth();
    wantedVelocity = std::clamp(share, eagerness.slowest, eagerness.fastest) * velocity;
}

} // namespace Kwy
