#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class GenericParticleFillEffect;

// A point above a claimed reward. Coins and cash fly from here to their counters.
class ClaimFlight : public Component {
public:
    void Fly(int coins, int cash);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<GenericParticleFillEffect> coinsEffect, cashEffect;
};

} // namespace Kwy
