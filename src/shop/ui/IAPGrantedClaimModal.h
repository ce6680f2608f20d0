#pragma once

#include "shop/purchases/IAPManager.h"
#include "ui/AbstractModalController.h"

#include <optional>

namespace Kwy {

// Opens for a purchase that was paid and never arrived. Here the player claims it.
class IAPGrantedClaimModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "IAPGrantedClaimModal";
    void Setup(const IAPManager::PurchaseData& purchase);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ClaimClicked();

    std::optional<IAPManager::PurchaseData> purchaseData;
    Ref<Text> descriptionLabel;
};

} // namespace Kwy
