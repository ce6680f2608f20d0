#include "events/ClaimFlight.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "ui/widgets/GenericParticleFillEffect.h"

namespace Kwy {

REGISTER_COMPONENT(ClaimFlight);

void ClaimFlight::Wire(Wiring& w) {
    WIRE(coinsEffect, cashEffect);
}

void ClaimFlight::Fly(int coins, int cash) {
    if (coins > 0)
        coinsEffect->StartAnimation(App::Current().ById("softCurrencyLabel"), 0);
    if (cash > 0)
        cashEffect->StartAnimation(App::Current().ById("hardCurrencyLabel"), 0);
}

} // namespace Kwy
