#include "base/Ids.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/PromotionTables.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "menu/TellInTurn.h"
#include "player/GainReports.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "team/Spending.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>
#include <string_view>

// How an offer is bought. The tap creates one order for price and contents, which also holds the
// offer's saved form. So any later start can finish it.
namespace Kwy {

namespace {

constexpr const char* PROMOTION = "Promotion";
// The order also remembers these.
constexpr const char *ORIGIN = "From", *STAMINA = "Stamina", *PACK = "Pack";
constexpr std::string_view FROM_POPUP = "Popup", FROM_HUB = "MainHub", FROM_SHOP = "Shop";

const char* CurrencyOf(const PromotionStaticData& offer) {
    return offer.PriceItemType == Globals::SOFT_KEY ? Globals::SOFT_KEY : Globals::HARD_KEY;
}

std::vector<BikePartItemReward> AllParts(const PromotionData& promotion) {
    std::vector<BikePartItemReward> parts = promotion.BikePartsSpecialData;
    parts.insert(parts.end(), promotion.AdditionalBikePartsSpecialData.begin(),
                 promotion.AdditionalBikePartsSpecialData.end());
    return parts;
}

const Player::OwedReward* FindOrder(const PromotionData& promotion) {
    for (const Player::OwedReward& owed : PlayerState().Owed.entries)
        if (owed.source == PROMOTION &&
            owed.note["Id"].TextOr("") == std::to_string(promotion.PromotionId))
            return &owed;
    return nullptr;
}

void Tell(const std::string& message) {
    const auto menu = KWYScreenManager::Instance();
    if (const auto popup = menu ? menu->DisappearingMessageModal() : nullptr) {
        popup->Setup(message);
        menu->OpenInteractiveElement(popup);
    }
}

void End(const PromotionData& promotion) {
    auto& running = PlayerState().CurrentPlayerPromotions;
    const auto found = std::ranges::find_if(running, [&](const PromotionPtr& one) {
        return one->PromotionId == promotion.PromotionId;
    });
    if (found == running.end())
        return;
    const PromotionPtr ended = *found; // a copy of the pointer: its card may still use it
    running.erase(found);
    ended->StartPromotion(ended->PromotionId, false, false, true);
}

// All in one frame, so that the purchase counts only once.
void KeepTheBooks(const PromotionData& bought, const PromotionStaticData& offer,
                  std::string_view origin) {
    if (offer.IsPossibleToBuyOnlyOnce)
        End(bought);
    ++PlayerState().AmountOfPromosBoughtWithoutLeavingOutgame;
    if (!bought.BikePartsSpecialData.empty())
        ++PlayerState().AmountOfBikePromosBoughtWithoutLeavingOutgame;
    PromotionHistory& history = PromotionHistory::Instance();
    history.SetAmountOfTimePromotionNotBought(offer.Type, true);
    history.SetPlayerPromoTier(offer.Type, offer.HigherTierId);
    history.SetAmountOfBoughtPromotion(offer.Type,
                                       history.GetAmountOfBoughtPromotion(offer.Type) + 1);
    history.SetLastPromotionDate(offer.Type, ServerTime::Now());
    bought.HandleAnalytics(false, true, origin == FROM_POPUP, origin == FROM_HUB);
}

void ShowWhatCame(const PromotionData& bought) {
    if (const auto menu = KWYScreenManager::Instance(); menu && menu->topUI) {
        menu->topUI->refresh();
        menu->topUI->ShowShopNotificationIfNeeded(false);
    }
    ShowNewParts(AllParts(bought));
}

} // namespace

bool PromotionData::IsStillThere() {
    if (ReplaceOwnedRider())
        return true;
    End(*this);
    Tell(Localized("ID_PROMO_NOBODY_LEFT"));
    return false;
}

Player::OwedReward PromotionData::MakeOrder(const PromotionStaticData& offer, bool isPaid,
                                            const char* origin) const {
    Player::OwedReward order{.source = PROMOTION, .note = SaveToJsonObject()};
    order.name = offer.IsPossibleToBuyOnlyOnce // one name on all his phones, so it is paid once
                     ? fmt::format("Promotion_{}_{}", PromotionId,
                                   std::int64_t(PromotionEndTime.UnixSeconds()))
                     : NewId();
    const auto add = [&order](const char* label, int amount) {
        if (amount > 0)
            order.items[label] += std::uint32_t(amount);
    };
    add(Globals::SOFT_KEY, offer.SoftCurrencyToGive + offer.AdditionalSoftCurrencyToGive);
    add(Globals::HARD_KEY, offer.HardCurrencyToGive + offer.AdditionalHardCurrencyToGive);
    add("SPIN_TOKEN", offer.SpinTokensAmountToGive + offer.AdditionalSpinTokensAmountToGive);
    order.items = BikeManager::ParseBikeRewardsToItemsCollection(AllParts(*this), order.items);
    for (const auto& boosters : {BoostersSpecialData, AdditionalBoostersSpecialData})
        order.items = BoostersManager::GiveBoosters_AddToCollection(boosters, order.items);
    if (!isPaid && offer.PriceQuantity > 0)
        order.price[CurrencyOf(offer)] = std::uint32_t(offer.PriceQuantity);
    order.note.Set(ORIGIN, origin);
    order.note.Set(STAMINA, offer.StaminaToGive + offer.AdditionalStaminaToGive);
    if (offer.ShouldGivePack())
        order.note.Set(PACK, offer.PackNameToGive);
    return order;
}

void PromotionData::PurchaseConfirmed(Callback<void(bool)> callback, bool fromPopup,
                                      bool iapAlreadyMadeJustGiveContents, bool fromMainHub,
                                      const std::string& transactionId) {
    const PromotionStaticData* offer = StaticData();
    if (!offer)
        return;
    const std::string_view origin = fromPopup ? FROM_POPUP : fromMainHub ? FROM_HUB : FROM_SHOP;
    if (iapAlreadyMadeJustGiveContents) {
        Player::OwedReward order = MakeOrder(*offer, true, origin.data());
        if (!transactionId.empty())
            order.name = transactionId;
        Pay(std::move(order), std::move(callback));
        return;
    }
    if (const Player::OwedReward* owed = FindOrder(*this)) { // another tap repeats the first order
        Pay(*owed, std::move(callback));
        return;
    }
    const int shownRider = CyclistIdDataToGive;
    if (!IsStillThere()) {
        callback(false);
        return;
    }
    if (CyclistIdDataToGive != shownRider) // the player must have seen whom he pays for
        return;
    if (PlayerInventory::Instance().GetAmountOfItems(CurrencyOf(*offer)) < offer->PriceQuantity) {
        Helpers::ShowNotEnoughFundsPopup(CurrencyOf(*offer));
        return;
    }
    if (offer->PriceQuantity < 1 && !PackageLabel().empty())
        BuyPromotionByIAP(std::move(callback), origin.data());
    else
        Pay(MakeOrder(*offer, false, origin.data()), std::move(callback));
}

void PromotionData::Pay(Player::OwedReward order, Callback<void(bool)> callback) {
    Helpers::ShowWaitingPopup(true);
    Player::Owe(std::move(order),
                Player::PlayerProfile::Instance().Bind([callback](Player::Payment payment) {
                    Helpers::ShowWaitingPopup(false);
                    callback(payment == Player::Payment::ARRIVED ||
                             payment == Player::Payment::CAME_BEFORE);
                }));
}

WHEN_PAID(PROMOTION) {
    PromotionData bought;
    bought.LoadFromJsonObject(reward.note);
    MixedReward more;
    more.cyclistId = std::max(0, bought.CyclistIdDataToGive);
    more.cyclistTrainingLevel = std::max(1, bought.CyclistTrainingData);
    more.bikeId = std::max(0, bought.BikeIdDataToGive);
    more.stamina = reward.note[STAMINA].IntOr(0);
    more.packName = reward.note[PACK].TextOr("");
    more.analyticEventType = PROMOTION;
    const CyclistPtr rider = FindCyclistStaticData(more.cyclistId);
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(
        more, Player::PlayerProfile::Instance().Bind([rider] {
            if (rider)
                TellInTurn([rider] { Tell(Localized("ID_PROMO_RIDER_CAME", {rider->Name})); },
                           KWYScreenManager::Turn::NEW_PARTS);
        }),
        {}, reward.name + "-more");
    ReportGained(reward.items, PROMOTION);
    ServiceLocator::Instance().Rewards->SendSourceBikePartsAnalytics(AllParts(bought), PROMOTION,
                                                                     true);
    for (const auto& [currency, amount] : reward.price)
        ReportSpending(currency, amount, PROMOTION, "Bought");
    if (const PromotionStaticData* offer = bought.StaticData())
        KeepTheBooks(bought, *offer, reward.note[ORIGIN].TextOr(""));
    ShowWhatCame(bought);
    BoostersManager::Instance().OnBoosterChanged();
    co_return;
}

} // namespace Kwy
