#include "shop/ui/NotEnoughStaminaModalController.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "runtime/SoundManager.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "shop/ui/StaminaShop.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(NotEnoughStaminaModalController);

void NotEnoughStaminaModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(refillAmountForCash, refillCostForCash, refillAmountForVideo);
    WIRE_OPTIONAL(refillCostForVideo);
    WIRE(refillForAdButton);
    w.Action("OnWatchRewardedVideo", &NotEnoughStaminaModalController::OnWatchRewardedVideo);
}

void NotEnoughStaminaModalController::SetModalType() {
    const TicketsStaticData& table = GameDataManager::Instance().TourTicketStaticData;
    PlayerProfile::Instance().SetStepDone("NotEnoughStaminaShown");
    refillAmountForCash->text = "+" + std::to_string(table.RefillAmountForB);
    refillCostForCash->text = std::to_string(table.RefillPriceForB);
    refillAmountForVideo->text = "+" + std::to_string(table.StaminaToGiveForAdsDefault);
    if (refillCostForVideo)
        refillCostForVideo->text = Localized("ID_FREE");
    refillForAdButton->SetActive(AdsManager::Instance().IsRewardedVideoAvailable());
}

void NotEnoughStaminaModalController::Show() {
    const auto screens = ScreenManager::Instance();
    if (const auto popup = screens ? screens->NotEnoughStaminaModal() : nullptr) {
        popup->SetModalType();
        popup->confirmCallback = {};
        screens->OpenInteractiveElement(popup);
    }
}

void NotEnoughStaminaModalController::onConfirm() {
    SoundManager::Instance().PlaySound("BUY");
    GameDataManager& data = GameDataManager::Instance();
    Close();
    if (PlayerInventory::Instance().HardCurrencyAmount() <
        data.TourTicketStaticData.RefillPriceForB)
        NotEnoughCashModalController::Show(NotEnoughCashModalController::CashModalType::CASH);
    else
        BuyAfterALook(PlayerProfile::Instance().Bind([] { PlayerState().RefillTourTickets(); }));
    confirmCallback();
}

void NotEnoughStaminaModalController::OnWatchRewardedVideo() {
    AdsManager::Instance().ShowRewardedAdvertisement(
        AdsManager::TypeOfRewardedAdvertisement::STAMINA_REFILL,
        PlayerProfile::Instance().Bind([confirmed = confirmCallback] {
            const TicketsStaticData& table = GameDataManager::Instance().TourTicketStaticData;
            PlayerState().RefillTourTickets(table.StaminaToGiveForAdsDefault);
            confirmed();
        }));
    Close();
}

} // namespace Kwy
