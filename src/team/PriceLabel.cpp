#include "team/PriceLabel.h"

#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(PriceLabel);

constexpr Color TOO_HIGH{1, 0.3f, 0.3f, 1};

void PriceLabel::Wire(Wiring& w) {
    w("price", price);
    w("tooHigh", tooHigh);
}

void PriceLabel::Show(int amount, bool isAffordable) {
    price->text = std::to_string(amount);
    price->grouped = true;
    price->color = isAffordable ? Color{1, 1, 1, 1} : TOO_HIGH;
    tooHigh->SetActive(!isAffordable);
}

} // namespace Kwy
