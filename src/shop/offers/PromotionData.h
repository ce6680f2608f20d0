#pragma once // open to all folders

#include "base/Dates.h"
#include "base/Value.h"
#include "engine/Ref.h"
#include "shop/boosters/BoostersManager.h"
#include "team/BikePartItemReward.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

struct PromotionStaticData;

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
    int GetCyclistIdThatPromotionLocks() const { return CyclistIdDataToGive; } // from packs

    // Takes the price and gives what it holds, in one order. The callback hears whether it has
    // arrived. What was paid in the store is owed under the name of that payment.
    void PurchaseConfirmed(Callback<void(bool)> callback, bool fromPopup,
                           bool iapAlreadyMadeJustGiveContents, bool fromMainHub,
                           const std::string& transactionId = {});
    std::string GetRealMoneyPrice() const; // as the store writes it; empty until that has started
    std::string GetPopupDescriptionId() const;

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    // Whatever is no saved offer changes nothing.
    void LoadFromJson(std::string_view text);
    void LoadFromJsonObject(const Value& json);
};
using PromotionPtr = std::shared_ptr<PromotionData>;

} // namespace Kwy
