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

int GetCurrentDay();                  // counted from the year 1
int GetClampedDayInRow(int dayInRow); // 1 to 7, over and over

// Whether one is due. A missed day restarts the row.
bool AnythingToClaim();
int DayShown(); // of the row: the one that is due, or else the one that was claimed last

const DailyRewardData* RewardOf(int dayInRow);   // none when the table lacks it
const DailyRewardData* GetCurrencyDailyReward(); // of the next claim

// Owes the present of today with what was picked yesterday. `done` hears how that ended.
void Claim(Callback<void(Player::Payment)> done);

} // namespace DailyRewards

// What a player may pick: extra rewards by their numbers in the table.
namespace ExtraReward {

constexpr int NONE = -1, CASH = 0, COINS = 1, FRAME = 2, WHEEL = 6, BOOSTER = 7, LAST = 9;
constexpr bool IsBikePart(int id) {
    return id >= FRAME && id <= WHEEL;
}
int AmountOf(const DailyRewardData& day, int id);
BikePartType PartOf(int id);
BoosterType BoosterOf(int id);

} // namespace ExtraReward

// What was offered on a day, and which of it the player has picked.
struct DailyExtraRewardData {
    int SelectedForDay = 0;
    int Slots[3] = {};      // numbers of extra rewards
    int SelectedSlotId = 0; // 1 to 3; 0: nothing yet

    int Picked() const {
        return SelectedSlotId >= 1 && SelectedSlotId <= 3 ? Slots[SelectedSlotId - 1]
                                                          : ExtraReward::NONE;
    }
};

// The picks of the last days.
class ExtraRewards : public Player::StateRecord {
public:
    static ExtraRewards& Current(); // a login makes a new one: keep none

    // What is offered for this day is drawn when somebody first asks.
    const DailyExtraRewardData& Of(int day);
    void Pick(int day, int slotId);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    std::vector<DailyExtraRewardData> selectedRewardsForDay; // the latest first
};

} // namespace Kwy
