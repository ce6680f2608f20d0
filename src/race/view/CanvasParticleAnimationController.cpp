#include "race/view/CanvasParticleAnimationController.h"

#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "race/view/GameplayController.h"
#include "runtime/Controller.h"

namespace Kwy {

REGISTER_COMPONENT(CanvasParticleAnimationController);

void CanvasParticleAnimationController::Wire(Wiring& w) {
    WIRE(top, bottom);
    WIRE_OPTIONAL(timer);
}

void CanvasParticleAnimationController::OnStart() {
    if (timer > 0)
        UpdateAnimationEmitters(true, timer);
}

void CanvasParticleAnimationController::UpdateAnimationEmitters(bool enable, float time) {
    timer = time;
    for (const Ref<Particles>& emitter : {top, bottom})
        if (!enable)
            emitter->Stop();
        else if (!Controller::Instance().ShouldOptimizePerformance())
            emitter->Restart();
}

void CanvasParticleAnimationController::OnUpdate() {
    if (timer <= 0)
        return;
    const GameplayController* race = GameplayController::Instance();
    timer -= FrameSeconds() * (race ? race->GetFastForwardingSpeed() : 1);
    if (timer <= 0)
        UpdateAnimationEmitters(false, -1);
}

} // namespace Kwy
