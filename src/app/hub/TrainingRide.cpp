#include "app/hub/TrainingRide.h"

#include "engine/Object.h"
#include "engine/Wiring.h"
#include "engine/World.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

constexpr float UNSEEN = 2; // how far beyond the edge nothing of a rider shows

void TrainingRide::Wire(Wiring& w) {
    w("riders", riders);
    w.Optional("speed", speed);
}

void TrainingRide::OnStart() {
    float front = riders.front()->object->Position().x;
    for (const Ref<Rider>& rider : riders)
        front = std::max(front, rider->object->Position().x);
    const float way = Camera::Main()->View().x - UNSEEN - front;
    for (const Ref<Rider>& rider : riders)
        rider->object->SetPosition(rider->object->Position() + Vector2{way, 0});
}

void TrainingRide::OnUpdate() {
    const Rect view = Camera::Main()->View();
    const float way = speed * FrameSeconds();
    for (const Ref<Rider>& rider : riders) {
        Vector2 place = rider->object->Position();
        place.x += way;
        if (place.x > view.Right() + UNSEEN)
            place.x -= view.width + 2 * UNSEEN;
        rider->object->SetPosition(place);
        rider->wheelTurn += way;
    }
}

} // namespace Kwy
