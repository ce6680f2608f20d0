#include "base/Find.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "player/LocalRecords.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "shop/offers/PromotionData.h"
#include "shop/purchases/IAPManager.h"
#include "shop/purchases/PurchaseHistory.h"
#include "shop/purchases/ShopManager.h"

#include <algorithm>
#include <ranges>

// Offers that cost money. First the player pays in the store. Then the contents are owed under the
// name of that payment, so that they are paid once, even if a crash repeats it.
namespace Kwy {

static Shop::IAPPackagePtr FindPackage(const std::string& label) {
    if (const auto* packages = ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::Feature))
        for (const auto& package : *packages)
            if (package->Label == label)
                return package;
    return nullptr;
}

std::string PromotionData::GetRealMoneyPrice() const {
    return Shop::PriceTextOf(FindPackage(PackageLabel()));
}

void PromotionData::BuyPromotionByIAP(Callback<void(bool)> callback, const char* origin) {
    const Shop::IAPPackagePtr package = FindPackage(PackageLabel());
    if (!package || GetRealMoneyPrice().empty())
        return; // the store has not started
    PrePurchaseHistory::Current().SavePurchaseData(PromotionId, SaveToJsonObject());
    const auto bought = std::make_shared<PromotionData>(*this);
    const Component& player = Player::PlayerProfile::Instance();
    ShopManager::Instance().BuyIAPPackage(
        package, player.Bind([package, bought, callback, origin] {
            Player::OwedReward order = bought->MakeOrder(*bought->StaticData(), true, origin);
            const auto& records = PurchaseHistory::Current().purchaseHistoryList;
            if (const auto* record = FindWhere(std::views::reverse(records), [&](const auto& one) {
                    return one.GrantToPlayer && !one.IsGiven && one.Label == package->Label;
                }))
                order.name = record->TransactionId;
            const std::string transaction = order.name;
            bought->Pay(std::move(order), Player::PlayerProfile::Instance().Bind(
                                              [callback, transaction](bool hasArrived) {
                                                  if (hasArrived)
                                                      PurchaseHistory::Current().Given(transaction);
                                                  callback(hasArrived);
                                              }));
        }),
        player.Bind([package, callback](const ErrorPtr&) {
            // He has paid already: the offer closes, so that the popup in which he claims it can
            // open.
            if (IAPManager::Instance().IsPaidAndWaits(Shop::StoreIdOf(package)))
                callback(true);
        }));
}

// What the player was shown is saved with the payment, so that a later start can finish it.
Task PurchaseHistory::SavePurchaseData(std::string transactionId, std::string externalId,
                                       std::string productId, std::string label) {
    const PromotionPtr offer = PrePurchaseHistory::Current().OfferOf(label);
    if (!offer)
        co_return;
    if (!Find(transactionId)) // it may be claimed twice
        purchaseHistoryList.push_back({ServerTime::Now(), transactionId, externalId, productId,
                                       label, offer->SaveToJsonObject()});
    co_await SaveHelper::SaveSurely(Player::PlayerProfile::PURCHASE_HISTORY_STATE_SAVE_TAG);
}

void PurchaseHistory::CheckIfAnyPromotionContentToGive() {
    const std::vector<PurchaseHistoryData> records = purchaseHistoryList; // granting changes it
    for (const PurchaseHistoryData& record : records) {
        if (!record.GrantToPlayer || !record.PromotionDataCopy.IsObject())
            continue;
        PromotionData bought;
        bought.LoadFromJsonObject(record.PromotionDataCopy);
        bought.PurchaseConfirmed(
            Player::PlayerProfile::Instance().Bind(
                [id = record.TransactionId, offer = bought.PromotionId](bool hasArrived) {
                    if (!hasArrived)
                        return;
                    Current().Given(id);
                    PrePurchaseHistory::Current().RemovePromotionsWithId(offer);
                }),
            false, true, false, record.TransactionId);
    }
}

// The offer may have ended since, or the player may have got its rider. If there is no note of it,
// its contents are chosen as for a new offer.
PromotionPtr PrePurchaseHistory::OfferOf(const std::string& packageLabel) const {
    PromotionPtr offer;
    DateTime tried;
    for (const PrePurchaseHistoryData& attempt : prePurchaseDataList) {
        const auto shown = std::make_shared<PromotionData>();
        shown->LoadFromJsonObject(attempt.PromotionDataCopy);
        if (attempt.TryPurchaseDate < tried || shown->PackageLabel() != packageLabel)
            continue;
        offer = shown;
        tried = attempt.TryPurchaseDate;
    }
    const auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
    const auto sold =
        std::ranges::find(offers, packageLabel, &PromotionStaticData::PriceIAPDefault);
    if (!offer && sold != offers.end()) {
        offer = std::make_shared<PromotionData>();
        offer->StartPromotion(sold->Id);
    }
    if (offer)
        offer->ReplaceOwnedRider();
    return offer;
}

} // namespace Kwy
