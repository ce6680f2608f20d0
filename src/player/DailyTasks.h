#pragma once

#include "backend/model/ItemsCollection.h"

namespace Kwy {

// What a day can ask of the player. The numbers are saved, so a new type gets the next one. It also
// needs
//   - a call of DailyTasks::Count where the player does it; for races against others, `played` and
//     `won` in multiplayer/Modes.cpp name the type,
//   - a goal and a reward in DailyTasksStaticData (data/RewardTables.h), with their column in
//     data/RewardTables.cpp,
//   - a line in rewards/PlayerDailyTasks.cpp, and its three texts in content/texts/days.csv,
//   - an icon and its colours in content/templates/menu-scene/DailyTasksScreen.xml,
//   - its days and what it pays in tools/tables/daily_tasks.py.
enum class DailyTaskType {
    PLAY_X_CAREER = 1,
    PLAY_X_DAILY_CHALLENGE,
    PLAY_X_MULTI_EVENTS,
    COLLECT_X_SOFT,
    COLLECT_X_BIKE,
    TRAIN_X_CYCLISTS,
    USE_X_BOOSTERS,
    SPENT_X_STAMINA,
    FINISH_ALL_ABOVE,
    WIN_X_CAREER_STAGES,
    WIN_X_DAILY_CHALLENGE,
    WIN_X_MULTI_EVENT,
    WIN_X_ONE_ON_ONE_IN_A_ROW, // a lost one is reported as -1 and ends the row
    SPIN_WHEEL_OF_FORTUNE
};
constexpr int LAST_DAILY_TASK_TYPE = 14; // grows with each new type

} // namespace Kwy

// The goals of a day count what the player does anywhere in the game. Features report it here once
// he has done it.
namespace Kwy::DailyTasks {

void Count(DailyTaskType type, int amount = 1);
void CountItems(const ItemsCollection& items); // the coins and bike parts among them

} // namespace Kwy::DailyTasks
