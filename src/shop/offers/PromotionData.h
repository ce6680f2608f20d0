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

// An offer that runs for this player: which one, until when, and what has been chosen for him. The
// choice is made once, so that he gets what he was shown.
class PromotionData : public Tracked {
public:
    virtual ~PromotionData() = default;

    int PromotionId = 0;
    DateTime PromotionEndTime;
    std::vector<BikePartItemReward> BikePartsSpecialData, AdditionalBikePartsSpecialData;
    std::vector<BoosterRewardData> BoostersSpecialData, AdditionalBoostersSpecialData;
    int CyclistIdDataToGive = -1, CyclistTrainingData = -1, BikeIdDataToGive = -1; // -1: none

    const PromotionStaticData* StaticData() const { return GetStaticData(); }
    virtual const PromotionStaticData* GetStaticData() const; // none where the tables lack it

    // Chooses what it gives and begins to run; false when there is nothing to give.
    // `endImmediately` only ends it.
    bool StartPromotion(int promotionId, bool keepCurrentEndDate = false, bool save = false,
                        bool endImmediately = false);
    bool PromotionStillOngoing() const;
    // Where its rider has joined the player another way, one of the same rarity takes his place.
    // False when nobody is left, and he stays.
    bool ReplaceOwnedRider();
    // Call it right before showing or selling an offer: one that can no longer be given ends here,
    // and the player is told.
    bool IsStillThere();
    int GetCyclistIdThatPromotionLocks() const { return CyclistIdDataToGive; } // from packs

    // Takes the price and gives what it holds, in one order: whatever ends the game in between, the
    // player pays once and gets it once. The callback hears whether it has arrived; it is silent
    // where nothing was bought. What was paid in the store is owed under the name of that payment.
    void PurchaseConfirmed(Callback<void(bool)> callback, bool fromPopup,
                           bool iapAlreadyMadeJustGiveContents, bool fromMainHub,
                           const std::string& transactionId = {});
    std::string PackageLabel() const; // of the store; empty: not sold for money
    bool IsSoldForMoney() const { return !PackageLabel().empty(); }
    std::string GetRealMoneyPrice() const; // as the store writes it; empty until that has started
    std::string GetPopupDescriptionId() const;
    void HandleAnalytics(bool seen, bool bought, bool fromPopup, bool fromMainHub) const;

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    // Anything but a saved offer changes nothing.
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
