#include "app/hub/TrainingRide.h"

#include "engine/Object.h"
#include "engine/Wiring.h"
#include "engine/World.h"

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

constexpr float UNSEEN = 2; // how far beyond the edge nothing of a rider shows

void TrainingRide::Wire(Wiring& w) {
    w("riders", riders);
    w.Optional("speed", speed);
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
