#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/Kinds.h"
#include "player/OwedRewards.h"
#include "player/StateRecord.h"

#include <map>
#include <optional>
#include <vector>

namespace Kwy {

struct DailyRewardData;

// The present of the day: seven in a row, each a different one, and a small one to pick for
// tomorrow. It changes at midnight of the zone in which the player began.
namespace DailyRewards {

constexpr int DAYS_IN_ROW = 7;

int GetCurrentDay();                  // days since the year 1
int GetClampedDayInRow(int dayInRow); // 1 to 7, and 1 again after 7

// Whether a present is due. After a missed day the row begins again.
bool AnythingToClaim();
int DayShown(); // 1 to 7: the present that is due, or the one that was claimed last

const DailyRewardData* RewardOf(int dayInRow);   // none if the table has no such row
const DailyRewardData* GetCurrencyDailyReward(); // for the next claim

// Claims today's present and what the player has picked yesterday. `done` hears how the payment
// ended.
void Claim(Callback<void(Player::Payment)> done);

} // namespace DailyRewards

// The small presents for tomorrow, by their numbers in the table.
namespace ExtraReward {

constexpr int NONE = -1, CASH = 0, COINS = 1, FRAME = 2, WHEEL = 6, BOOSTER = 7, LAST = 9;
constexpr bool IsBikePart(int id) {
    return id >= FRAME && id <= WHEEL;
}
int AmountOf(const DailyRewardData& day, int id);
BikePartType PartOf(int id);
BoosterType BoosterOf(int id);

} // namespace ExtraReward

// The small presents of a day, and the one that the player has picked.
struct DailyExtraRewardData {
    int SelectedForDay = 0;
    int Slots[3] = {};      // numbers of extra rewards
    int SelectedSlotId = 0; // 1 to 3; 0: none picked yet

    int Picked() const {
        return SelectedSlotId >= 1 && SelectedSlotId <= 3 ? Slots[SelectedSlotId - 1]
                                                          : ExtraReward::NONE;
    }
};

// The small presents of the last days.
class ExtraRewards : public Player::StateRecord {
public:
    static ExtraRewards& Current(); // don't keep the reference: a login creates a new record

    // The small presents of a day are drawn when they are first asked for.
    const DailyExtraRewardData& Of(int day);
    void Pick(int day, int slotId);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    std::vector<DailyExtraRewardData> selectedRewardsForDay; // the latest day first
};

} // namespace Kwy
