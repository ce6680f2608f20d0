#include "ui/widgets/CanvasParticleCollider.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(CanvasParticleCollider);

void CanvasParticleCollider::Wire(Wiring& w) {
    WIRE_OPTIONAL(Bounciness, Friction, ColliderOvalRadius, ColliderRect);
}

void CanvasParticleCollider::OnStart() {
    if (!ColliderRect)
        return;
    const auto corners = object->Corners();
    const Vector2 size = corners[2] - corners[0];
    ColliderBoxRect = {corners[0].x, corners[2].y, size.x, size.y};
}

} // namespace Kwy
