#include "ui/AnchorAdjuster.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(AnchorAdjuster);
REGISTER_COMPONENT(AnchorAdjusterForcefull);

void AnchorAdjuster::Wire(Wiring& w) {
    WIRE(rectTransform);
}

void AnchorAdjuster::OnUpdate() {
    if (toUpdate)
        Nudge();
    toUpdate = false;
}

void AnchorAdjuster::Nudge() {
    directionFlag = !directionFlag;
    const Place& place = rectTransform->GetPlace();
    const float hair = directionFlag ? 0.0001f : -0.0001f;
    rectTransform->SetAnchors(place.anchorMin, place.anchorMax + Vector2{hair, 0});
}

void AnchorAdjusterForcefull::OnUpdate() {
    if (TimeIsUp(updateTimer, 2))
        Nudge();
}

} // namespace Kwy
