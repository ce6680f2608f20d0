#include "shop/ui/BuyShopPackModalController.h"

namespace Kwy {

REGISTER_COMPONENT(BuyShopPackModalController);
REGISTER_COMPONENT(PackProbabilitiesPopupModal);

void BuyShopPackModalController::setData(const std::shared_ptr<const ShopPackItem>&, bool, bool) {}

void BuyShopPackModalController::setDataForBikePartsPack(int, int, int, bool) {}

std::string BuyShopPackModalController::GetBuy10ExplanationText(LeagueCategory, LeagueCategory) {
    return {};
}

void PackProbabilitiesPopupModal::Setup(const std::shared_ptr<const ShopPackItem>&, bool) {}

} // namespace Kwy
