#pragma once

#include "camp/CampPopup.h"

#include <string>
#include <utility>
#include <vector>

namespace Kwy {
class PriceLabel;
}

namespace Kwy::CampBuilder {

inline constexpr const char *SCENE_PURCHASE_POPUP = "PurchasePopup",
                            *SCENE_PURCHASE_POPUP_BUNDLE = "campbuilder-scenes";

// An item of the camp that is for sale, and the callback for the case that the player wants it.
struct PurchasePopupRequestMessage
    : Modules::MessageOf<PurchasePopupRequestMessage, Modules::UIRequestMessage> {
    PurchasePopupRequestMessage(Callback<> purchaseConfirmed, InventoryItemPtr item)
        : MessageOf(SCENE_PURCHASE_POPUP, SCENE_PURCHASE_POPUP_BUNDLE, false),
          PurchaseConfirmedCallback(std::move(purchaseConfirmed)), ToBuyItem(std::move(item)) {}

    Callback<> PurchaseConfirmedCallback;
    InventoryItemPtr ToBuyItem; // also has the price
};

struct PurchasePopupUnloadRequestMessage
    : Modules::MessageOf<PurchasePopupUnloadRequestMessage, Modules::UIRequestMessage> {
    PurchasePopupUnloadRequestMessage()
        : MessageOf(SCENE_PURCHASE_POPUP, SCENE_PURCHASE_POPUP_BUNDLE, true) {}
};

// Offers a builder, such as "camp_w_1", for cash or in the platform's store. Does nothing if the
// catalogue has no price.
void BuyUpgradeWorker(const std::string& label);

// Asks whether the player wants to buy the item. The popup itself takes no money.
class PurchasePopupMaster
    : public CampPopup<PurchasePopupRequestMessage, PurchasePopupUnloadRequestMessage> {
public:
    void SetupView(const PurchasePopupRequestMessage& message) override;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> toBuyImage;
    Ref<Text> toBuyLabel, descriptionLabel;
    std::vector<Ref<PriceLabel>> priceList; // one for each currency
};

} // namespace Kwy::CampBuilder
