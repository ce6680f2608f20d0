#include "rewards/PlayerDailyTasks.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/RewardTables.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "online/PlayerSide.h"
#include "player/MultiplayerStateData.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "team/BikeManager.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy {

PLAYER_RECORD(PlayerDailyTasks, PlayerProfile::PLAYER_DAILY_TASKS_STATE_SAVE_TAG);

namespace {

using Day = DailyTasksStaticData;

constexpr int MOST_SAVED_TASKS = 1000, PARTS_OF_TASK = 6;

bool IsChallengeOngoing() {
    return MultiplayerState().DailyChallengeIsOngoing();
}

bool IsAnyEventOngoing() {
    MultiplayerStateData& events = MultiplayerState();
    return events.IsPackEventOngoing() || events.CompetitionEventIsOngoing(false) ||
           events.CompetitionEventIsOngoing(true) ||
           events.TournamentIsOngoing(TournamentType::ONE_DAY_EVENT) ||
           events.TournamentIsOngoing(TournamentType::STANDARD);
}

// A type of task: the columns of the design table for its goal and its reward, the screen where the
// player does it, and when it is available.
struct TypeColumn {
    DailyTaskType type;
    const char* name;
    int Day::* goal;
    int Day::* rewardId;
    const char* screen;                                // "" if it needs no screen
    bool (PlayerInventory::*isOpen)() const = nullptr; // none if it is always open to the player
    bool (*isOngoing)() = nullptr; // none if it always runs; asked when a day's tasks are chosen
};
using enum DailyTaskType;
using Menu = KWYScreenManager;
constexpr auto EVENTS = &PlayerInventory::AreEventsAvailable;
constexpr auto DUELS = &PlayerInventory::IsOneOneOneAvailable;
constexpr TypeColumn COLUMNS[] = {
    {PLAY_X_CAREER, "PLAY_X_CAREER", &Day::PlayXCareer, &Day::PlayXCareerRewardId,
     Menu::StageScreen},
    {PLAY_X_DAILY_CHALLENGE, "PLAY_X_DAILY_CHALLENGE", &Day::PlayXDailyChallenge,
     &Day::PlayXDailyChallengeRewardId, Menu::DailyChallengeScreen, EVENTS, IsChallengeOngoing},
    {PLAY_X_MULTI_EVENTS, "PLAY_X_MULTI_EVENTS", &Day::PlayXMultiEvents,
     &Day::PlayXMultiEventsRewardId, Menu::EventsScreen, EVENTS, IsAnyEventOngoing},
    {COLLECT_X_SOFT, "COLLECT_X_SOFT", &Day::CollectXSoft, &Day::CollectXSoftRewardId, ""},
    {COLLECT_X_BIKE, "COLLECT_X_BIKE", &Day::CollectXBike, &Day::CollectXBikeRewardId,
     Menu::StageScreen},
    {TRAIN_X_CYCLISTS, "TRAIN_X_CYCLISTS", &Day::TrainXCyclists, &Day::TrainXCyclistsRewardId,
     Menu::TeamManagment},
    {USE_X_BOOSTERS, "USE_X_BOOSTERS", &Day::UseXBoosters, &Day::UseXBoostersRewardId,
     Menu::MainScreen},
    {SPENT_X_STAMINA, "SPENT_X_STAMINA", &Day::SpentXStamina, &Day::SpentXStaminaRewardId, ""},
    {FINISH_ALL_ABOVE, "FINISH_ALL_ABOVE", nullptr, &Day::FinishAllAboveRewardId, ""},
    {WIN_X_CAREER_STAGES, "WIN_X_CAREER_STAGES", &Day::WinXCareerStages,
     &Day::WinXCareerStagesRewardId, Menu::StageScreen},
    {WIN_X_DAILY_CHALLENGE, "WIN_X_DAILY_CHALLENGE", &Day::WinXDailyChallenge,
     &Day::WinXDailyChallengeRewardId, Menu::DailyChallengeScreen, EVENTS, IsChallengeOngoing},
    {WIN_X_MULTI_EVENT, "WIN_X_MULTI_EVENT", &Day::WinXMultiEvent, &Day::WinXMultiEventRewardId,
     Menu::EventsScreen, EVENTS, IsAnyEventOngoing},
    {WIN_X_ONE_ON_ONE_IN_A_ROW, "WIN_X_ONE_ON_ONE_IN_A_ROW", &Day::WinXOneOnOneInARow,
     &Day::WinXOneOnOneInARowRewardId, Menu::LeaguesScreen, DUELS},
    {SPIN_WHEEL_OF_FORTUNE, "SPIN_WHEEL_OF_FORTUNE", &Day::SpinWheelOfFortuneXTimes,
     &Day::SpinWheelOfFortuneXTimesRewardId, Menu::WheelOfFortuneScreen}};

const TypeColumn* ColumnOf(DailyTaskType type) {
    const auto found =
        std::find_if(std::begin(COLUMNS), std::end(COLUMNS),
                     [type](const TypeColumn& column) { return column.type == type; });
    return found == std::end(COLUMNS) ? nullptr : found;
}

void ReportTasks(const std::string& what, std::optional<double> value = {}) {
    Phone::Current().analytics->Design("DailyTasks:" + what, value);
}

bool IsOpen(const TypeColumn& column) {
    return !column.isOpen || (PlayerInventory::Instance().*column.isOpen)();
}

// The table already has the next days, for a game that is not closed.
const Day* FindDay(int level, bool isPayer) {
    const auto& days = GameDataManager::Instance().DailyTasksStaticDataList;
    const DateTime now = ServerTime::Now();
    DateTime today;
    for (const Day& day : days)
        if (day.StartTime <= now)
            today = std::max(today, day.StartTime);
    const Day* highest = nullptr;
    for (const Day& day : days) {
        if (day.ForPayer != isPayer || day.StartTime != today)
            continue;
        if (day.ForPlayerAtXPLevel == level)
            return &day;
        if (!highest || day.ForPlayerAtXPLevel > highest->ForPlayerAtXPLevel)
            highest = &day;
    }
    return highest;
}

} // namespace

