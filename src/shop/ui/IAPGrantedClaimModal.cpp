#include "shop/ui/IAPGrantedClaimModal.h"

#include "base/Log.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "integration/OrbituneManager.h"
#include "menu/HubFeatures.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "shop/offers/PromotionData.h"
#include "shop/packs/PacksController.h"
#include "shop/purchases/PurchaseHistory.h"

namespace Kwy {

REGISTER_COMPONENT(IAPGrantedClaimModal);

void IAPGrantedClaimModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    w("descriptionLabel", descriptionLabel);
    w.Action("ClaimClicked", &IAPGrantedClaimModal::ClaimClicked);
}

void Shop::OfferWhatWaits() {
    IAPManager& store = IAPManager::Instance();
    const auto offer = store.Bind([&store] {
        const auto menu = KWYScreenManager::Instance();
        if (menu && !store.BoughtItemsButNotGiven.empty())
            menu->InTurn(menu->Bind([&store, purchase = store.BoughtItemsButNotGiven.front()] {
                if (store.IsPaidAndWaits(purchase.product->id)) // nobody has claimed it meanwhile
                    KWYScreenManager::Instance()->IAPGrantedClaimModal()->Setup(purchase);
            }));
        store.BoughtItemsButNotGiven.clear(); // the others are found again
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
                             Localized("ID_YOUR_ID") + " <color=#FF9900FF>" +
                             EscapeMarkup(PlayerProfile::Instance().UniqueTeamName()) + "</color>";
    Open();
}

// The backend credits nothing for an offer: the game gives what the player was shown, also when the
// offer has ended or its rider has joined him since.
static PromotionPtr OfferOf(const Shop::IAPPackagePtr& package) {
    for (const PromotionStaticData& definition :
         GameDataManager::Instance().PromotionsStaticDataList) {
        if (definition.PriceIAPDefault != package->Label)
            continue;
        const auto offer = std::make_shared<PromotionData>();
        const auto* attempt = PrePurchaseHistory::Current().LastAttempt(definition.Id);
        if (attempt && attempt->PromotionDataCopy.IsObject())
            offer->LoadFromJsonObject(attempt->PromotionDataCopy);
        else
            offer->StartPromotion(definition.Id);
        offer->ReplaceOwnedRider();
        return offer;
    }
    return nullptr;
}

static void FinishOffers() {
    PurchaseHistory& history = PurchaseHistory::Current();
    if (const PromotionPtr offer =
            std::exchange(history.PromotionDataBeingBoughtReference, nullptr))
        PrePurchaseHistory::Current().RemovePromotionsWithId(offer->PromotionId);
    history.CheckIfAnyPromotionContentToGive();
}

// What lies in it has been credited with the answer. A pack among it opens by itself.
void IAPGrantedClaimModal::ClaimClicked() {
    if (!purchaseData)
        return;
    const IAPManager::PurchaseData purchase = *std::exchange(purchaseData, std::nullopt);
    Helpers::ShowWaitingPopup(true);
    IAPManager& store = IAPManager::Instance();
    PurchaseHistory::Current().PromotionDataBeingBoughtReference = OfferOf(purchase.package);
    const auto read = store.Bind([] {
        FinishOffers();
        Helpers::ShowWaitingPopup(false);
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
        PacksController::OpenWaitingPacks("IAP");
    });
    store.Claim(purchase,
                store.Bind([read] { PlayerInventory::Instance().LoadPlayerInventory(read, read); }),
                store.Bind([] {
                    PurchaseHistory::Current().PromotionDataBeingBoughtReference = nullptr;
                    Helpers::ShowWaitingPopup(false);
                }));
    Close();
}

} // namespace Kwy
