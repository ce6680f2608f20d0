#pragma once

#include "base/Dates.h"
#include "player/StateRecord.h"

#include <vector>

namespace Kwy {

// What the player has done with the offers of one type.
struct PromotionHistoryData {
    int PromotionType = 0;
    int AmountOfBought = 0;
    int AmountOfNotBought = 0; // since the last one that he bought
    bool Seen = false;         // the newest one, in the shop
    DateTime LastDate;         // when the newest one ends, or the last purchase
    DateTime LastDateForTimeRequirement;
    int PlayerPromoTier = 0;
};

// The player's record of all offers that he has had. Each change is saved, and the first question
// about a type begins its entry.
class PromotionHistory : public Player::StateRecord {
public:
    static PromotionHistory& Instance();

    bool WasGenericPromotionSeen(int promotionType);
    void SetGenericPromotionSeen(int promotionType, bool seen);
    int GetAmountOfBoughtPromotion(int promotionType);
    void SetAmountOfBoughtPromotion(int promotionType, int amount);
    int AmountOfTimePromotionNotBought(int promotionType);
    void SetAmountOfTimePromotionNotBought(int promotionType, bool bought); // 0, or one more
    int GetPlayerPromoTier(int promotionType);
    void SetPlayerPromoTier(int promotionType, int tier);
    DateTime GetLastPromotionDate(int promotionType);
    DateTime GetLastPromotionDateForTimeRequirement(int promotionType);
    void SetLastPromotionDate(int promotionType, DateTime promotionEnd); // both of them
    void Reset() { promotionsHistoryList.clear(); }

    PromotionHistoryData& GetDataCreateIfNeeded(int promotionType);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    std::vector<PromotionHistoryData> promotionsHistoryList;
};

} // namespace Kwy
