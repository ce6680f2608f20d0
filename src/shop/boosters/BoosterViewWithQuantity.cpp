#include "shop/boosters/BoosterViewWithQuantity.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "shop/boosters/BoostersManager.h"

namespace Kwy {

REGISTER_COMPONENT(BoosterViewWithQuantity);

void BoosterViewWithQuantity::Wire(Wiring& w) {
    WIRE(quantityLabel, icon);
}

void BoosterViewWithQuantity::Setup(int quantity, BoosterType type) {
    object->SetActive(quantity > 0);
    quantityLabel->text = std::to_string(quantity);
    LoadCorrectIcon(icon, type);
}

} // namespace Kwy
