#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Two emitters, above and below, that play together for some seconds of the race.
class CanvasParticleAnimationController : public Component {
public:
    void UpdateAnimationEmitters(bool enable, float time);

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<Particles> top, bottom;
    float timer = 0; // seconds left; set in a scene it plays at once
};

} // namespace Kwy
