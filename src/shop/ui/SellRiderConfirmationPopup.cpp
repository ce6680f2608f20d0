#include "shop/ui/SellRiderConfirmationPopup.h"

namespace Kwy {

REGISTER_COMPONENT(SellRiderConfirmationPopup);

void SellRiderConfirmationPopup::Setup(int, int, std::uint32_t, Callback<>, Callback<>,
                                       const Words&) {}

} // namespace Kwy
