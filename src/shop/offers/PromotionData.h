#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "data/BikePartItemReward.h"
#include "engine/Ref.h"
#include "shop/boosters/BoostersManager.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

struct PromotionStaticData;
namespace Player {
struct OwedReward;
}

// An offer that runs for this player: which one, its end, and the contents chosen for him. They are
// chosen when it starts, so that he gets what he has seen.
class PromotionData : public Tracked {
public:
    virtual ~PromotionData() = default;

    int PromotionId = 0;
    DateTime PromotionEndTime;
    std::vector<BikePartItemReward> BikePartsSpecialData, AdditionalBikePartsSpecialData;
    std::vector<BoosterRewardData> BoostersSpecialData, AdditionalBoostersSpecialData;
    int CyclistIdDataToGive = -1, CyclistTrainingData = -1, BikeIdDataToGive = -1; // -1: none

    const PromotionStaticData* StaticData() const { return GetStaticData(); }
    virtual const PromotionStaticData* GetStaticData() const; // none if the tables have none

    // Chooses the contents and starts the offer; false if there is nothing to give.
    // `endImmediately` only ends it.
    bool StartPromotion(int promotionId, bool keepCurrentEndDate = false, bool save = false,
                        bool endImmediately = false);
    bool PromotionStillOngoing() const;
    // If the player has got the offer's rider in another way, a rider of the same rarity replaces
    // him. False if there is none: then the old one stays.
    bool ReplaceOwnedRider();
    // Call this right before showing or selling an offer. If it can't be given any more, it ends
    // here, and the player is told.
    bool IsStillThere();
    // Packs, markets and offers that are drawn meanwhile leave this rider out.
    int GetCyclistIdThatPromotionLocks() const { return CyclistIdDataToGive; }

    // Takes the price and pays the contents in one order. So the player pays once and gets them
    // once, even if the game ends in between. The callback gets whether they have arrived; it is
    // not always called if nothing was bought. For a purchase in the store, the order has the name
    // of that payment.
    void PurchaseConfirmed(Callback<void(bool)> callback, bool fromPopup,
                           bool iapAlreadyMadeJustGiveContents, bool fromMainHub,
                           const std::string& transactionId = {});
    std::string PackageLabel() const; // of the store; empty for offers that cost no money
    bool IsSoldForMoney() const { return !PackageLabel().empty(); }
    std::string GetRealMoneyPrice() const; // the store's text; empty until the store has started
    std::string GetPopupDescriptionId() const;
    void HandleAnalytics(bool seen, bool bought, bool fromPopup, bool fromMainHub) const;

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    // Anything but an object changes nothing; one without an id or a date is an error.
    void LoadFromJson(std::string_view text);
    void LoadFromJsonObject(const Value& json);

private:
    bool ChooseContent(const PromotionStaticData& offer);
    bool SetCustomDataForBikePartsNeededPromotion(const PromotionStaticData& offer);
    bool SetCustomDataForGivingBike(const PromotionStaticData& offer);
    bool SetCustomDataForGivingCyclist(const PromotionStaticData& offer);
    bool ChooseRider(int league, int forcedType);

    Player::OwedReward MakeOrder(const PromotionStaticData& offer, bool isPaid,
                                 const char* origin) const;
    void BuyPromotionByIAP(Callback<void(bool)> callback, const char* origin);
    void Pay(Player::OwedReward order, Callback<void(bool)> callback);
    std::size_t GetCyclistPromotionSpecificIAPListIndex() const;
};
using PromotionPtr = std::shared_ptr<PromotionData>;

} // namespace Kwy
