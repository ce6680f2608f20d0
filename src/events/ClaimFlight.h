#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class GenericParticleFillEffect;

// Coins and cash fly from this element, a CLAIM button, to their counters.
class ClaimFlight : public Component {
public:
    void Fly(int coins, int cash);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<GenericParticleFillEffect> coinsEffect, cashEffect;
};

} // namespace Kwy
