#include "shop/offers/PromotionData.h"

namespace Kwy {

bool PromotionData::StartPromotion(int, bool, bool, bool) {
    return false;
}
void PromotionData::PurchaseConfirmed(Callback<void(bool)> callback, bool, bool, bool,
                                      const std::string&) {
    callback(false);
}
std::string PromotionData::GetRealMoneyPrice() const {
    return "";
}
std::string PromotionData::GetPopupDescriptionId() const {
    return "";
}

} // namespace Kwy
