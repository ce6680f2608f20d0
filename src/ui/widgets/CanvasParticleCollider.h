#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"

namespace Kwy {

// Marks the place of something that particles could bounce off. They still pass through it.
class CanvasParticleCollider : public Component {
public:
    float Bounciness = 0, Friction = 0;
    Rect ColliderBoxRect; // on the screen, from its upper left
    float ColliderOvalRadius = 0;
    Ref<Object> ColliderRect; // none: the box stays as it is

    bool DetectColliding(Vector2) const { return false; }

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
};

} // namespace Kwy
