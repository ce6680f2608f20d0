#include "ui/Showcase.h"

#include "engine/Wiring.h"
#include "ui/CountingText.h"

namespace Kwy {

REGISTER_COMPONENT(Showcase);

constexpr std::int64_t COINS_AT_START = 9200, COINS_A_TAP = 1500;

void Showcase::Wire(Wiring& w) {
    WIRE(coins);
    w.Action("Earn", &Showcase::Earn);
}

void Showcase::Earn() {
    if (!coins)
        return;
    if (earned == 0)
        coins->ShowAtOnce(COINS_AT_START);
    earned += COINS_A_TAP;
    coins->Show(COINS_AT_START + earned);
}

} // namespace Kwy
