#include "app/hub/TrainingRide.h"

#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/Wiring.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

constexpr float UNSEEN = 200; // how far beyond the edge nothing of a rider shows

void TrainingRide::Wire(Wiring& w) {
    w("riders", riders);
    w.Optional("speed", speed);
}

// Where the first one begins, just outside.
void TrainingRide::OnStart() {
    float front = riders.front()->object->Position().x;
    for (const Ref<RiderPicture>& rider : riders)
        front = std::max(front, rider->object->Position().x);
    const float way = -object->Area().width / 2 - UNSEEN - front;
    for (const Ref<RiderPicture>& rider : riders)
        rider->object->SetPosition(rider->object->Position() + Vector2{way, 0});
}

void TrainingRide::OnUpdate() {
    const float width = object->Area().width, way = speed * FrameSeconds();
    for (const Ref<RiderPicture>& rider : riders) {
        Vector2 place = rider->object->Position();
        place.x += way;
        if (place.x > width / 2 + UNSEEN)
            place.x -= width + 2 * UNSEEN;
        rider->object->SetPosition(place);
    }
}

} // namespace Kwy
