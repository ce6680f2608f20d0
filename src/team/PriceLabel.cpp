#include "team/PriceLabel.h"

#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(PriceLabel);

const Color PriceLabel::TOO_HIGH{1, 0.3f, 0.3f, 1};

void PriceLabel::Wire(Wiring& w) {
    WIRE(price, tooHigh);
}

void PriceLabel::Show(int amount, bool isAffordable) {
    Show(std::to_string(amount), isAffordable);
    price->grouped = true;
}

void PriceLabel::Show(std::string text, bool isAffordable) {
    price->text = std::move(text);
    price->color = isAffordable ? Color{1, 1, 1, 1} : TOO_HIGH;
    tooHigh->SetActive(!isAffordable);
}

} // namespace Kwy