const char* NameOf(DailyTaskType type) {
    const TypeColumn* column = ColumnOf(type);
    return column ? column->name : "";
}

int GetGoal(const DailyTasksStaticData& day, DailyTaskType type) {
    const TypeColumn* column = ColumnOf(type);
    if (type == FINISH_ALL_ABOVE)
        return day.FinishAllAbove ? 1 : 0;
    return column ? day.*column->goal : 0;
}

int GetRewardId(const DailyTasksStaticData& day, DailyTaskType type) {
    const TypeColumn* column = ColumnOf(type);
    return column ? day.*column->rewardId : 0;
}

std::string ScreenFor(DailyTaskType type) {
    const TypeColumn* column = ColumnOf(type);
    return column && IsOpen(*column) ? column->screen : "";
}

// --- One task

std::string DailyTaskData::GetTitle() const {
    const std::string name = NameOf(DailyTaskType);
    return name.empty() ? "" : Localized("ID_DAILY_TASK_TITLE_" + name);
}

std::string DailyTaskData::GetDescription(bool singular) const {
    const std::string name = NameOf(DailyTaskType);
    return name.empty() ? ""
                        : Localized("ID_DAILY_TASK_DESC_" + name + (singular ? "_SINGLE" : ""),
                                    {std::to_string(Goal)});
}

const RewardsConfigStaticData* DailyTaskData::Reward() const {
    const auto& rewards = GameDataManager::Instance().RewardConfigStaticDataList;
    return FindBy(rewards, &RewardsConfigStaticData::Id, RewardId);
}

// --- The day

PlayerDailyTasks& PlayerDailyTasks::Current() {
    return static_cast<PlayerDailyTasks&>(
        *PlayerProfile::Instance().Record(PlayerProfile::PLAYER_DAILY_TASKS_STATE_SAVE_TAG));
}

DateTime PlayerDailyTasks::GetDailyTasksResetDate() {
    return ServerTime::Now().Date() + TimeSpan::FromDays(1);
}

bool PlayerDailyTasks::CheckIfDailyTasksShouldReset() {
    const int today = DayOfYear(ServerTime::Now());
    if (TasksForDayHandled == today || !ServerTime::IsUpdated())
        return false;
    std::erase_if(CurrentDailyTasks, [today](const DailyTaskData& task) {
        return !task.IsAchieved() && task.DayWhenAppeared != today;
    });
    SelectNewDailyTasks(today);
    PlayerProfile::Instance().SavePlayerDailyTasksStateData();
    return true;
}

