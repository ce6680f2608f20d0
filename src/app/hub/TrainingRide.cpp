#include "app/hub/TrainingRide.h"

#include "engine/Object.h"
#include "engine/Wiring.h"
#include "engine/World.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

// Each rider breathes a little slower than the one before.
constexpr float FASTEST = 1.1f, STEP = 0.17f; // radians a second

void TrainingRide::Wire(Wiring& w) {
    w("riders", riders);
    w.Optional("speed", speed);
    w.Optional("reach", reach);
}

void TrainingRide::OnStart() {
    for (const Ref<Rider>& rider : riders)
        places.push_back(rider ? rider->object->Position().x : 0);
}

void TrainingRide::OnUpdate() {
    seconds += FrameSeconds();
    for (std::size_t i = 0; i < riders.size(); ++i)
        if (const Ref<Rider>& rider = riders[i]) {
            const float turn = std::max(STEP, FASTEST - STEP * float(i));
            rider->object->SetPosition(
                {places[i] + reach * std::sin(turn * seconds), rider->object->Position().y});
            rider->wheelTurn += speed * FrameSeconds();
        }
}

} // namespace Kwy
