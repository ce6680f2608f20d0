#include "base/Ids.h"
#include "base/Log.h"
#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "menu/RateAppHelper.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Answer.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/OpenedPack.h"
#include "shop/packs/PackReports.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/PlayerBehaviourDataService.h"

#include <algorithm>
#include <map>

// How a pack reaches the player. It is owed as soon as it is drawn: one order takes the price and
// pays the contents, and it stays owed until he has seen its cards.
namespace Kwy {

using Player::Payment;

namespace {

constexpr const char* PACK = "Pack";
constexpr int OPENED_AT_ONCE = 3; // after a year away he may have twenty

// The caller who gives a pack, as long as this run lasts.
struct Giver {
    std::shared_ptr<const ShopPackItem> pack;
    bool sendDefaultAnalytics = false;
    std::string multiplayerModeName;
    Callback<void(bool)> callback;
    PackGift gift;
};
const PerRun<std::map<std::string, Giver>> givers; // by the name of the order

void Tell(Giver& giver, bool isGiven) {
    Helpers::ShowWaitingPopup(false);
    std::exchange(giver.callback, {})(isGiven);
}

// Without an answer the order still waits and will be paid. So the caller is told that the pack
// comes, and must not give it again.
void EndTry(const std::string& name, Payment payment) {
    const auto giver = givers->find(name);
    if (giver == givers->end())
        return;
    if (payment == Payment::WAITS) {
        Tell(giver->second, true);
    } else if (payment == Payment::REFUSED) {
        Giver refused = std::move(giver->second);
        givers->erase(giver);
        Tell(refused, false);
    }
}

void Try(const std::string& name, Player::OwedReward debt) {
    Player::Owe(std::move(debt),
                App::Current().Runner().Bind([name](Payment payment) { EndTry(name, payment); }));
}

// The name of an earlier order for the same pack that has no answer yet: another tap repeats it.
// Packs from the inventory are their own price, and each is an order of its own.
std::string NameOfOpenPurchase(const ShopPackItem& pack, const ItemsCollection& price) {
    if (!price.Empty() && !price.Has(pack.Label()))
        for (const auto& [name, giver] : *givers)
            if (giver.pack.get() == &pack && giver.gift.price == price && Player::IsOwed(name))
                return name;
    return "";
}

void Report(const Giver& giver, const ShopPackReward& reward) {
    const std::string& source = giver.gift.rewardSourceAnalyticEvent;
    const bool isBought = source.empty();
    if (const auto& rewards = ServiceLocator::Instance().Rewards)
        rewards->SendSourceBikePartsAnalytics(reward.bikeParts,
                                              !isBought                ? source
                                              : giver.gift.packFromIAP ? "IAP"
                                                                       : "PackShop",
                                              isBought || giver.gift.isPremiumWheelSpin);
    if (giver.sendDefaultAnalytics && isBought)
        SendPackRewardAnalytics(*giver.pack, reward, "Shop",
                                PACK + std::to_string(giver.pack->OrderOnScreen), true,
                                giver.gift.buy10);
    else if (giver.sendDefaultAnalytics)
        SendPackRewardAnalytics(*giver.pack, reward, "Reward", source, false, giver.gift.buy10);
    if (!giver.multiplayerModeName.empty())
        ReportPackOfMode(giver.multiplayerModeName, *giver.pack, reward);
}

} // namespace

void PacksController::GiveCyclistPack(const std::string& packNameId, bool sendDefaultAnalytics,
                                      const std::string& multiplayerModeName,
                                      Callback<void(bool)> callback, PackGift gift) {
    const auto pack = ItemDatabase::Instance().FindShopPack(packNameId);
    if (!pack) {
        Log::Error("PacksController::GiveCyclistPack - shopPackItem is null for pack with name: " +
                   (packNameId.empty() ? "NULL" : packNameId));
        Helpers::ShowWaitingPopup(false);
        callback(false);
        return;
    }
    if (const std::string open = NameOfOpenPurchase(*pack, gift.price); !open.empty()) {
        Helpers::ShowWaitingPopup(true);
        givers->at(open).callback = std::move(callback);
        Try(open, {open});
        return;
    }
    const ShopPackReward reward = GetRandomRewardForSelectedCard(*pack, gift.buy10);
    Value note = Value::Object({{"Pack", packNameId},
                                {"Rarity", pack->RarityId},
                                {"Ten", gift.buy10},
                                {"Reward", reward.Save()}});
    if (gift.isPurchase)
        note.Set("Bought", DateText(ServerTime::Now()));
    const std::string name = NewId();
    const ItemsCollection price = gift.price;
    if (!gift.packOpeningPopupWillBeOpenedLater)
        Helpers::ShowWaitingPopup(true);
    givers->emplace(name, Giver{pack, sendDefaultAnalytics, multiplayerModeName,
                                std::move(callback), std::move(gift)});
    Try(name, {name, reward.GenerateItemCollection(), price, PACK, note});
}

WHEN_PAID(PACK) {
    OpenedPack pack{reward.note.At("Pack").Text(), LeagueCategory(reward.note.At("Rarity").ToInt()),
                    reward.note.At("Ten").ToBool(), true,
                    ShopPackReward::Load(reward.note.At("Reward"))};
    if (const auto date = TryParseDate(reward.note["Bought"].TextOr("")))
        ServiceLocator::Instance().PlayerBehaviour->PackPurchased(pack.nameLocId, date);
    Giver giver;
    if (const auto found = givers->find(reward.name); found != givers->end()) {
        giver = std::move(found->second);
        givers->erase(found);
        pack.waitsForOtherPopups = giver.gift.packOpeningPopupWillBeOpenedLater;
    }
    Answer<> made;
    pack.reward.AddBikeRewardToRelationIfNeeded(made, made);
    try {
        co_await made;
    } catch (const FailedAnswer&) { // the order stays until the bikes are stored
        if (giver.pack)
            Tell(giver, true);
        throw;
    }
    Neighbours::RefreshTopBar();
    if (giver.pack) {
        Helpers::ShowWaitingPopup(false);
        if (!giver.gift.callCallbackOnlyAfterFinishingOpening)
            std::exchange(giver.callback, {})(true);
        Report(giver, pack.reward);
    }
    co_await (*TurnCards)(pack);
    const std::vector<CyclistPtr>& riders = pack.reward.cyclistData;
    if (!riders.empty())
        RateAppHelper::HandleCyclist(
            (*std::ranges::max_element(riders, [](const auto& a, const auto& b) {
                return a->LeagueLevel < b->LeagueLevel;
            }))->LeagueLevel);
    giver.callback(true);
}

void PacksController::OpenWaitingPacks(const std::string& source, bool isPremiumWheelSpin) {
    const bool isModeOfRaces = source == "PackEvent" || source == "ClubEvent";
    const std::vector<Player::OwedReward>& owed = PlayerState().Owed.entries;
    const auto isOpening = [](const Player::OwedReward& reward) { return reward.source == PACK; };
    int room = OPENED_AT_ONCE - int(std::ranges::count_if(owed, isOpening));
    for (const auto& pack : ItemDatabase::Instance().GetShopPacksList()) {
        int waiting = PlayerInventory::Instance().GetAmountOfItems(pack->Label());
        for (const Player::OwedReward& reward : owed)
            waiting -= int(reward.price.ValueOr(pack->Label(), 0));
        for (; waiting > 0 && room > 0; --waiting, --room)
            GiveCyclistPack(pack->NameLocId, true, isModeOfRaces ? source : "", {},
                            {.rewardSourceAnalyticEvent = source,
                             .packOpeningPopupWillBeOpenedLater = true,
                             .isPremiumWheelSpin = isPremiumWheelSpin,
                             .price = {{pack->Label(), 1}}});
    }
}

} // namespace Kwy
