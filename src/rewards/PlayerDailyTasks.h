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

// One task of a day.
struct DailyTaskData {
    Kwy::DailyTaskType DailyTaskType{};
    int DayWhenAppeared = 0; // of the year, by the server's clock
    int Goal = 0, CurrentAmount = 0;
    int RewardId = 0;
    bool Claimed = false;
    bool IsOfLesson = false; // for the lesson that introduces tasks: never saved, paid once

    bool IsAchieved() const { return CurrentAmount >= Goal; }
    std::string GetTitle() const;
    std::string GetDescription(bool singular) const;
    const RewardsConfigStaticData* Reward() const; // none if the table no longer has it
};

// The player's tasks of today, and earlier ones that he has achieved but not claimed: those stay as
// long as he likes. All others end at midnight.
class PlayerDailyTasks : public Player::StateRecord {
public:
    static PlayerDailyTasks& Current(); // don't keep the reference: a login creates a new record

    std::vector<DailyTaskData> CurrentDailyTasks; // in the order in which they were chosen
    int TasksForDayHandled = 0;                   // the day of the year when they were last chosen

    // Once a day: removes tasks that have ended and chooses new ones. True if it has done so.
    bool CheckIfDailyTasksShouldReset();
    static DateTime GetDailyTasksResetDate();
    int AmountOfDailyTaskRewardToClaim() const;

    void HandleTask(DailyTaskType type, int changeBy);

    // Removes the task and owes its rewards. Returns the random bike parts at once; `done` hears
    // how the payment ended.
    std::vector<BikePartItemReward> Claim(DailyTaskData task, Callback<void(Player::Payment)> done);

    void Loaded() override;

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    static Task ChooseEachDay();
    void SelectNewDailyTasks(int today);
    int CountOpen() const; // without "finish all"
    bool wasRead = false;
};

const char* NameOf(DailyTaskType type); // "PLAY_X_CAREER"; empty for an unknown type
int GetGoal(const DailyTasksStaticData& day, DailyTaskType type); // 0: that day has no such task
int GetRewardId(const DailyTasksStaticData& day, DailyTaskType type);
// The screen where the player can do it; "" if it needs none, or is not open to him yet.
std::string ScreenFor(DailyTaskType type);

} // namespace Kwy
