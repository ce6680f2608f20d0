#pragma once

#include "base/Dates.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class PromotionData;

// The offers that the player has bought for money, each with a copy of its contents. So they can
// still be given if the game ended in between.
class PurchaseHistory : public Player::StateRecord {
public:
    struct PurchaseHistoryData {
        DateTime Date;
        std::string TransactionId, ExternalId, ProductId, Label;
        Value PromotionDataCopy;    // the offer's saved form
        bool GrantToPlayer = false; // credited by the backend, but its content was not given yet
        bool IsGiven = false;
    };

    static PurchaseHistory& Current(); // that of the player

    std::vector<PurchaseHistoryData> purchaseHistoryList;

    // Ends when the record is safe. It must be, since the backend credits a purchase only once and
    // does not know the contents of an offer. Packages that belong to no offer are not recorded.
    Task SavePurchaseData(std::string transactionId, std::string externalId, std::string productId,
                          std::string label);
    // The backend has credited it. The player is now owed its contents, until they are given.
    void Completed(const std::string& transactionId);
    void Given(const std::string& transactionId);
    void CheckIfAnyPromotionContentToGive();

protected:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

private:
    PurchaseHistoryData* Find(const std::string& transactionId);
};

// The offers that the player has lately tried to buy, each as he has seen it. They tell what an
// interrupted purchase was for, even if the offer has ended since.
class PrePurchaseHistory : public Player::StateRecord {
public:
    struct PrePurchaseHistoryData {
        DateTime TryPurchaseDate;
        int PromotionId = 0;
        Value PromotionDataCopy; // the offer's saved form
    };

    static PrePurchaseHistory& Current();

    std::vector<PrePurchaseHistoryData> prePurchaseDataList;

    void SavePurchaseData(int promotionId, Value promotionDataCopy);
    // The offer that was shown when he paid for this package; none if it belongs to no offer.
    std::shared_ptr<PromotionData> OfferOf(const std::string& packageLabel) const;
    void RemovePromotionsWithId(int promotionId);

protected:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
};

} // namespace Kwy
