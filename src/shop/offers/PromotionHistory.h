#pragma once

#include "base/Dates.h"
#include "player/StateRecord.h"

#include <vector>

namespace Kwy {

// The player's history with the offers of one type.
struct PromotionHistoryData {
    int PromotionType = 0;
    int AmountOfBought = 0;
    int AmountOfNotBought = 0; // offers since the last one that he bought
    bool Seen = false;         // whether he has seen the newest one in the shop
    DateTime LastDate;         // the end of the newest one, or the last purchase
    DateTime LastDateForTimeRequirement;
    int PlayerPromoTier = 0;
};

// The player's history with all offers. Each change is saved. An entry is created when its type is
// first asked for.
class PromotionHistory : public Player::StateRecord {
public:
    static PromotionHistory& Instance();

    bool WasGenericPromotionSeen(int promotionType);
    void SetGenericPromotionSeen(int promotionType, bool seen);
    int GetAmountOfBoughtPromotion(int promotionType);
    void SetAmountOfBoughtPromotion(int promotionType, int amount);
    int AmountOfTimePromotionNotBought(int promotionType);
    void SetAmountOfTimePromotionNotBought(int promotionType, bool bought); // to 0, or one more
    int GetPlayerPromoTier(int promotionType);
    void SetPlayerPromoTier(int promotionType, int tier);
    DateTime GetLastPromotionDate(int promotionType);
    DateTime GetLastPromotionDateForTimeRequirement(int promotionType);
    void SetLastPromotionDate(int promotionType, DateTime promotionEnd); // both dates
    void Reset() { promotionsHistoryList.clear(); }

    PromotionHistoryData& GetDataCreateIfNeeded(int promotionType);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    std::vector<PromotionHistoryData> promotionsHistoryList;
};

} // namespace Kwy
