#include "shop/ui/IAPGrantedClaimModal.h"

#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"
#include "shop/packs/PacksController.h"
#include "shop/purchases/PurchaseHistory.h"

namespace Kwy {

REGISTER_COMPONENT(IAPGrantedClaimModal);

void IAPGrantedClaimModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(descriptionLabel);
    w.Action("ClaimClicked", &IAPGrantedClaimModal::ClaimClicked);
}

void Shop::OfferWhatWaits() {
    IAPManager& store = IAPManager::Instance();
    const auto offer = store.Bind([&store] {
        const auto menu = KWYScreenManager::Instance();
        if (menu && !store.BoughtItemsButNotGiven.empty())
            menu->InTurn(menu->Bind([&store, purchase = store.BoughtItemsButNotGiven.front()] {
                if (store.IsPaidAndWaits(purchase.product->id)) // otherwise it was claimed already
                    KWYScreenManager::Instance()->IAPGrantedClaimModal()->Setup(purchase);
            }));
        store.BoughtItemsButNotGiven.clear(); // a later search finds the others again
    });
    store.Start(store.CheckIfThereIsAnythingToGiveToPlayer(offer));
}

OPENS_BY_ITSELF(PAID_PURCHASES) {
    Shop::OfferWhatWaits();
}

OPENS_BY_ITSELF(WAITING_PACKS) {
    PacksController::OpenWaitingPacks("Waiting");
}

void IAPGrantedClaimModal::Setup(const IAPManager::PurchaseData& purchase) {
    if (!purchase.product || !purchase.transaction)
        return;
    purchaseData = purchase;
    Log::Warning("IAPGrantedClaimModal - paid and never given: " +
                 purchase.package->Label.value_or(""));
    descriptionLabel->text = Localized("ID_DETECTED_NOT_GRANTED_IAP_POPUP_DESCRIPTION") + "\n" +
                             Localized("ID_YOUR_ID") + " <color=asphalt-6>" +
                             EscapeMarkup(PlayerProfile::Instance().UniqueTeamName()) + "</color>";
    Open();
}

// An earlier claim over a slow network may succeed while the popup is open again. Then it closes.
void IAPGrantedClaimModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (!purchaseData || IAPManager::Instance().IsPaidAndWaits(purchaseData->product->id))
        return;
    purchaseData.reset();
    Close();
}

void Shop::HandOut(Callback<> done) {
    const auto read = IAPManager::Instance().Bind([done] {
        PurchaseHistory::Current().CheckIfAnyPromotionContentToGive();
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
        PacksController::OpenWaitingPacks("IAP");
        done();
    });
    PlayerInventory::Instance().LoadPlayerInventory(read, read);
}

void IAPGrantedClaimModal::ClaimClicked() {
    if (!purchaseData)
        return;
    const IAPManager::PurchaseData purchase = *std::exchange(purchaseData, std::nullopt);
    Helpers::ShowWaitingPopup(true);
    IAPManager& store = IAPManager::Instance();
    const auto end = store.Bind([] { Helpers::ShowWaitingPopup(false); });
    store.Claim(purchase, store.Bind([end] { Shop::HandOut(end); }), end);
    Close();
}

} // namespace Kwy
