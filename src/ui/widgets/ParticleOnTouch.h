#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Throws some particles wherever a finger touches the screen.
class ParticleOnTouch : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Template m_particleEmitter;
    std::vector<Ref<Particles>> flying;
    bool wasPressed = false;
};

} // namespace Kwy
