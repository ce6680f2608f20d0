#pragma once

#include "base/Dates.h"
#include "data/BikePartItemReward.h"
#include "player/DailyTasks.h"
#include "player/OwedRewards.h"
#include "player/StateRecord.h"

#include <string>
#include <vector>

namespace Kwy {

struct DailyTasksStaticData;
struct RewardsConfigStaticData;

// One goal of a day.
struct DailyTaskData {
    Kwy::DailyTaskType DailyTaskType{};
    int DayWhenAppeared = 0; // of the year, by the server's clock
    int Goal = 0, CurrentAmount = 0;
    int RewardId = 0;
    bool Claimed = false;
    bool IsOfLesson = false; // the one that introduces them: never saved, paid once

    bool IsAchieved() const { return CurrentAmount >= Goal; }
    std::string GetTitle() const;
    std::string GetDescription(bool singular) const;
    const RewardsConfigStaticData* Reward() const; // none when the table has lost it
};

// The goals that the player has today, and those that he has reached and not claimed yet: they wait
// for him as long as he likes. What is not reached goes at midnight.
class PlayerDailyTasks : public Player::StateRecord {
public:
    static PlayerDailyTasks& Current(); // a login makes a new one: keep none

    std::vector<DailyTaskData> CurrentDailyTasks; // in the order in which they were chosen
    int TasksForDayHandled = 0;                   // the day of the year of the last choice

    // Takes away what has run out and chooses new ones, once a day. Gives whether it has done so.
    bool CheckIfDailyTasksShouldReset();
    static DateTime GetDailyTasksResetDate();
    int AmountOfDailyTaskRewardToClaim() const;

    void HandleTask(DailyTaskType type, int changeBy);

    // Takes the task out of the list and owes what it pays. What was drawn for it comes back at
    // once; `done` hears how the payment ended.
    std::vector<BikePartItemReward> Claim(DailyTaskData task, Callback<void(Player::Payment)> done);

    void Loaded() override;

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    void SelectNewDailyTasks(int today);
    int CountOpen() const; // but for the one that wants all others
    bool wasRead = false;
};

const char* NameOf(DailyTaskType type); // "PLAY_X_CAREER"; empty for an unknown one
int GetGoal(const DailyTasksStaticData& day, DailyTaskType type); // 0: not on such a day
int GetRewardId(const DailyTasksStaticData& day, DailyTaskType type);
// Where the player can do it; "" for what comes by itself, or is not open to him yet.
std::string ScreenFor(DailyTaskType type);

} // namespace Kwy
