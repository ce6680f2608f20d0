#pragma once

#include "base/Dates.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class PromotionData;

// The offers that the player has bought for money, each with a copy of what it held: so its content
// can still be granted when the game ended in between.
class PurchaseHistory : public Player::StateRecord {
public:
    struct PurchaseHistoryData {
        DateTime Date;
        std::string TransactionId, ExternalId, ProductId, Label;
        Value PromotionDataCopy;    // as the promotion saves itself
        bool GrantToPlayer = false; // credited by the backend, and its content not yet given
        bool IsGiven = false;
    };

    static PurchaseHistory& Current(); // that of the player

    std::vector<PurchaseHistoryData> purchaseHistoryList;

    // Ends when it will be remembered: the backend credits a purchase once, and nothing for an
    // offer. A package that belongs to no offer leaves no trace here.
    Task SavePurchaseData(std::string transactionId, std::string externalId, std::string productId,
                          std::string label);
    // The backend has credited it, so the player is owed its content until that was given.
    void Completed(const std::string& transactionId);
    void Given(const std::string& transactionId);
    void CheckIfAnyPromotionContentToGive();

protected:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

private:
    PurchaseHistoryData* Find(const std::string& transactionId);
};

// Which offers he has tried to buy lately, each as he was shown it. It tells what an interrupted
// purchase was for, also when the offer has ended since.
class PrePurchaseHistory : public Player::StateRecord {
public:
    struct PrePurchaseHistoryData {
        DateTime TryPurchaseDate;
        int PromotionId = 0;
        Value PromotionDataCopy; // as the promotion saves itself
    };

    static PrePurchaseHistory& Current();

    std::vector<PrePurchaseHistoryData> prePurchaseDataList;

    void SavePurchaseData(int promotionId, Value promotionDataCopy);
    // What he was shown when he paid for this package; none where it belongs to no offer.
    std::shared_ptr<PromotionData> OfferOf(const std::string& packageLabel) const;
    void RemovePromotionsWithId(int promotionId);

protected:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
};

} // namespace Kwy
