#include "shop/ui/StaminaShop.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "player/BuyStamina.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "shop/purchases/BuyQuestion.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(StaminaShop);
REGISTER_COMPONENT(StaminaShopItem);

constexpr int OFFERS = 3;
constexpr float LOOK_SECONDS = 0.5f;

void StaminaShop::Wire(Wiring& w) {
    WIRE(itemTemplate, contentParent);
}

void StaminaShop::OnCreate() {
    for (int id = 1; id <= OFFERS; ++id)
        itemTemplate.Make(*contentParent).Get<StaminaShopItem>()->Setup(id);
}

// --- One offer

namespace {

struct Offer {
    int tickets, price; // in cash
};

Offer OfferOf(int id) {
    const TicketsStaticData& table = GameDataManager::Instance().TourTicketStaticData;
    switch (id) {
    case 1:
        return {table.StaminaToGiveForAdsDefault, 0};
    case 2:
        return {table.RefillAmountForA, table.RefillPriceForA};
    default:
        return {table.RefillAmountForB, table.RefillPriceForB};
    }
}

} // namespace

void StaminaShopItem::Wire(Wiring& w) {
    WIRE(titleLabel, descriptionLabel, freeLabel, costLabel, picture, costIcon,
         freeUnactiveButtonState, buttonComponent);
    w.Action("Tapped", &StaminaShopItem::Tapped);
}

void StaminaShopItem::Setup(int number) {
    id = number;
    const auto [tickets, price] = OfferOf(id);
    freeUnactiveButtonState->SetActive(IsForVideo());
    freeLabel->text = Localized("ID_FREE");
    freeLabel->object->SetActive(price < 1);
    costLabel->text = std::to_string(price);
    costLabel->object->SetActive(price > 0);
    costIcon->SetActive(price > 0);
    titleLabel->text = fmt::format("{}x", tickets);
    descriptionLabel->text = Localized("ID_STAMINA_SHOP_ITEM_DESCRIPTION_" + std::to_string(id),
                                       {std::to_string(tickets)});
    SpriteLoader::LoadSprite(picture, "iap-packs-gfx", "stamina_" + std::to_string(id));
}

void StaminaShopItem::OnUpdate() {
    if (!IsForVideo())
        return;
    if (!TimeIsUp(updateTimer, LOOK_SECONDS))
        return;
    freeUnactiveButtonState->SetActive(!AdsManager::Instance().IsRewardedVideoAvailable());
}

void StaminaShopItem::Tapped() {
    if (!IsForVideo()) {
        const auto [tickets, price] = OfferOf(id);
        AskToBuy(fmt::format("{}x {}", tickets, Localized("ID_STAMINA")), price,
                 Bind([this] { Buy(); }));
        return;
    }
    PlayerProfile::Instance().SetShowStaminaOfferForAds(true);
    if (!AdsManager::Instance().IsRewardedVideoAvailable())
        return;
    Phone::Current().analytics->Design("Ads:StaminaRefillShop");
    AdsManager::Instance().ShowRewardedAdvertisement(
        AdsManager::TypeOfRewardedAdvertisement::STAMINA_REFILL,
        PlayerProfile::Instance().Bind(
            [tickets = OfferOf(id).tickets] { PlayerState().RefillTourTickets(tickets); }));
}

void StaminaShopItem::Buy() {
    const auto [tickets, price] = OfferOf(id);
    if (PlayerInventory::Instance().HardCurrencyAmount() < price) {
        NotEnoughCashModalController::Show(NotEnoughCashModalController::CashModalType::CASH);
        return;
    }
    BuyAfterALook(Bind(
        [=, this] { Player::BuyStamina(tickets, price, "StaminaShop_" + std::to_string(id)); }));
}

static Task LookAndBuy(Callback<> buy) {
    Helpers::ShowWaitingPopup(true);
    bool isSure = false;
    try {
        co_await TeamFreshness::Instance().BeSureOf({PlayerProfile::PLAYER_STATE_SAVE_TAG});
        isSure = true;
    } catch (const FailedAnswer&) { // another phone may have bought it already, or he can try again
    }
    Helpers::ShowWaitingPopup(false);
    if (isSure)
        buy();
}

void BuyAfterALook(Callback<> buy) {
    App::Current().Runner().Start(LookAndBuy(std::move(buy)));
}

} // namespace Kwy
