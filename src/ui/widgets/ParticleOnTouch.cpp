#include "ui/widgets/ParticleOnTouch.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(ParticleOnTouch);

void ParticleOnTouch::Wire(Wiring& w) {
    WIRE(m_particleEmitter);
}

void ParticleOnTouch::OnUpdate() {
    std::erase_if(flying, [](const Ref<Particles>& particles) {
        if (particles && particles->IsIdle())
            particles->object->Destroy();
        return !particles || particles->IsIdle();
    });
    const Input& input = App::Current().Input();
    if (input.IsPressed() && !wasPressed) {
        Object& made = m_particleEmitter.Make(*object);
        made.SetScreenPosition(input.Position());
        if (Particles* particles = made.Find<Particles>())
            flying.push_back(particles);
    }
    wasPressed = input.IsPressed();
}

} // namespace Kwy
