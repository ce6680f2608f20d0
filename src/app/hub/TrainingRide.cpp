#include "app/hub/TrainingRide.h"

#include "engine/Object.h"
#include "engine/Wiring.h"
#include "engine/World.h"

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

void TrainingRide::Wire(Wiring& w) {
    w("riders", riders);
    w.Optional("speed", speed);
}

void TrainingRide::OnUpdate() {
    const Camera* camera = Camera::Main();
    for (const Ref<Rider>& rider : riders) {
        if (!rider || !camera)
            continue;
        const Rect view = camera->View();
        const float length = rider->Bounds().width;
        Vector2 at = rider->object->Position();
        at.x += speed * FrameSeconds();
        if (at.x > view.Right() + length)
            at.x = view.x - length;
        rider->object->SetPosition(at);
        rider->wheelTurn += speed * FrameSeconds();
    }
}

} // namespace Kwy