void PlayerDailyTasks::SelectNewDailyTasks(int today) {
    const Player::PlayerStateData& player = PlayerState();
    const bool isPayer = player.InAppPurchasesMade() > 0;
    const Day* day = FindDay(player.Level(), isPayer);
    if (!day) {
        Log::Error(fmt::format(
            "PlayerDailyTasks::SelectNewDailyTasks - no available tasks for player: {}, {}",
            player.Level(), isPayer ? "True" : "False"));
        return;
    }
    TasksForDayHandled = today;
    for (const TypeColumn& column : COLUMNS) {
        const int goal = GetGoal(*day, column.type);
        if (CurrentDailyTasks.size() >= Globals::MAX_DAILY_TASKS_LIMIT)
            break;
        if (goal < 1 || !IsOpen(column) || (column.isOngoing && !column.isOngoing()) ||
            (column.type == TRAIN_X_CYCLISTS && goal > TrainingManager::Instance().TrainingsLeft()))
            continue;
        CurrentDailyTasks.push_back(
            {column.type, today, goal, 0, GetRewardId(*day, column.type), false});
        ReportTasks("Selected");
        ReportTasks(std::string("SelectedType:") + column.name);
    }
    for (DailyTaskData& task : CurrentDailyTasks) // the goal of "finish all" depends on the others
        if (task.DailyTaskType == FINISH_ALL_ABOVE && task.DayWhenAppeared == today)
            task.Goal = std::max(1, CountOpen());
}

int PlayerDailyTasks::CountOpen() const {
    return int(std::ranges::count_if(CurrentDailyTasks, [](const DailyTaskData& task) {
        return task.DailyTaskType != FINISH_ALL_ABOVE && !task.IsAchieved();
    }));
}

int PlayerDailyTasks::AmountOfDailyTaskRewardToClaim() const {
    return int(std::ranges::count_if(CurrentDailyTasks,
                                     [](const DailyTaskData& task) { return task.IsAchieved(); }));
}

// --- Progress

void PlayerDailyTasks::HandleTask(DailyTaskType type, int changeBy) {
    PlayerProfile& profile = PlayerProfile::Instance();
    const auto change = [&profile](DailyTaskData& task, int amount, const char* report) {
        const bool wasAchieved = task.IsAchieved();
        task.CurrentAmount = amount;
        if (wasAchieved || !task.IsAchieved())
            return;
        ReportTasks(report);
        ReportTasks(std::string("Finished:") + NameOf(task.DailyTaskType));
        profile.SetDailyTasksFinishedCount();
    };
    for (DailyTaskData& task : CurrentDailyTasks) {
        if (task.DailyTaskType != type)
            continue;
        const bool isLost = type == WIN_X_ONE_ON_ONE_IN_A_ROW && changeBy < 0;
        if (!isLost)
            change(task,
                   int(std::clamp<std::int64_t>(std::int64_t(task.CurrentAmount) + changeBy, 0,
                                                std::numeric_limits<int>::max())),
                   "FinishedAny");
        else if (!task.IsAchieved())
            task.CurrentAmount = 0; // a lost duel ends the row
    }
    const int open = CountOpen();
    for (DailyTaskData& task : CurrentDailyTasks)
        // If a race is taken back, a task may no longer be achieved. Then "finish all" changes,
        // too.
        if (task.DailyTaskType == FINISH_ALL_ABOVE &&
            (!task.IsAchieved() || (changeBy < 0 && task.DayWhenAppeared == TasksForDayHandled)))
            change(task, std::max(0, task.Goal - open), "Finished");
    profile.SavePlayerDailyTasksStateData();
}

// --- The claim

// The name of a task's payment, which must be unique for ever. The record only has the day of the
// year: a day later than today was last year's.
static std::string PaymentOf(const DailyTaskData& task) {
    if (task.IsOfLesson)
        return "Task_Lesson";
    const DateTime now = ServerTime::Now();
    const int year = now.Fields().year - (task.DayWhenAppeared > DayOfYear(now) ? 1 : 0);
    return fmt::format("Task_{}_{}_{}", year, task.DayWhenAppeared, int(task.DailyTaskType));
}

std::vector<BikePartItemReward> PlayerDailyTasks::Claim(DailyTaskData task,
                                                        Callback<void(Player::Payment)> done) {
    const auto held = std::ranges::find_if(CurrentDailyTasks, [&task](const DailyTaskData& other) {
        return other.DailyTaskType == task.DailyTaskType &&
               other.DayWhenAppeared == task.DayWhenAppeared;
    });
    if (held != CurrentDailyTasks.end())
        CurrentDailyTasks.erase(held);
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_DAILY_TASKS_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NOW);
    ReportTasks("ClaimedAny");
    ReportTasks(std::string("Claimed:") + NameOf(task.DailyTaskType));
    const RewardsConfigStaticData* reward = task.Reward();
    if (!reward) {
        done(Player::Payment::ARRIVED);
        return {};
    }

    ItemsCollection items;
    const auto add = [&items](const char* label, const char* name, int amount) {
        if (amount < 1)
            return;
        items[label] = std::uint32_t(amount);
        Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, name, amount, "Reward",
                                             "DailyTaskReward");
        ReportTasks(std::string("Rewards:") + name, amount);
    };
    add(Globals::SOFT_KEY, "CSOFT", reward->SoftAmount);
    add(Globals::HARD_KEY, "CHARD", reward->HardAmount);
    std::vector<BikePartItemReward> parts;
    if (reward->BikePartsAmount > 0) {
        parts = BikeManager::RandomizeBikePartRewards({reward->BikePartsAmount, PARTS_OF_TASK});
        items = BikeManager::ParseBikeRewardsToItemsCollection(parts, std::move(items));
        ReportTasks("Rewards:BikeParts", reward->BikePartsAmount);
        ServiceLocator::Instance().Rewards->SendSourceBikePartsAnalytics(parts, "DailyTask", false);
    }
    // Before the experience: a new level saves the record, which must already contain the owed
    // reward.
    Player::Owe({PaymentOf(task), std::move(items), {}, {}, {}}, std::move(done));
    if (reward->XPAmount > 0) {
        PlayerState().GrantXP(reward->XPAmount);
        ReportTasks("Rewards:XP", reward->XPAmount);
    }
    Neighbours::RefreshTopBar();
    return parts;
}

