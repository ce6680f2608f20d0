#pragma once

#include "shop/purchases/IAPManager.h"
#include "ui/AbstractModalController.h"

#include <optional>

namespace Kwy {

// A purchase was paid, and then nothing more happened. Here the player gets it.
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