// --- The record

Value PlayerDailyTasks::Save(bool nested) const {
    Value saved = Value::Object({{"timeCheck", std::to_string(TasksForDayHandled)}});
    int index = 0;
    for (const DailyTaskData& task : CurrentDailyTasks)
        saved.Set(fmt::format("dt_{}", index++),
                  Player::InnerRecord(Value::Object({{"type", int(task.DailyTaskType)},
                                                     {"time", task.DayWhenAppeared},
                                                     {"g", task.Goal},
                                                     {"r", task.CurrentAmount},
                                                     {"rewId", task.RewardId},
                                                     {"c", task.Claimed ? 1 : 0}}),
                                      nested));
    return saved;
}

void PlayerDailyTasks::Load(const Value& object) {
    CurrentDailyTasks.clear();
    TasksForDayHandled = object["timeCheck"].IntOr(0);
    for (int index = 0; index < MOST_SAVED_TASKS; ++index) {
        const Value* entry = object.Find(fmt::format("dt_{}", index));
        if (!entry)
            break;
        const Value task = Player::ReadInnerRecord(*entry);
        if (!task.IsObject()) {
            Log::Warning("PlayerDailyTasks::Load - a task that cannot be read is left out");
            continue;
        }
        CurrentDailyTasks.push_back({DailyTaskType(task["type"].IntOr(0)), task["time"].IntOr(0),
                                     task["g"].IntOr(0), task["r"].IntOr(0), task["rewId"].IntOr(0),
                                     task["c"].IntOr(0) == 1});
    }
    wasRead = true;
}

// Chooses new tasks when a day begins, on whatever screen the player is, so that all he does on
// that day counts for them. A new player gets his first tasks when he opens their screen.
Task PlayerDailyTasks::ChooseEachDay() {
    // The start loads trainings after this record, so in this frame they may be another player's.
    co_await NextFrame();
    for (int today = 0;; today = DayOfYear(ServerTime::Now())) {
        co_await Until([today] { // not by the device's clock, which may be wrong
            return ServerTime::IsUpdated() && GameDataManager::Instance().isDynamicDataLoaded &&
                   TrainingManager::Instance().IsLoaded() && DayOfYear(ServerTime::Now()) != today;
        });
        PlayerDailyTasks& tasks = Current();
        if (tasks.wasRead || tasks.TasksForDayHandled > 0)
            tasks.CheckIfDailyTasksShouldReset();
    }
}

void PlayerDailyTasks::Loaded() {
    static const PerRun<TaskHandle> choosing;
    choosing->Stop(); // what the previous record has started
    App::Current().Runner().Start(*choosing, ChooseEachDay());
}

// --- Called by other features. Nothing can count before the player's data has loaded.

void DailyTasks::Count(DailyTaskType type, int amount) {
    if (GameDataManager::Instance().isDynamicDataLoaded && amount != 0)
        PlayerDailyTasks::Current().HandleTask(type, amount);
}

void Neighbours::StaminaSpent(int amount) {
    if (const auto& behaviour = ServiceLocator::Instance().PlayerBehaviour)
        behaviour->StaminaSpent(amount);
    DailyTasks::Count(SPENT_X_STAMINA, amount);
}

void DailyTasks::CountItems(const ItemsCollection& items) {
    Count(COLLECT_X_SOFT, int(items.ValueOr(Globals::SOFT_KEY, 0)));
    int parts = 0;
    for (const auto& [label, amount] : items)
        if (ItemDatabase::Instance().FindBikePartItemFromLabel(label))
            parts += int(amount);
    Count(COLLECT_X_BIKE, parts);
}

} // namespace Kwy
