#include "team/TrainingManager.h"

#include "backend/model/Errors.h"
#include "backend/model/Resources.h"
#include "base/Find.h"
#include "base/Numbers.h"
#include "base/Sorting.h"
#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "online/SocialManager.h"
#include "player/AmountLeft.h"
#include "player/DailyTasks.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "team/SpeedUpFactors.h"
#include "team/Spending.h"
#include "team/TeamData.h"
#include "team/TeamFreshness.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr int LEAGUES = LEAGUE_CATEGORIES - 1; // ANY has no trainings
constexpr std::size_t ENTRIES_IN_ONE_REPAIR = 3;

// The keys of a rider's entry: the level that he has, and the one that he trains for.
constexpr const char *CURRENT_ITEM = "currentItemLabel", *TARGET_ITEM = "targetItemLabel",
                     *START_DATE = "startDate", *CYCLIST_ID = "cyclistId",
                     *TARGET_LEVEL = "targetLevel";
constexpr const char* NO_LABEL = "null";
// This prefix and the id of an upgrade mark one that no rider needs any more.
constexpr const char* GIVEN_UP = "GivenUp_";
constexpr const char* LONG_AGO = "630822816000000000"; // the year 2000, for levels without training

static std::string TrainingKey(int cyclistId) {
    return fmt::format("CyclistTraining_{}", cyclistId);
}

static Value Entry(const std::string& current, const std::string& target,
                   const std::string& startTicks, int cyclistId, int targetLevel) {
    return Value::Object({{CURRENT_ITEM, current},
                          {TARGET_ITEM, target},
                          {START_DATE, startTicks},
                          {CYCLIST_ID, cyclistId},
                          {TARGET_LEVEL, targetLevel}});
}

static std::string TicksText(DateTime date) {
    return std::to_string(date.ticks);
}

// "C_TrainConfig_12_3" is level 12 of league 3. Labels with "Multi" give several levels at once.
struct TrainingLabel {
    int level = 0, league = 0;
    bool isMulti = false;
};

static std::optional<TrainingLabel> ParseLabel(const std::string& label) {
    TrainingLabel parsed;
    parsed.isMulti = label.find(Globals::CYCLIST_MULTI_TRAINING_DATA_PREFIX) != std::string::npos;
    const std::string rest =
        ReplaceAll(ReplaceAll(label, Globals::CYCLIST_MULTI_TRAINING_DATA_PREFIX, ""),
                   Globals::CYCLIST_TRAINING_DATA_PREFIX, "");
    const std::vector<std::string> fields = Split(rest, '_');
    if (fields.size() < 3 || rest == label)
        return {};
    parsed.level = TryParseInt(fields[1]).value_or(0);
    parsed.league = TryParseInt(fields[2]).value_or(0);
    if (parsed.level < 1 || parsed.league < 1 || parsed.league > LEAGUES)
        return {};
    return parsed;
}

static std::string SingleLabel(const std::string& label) {
    return ReplaceAll(label, Globals::CYCLIST_MULTI_TRAINING_PREFIXPART, "");
}

// Entry `place` of that league's list; none outside the list.
static const TrainingStaticData* Find(const std::vector<TrainingManager::LevelList>& lists,
                                      int league, int place) {
    if (league < 1 || std::size_t(league) > lists.size() || place < 0 ||
        std::size_t(place) >= lists[std::size_t(league - 1)].size())
        return nullptr;
    return &lists[std::size_t(league - 1)][std::size_t(place)];
}

std::uint32_t TrainingStaticData::SoftCurrencyPrice() const {
    return TrainingPrice.ValueOr(Globals::SOFT_KEY, 0);
}

int TrainingState::RemainingTimeInSeconds() const {
    return int(std::max(0.0, (EndTime - ServerTime::Now()).TotalSeconds()));
}

int TrainingState::CurrentSpeedUpPrice() const {
    const float secondsLeft = float(RemainingTimeInSeconds());
    const std::int64_t price =
        std::int64_t(SpeedUpPriceFactor) * SpeedUpFactors::Current->Multiplier(secondsLeft);
    return int(Nearest(float(price)));
}

Price TrainingState::GetCurrentSpeedUpPrice() const {
    return {{Globals::HARD_KEY, std::uint32_t(CurrentSpeedUpPrice())}};
}

// --- Loading

void TrainingManager::Initialize(Callback<void(bool)> callback) {
    TeamFreshness::Instance(); // creates it, so that it notices pauses from now on
    entries.Forget();
    TrainingStaticDataList.clear();
    TrainingStaticDataListMulti.clear();
    trainings.clear();
    cyclistsBenefits.clear();
    CyclistIdWithOngoingRequests.clear();
    Start(LoadAll(std::move(callback)));
}

Task TrainingManager::LoadAll(Callback<void(bool)> callback) {
    const char* step = "GetSettings";
    try {
        Answer<std::vector<Entities::Setting>> settings;
        OrbituneManager::Instance().GetTrainingSettings(settings, settings);
        SetTrainingSettings(co_await settings);
        step = "OnLoadTrainingStaticDataFail";
        co_await LoadCatalogue();
        step = "GetTrainingBenefits";
        co_await Refresh();
    } catch (const FailedAnswer& failure) {
        Log::Error(fmt::format("[{}] Exception: {}", step,
                               failure.error ? failure.error->Message() : "none"));
        callback(false);
        co_return;
    }
    callback(true);
}

void TrainingManager::SetTrainingSettings(const std::vector<Entities::Setting>& settings) {
    SpeedUpFactors factors;
    for (const Entities::Setting& setting : settings) {
        if (setting.Label != OrbituneManager::TRAINING_SETTINGS_NAME || !setting.Content ||
            !setting.Content->Data)
            continue;
        const Value& data = *setting.Content->Data;
        factors.A = data["factor_a"].FloatOr(factors.A);
        factors.B = data["factor_b"].FloatOr(factors.B);
        factors.C = data["factor_c"].FloatOr(factors.C);
    }
    *SpeedUpFactors::Current = factors;
}

void TrainingManager::LoadTrainingStaticData(Callback<> callback) {
    Start(LoadCatalogueAndTell(std::move(callback)));
}

Task TrainingManager::LoadCatalogueAndTell(Callback<> callback) {
    try {
        co_await LoadCatalogue();
    } catch (const FailedAnswer&) {
        Log::Warning("TrainingManager::LoadTrainingStaticData - the old levels go on");
        co_return;
    }
    callback();
}

static std::vector<TrainingManager::LevelList>
SortedIntoLists(const std::vector<Entities::Item>& items) {
    std::vector<TrainingManager::LevelList> lists;
    for (const Entities::Item& item : items) {
        const auto label = ParseLabel(item.Label.value_or(""));
        if (!label || !item.Content || !item.Content->UpgradePrices ||
            item.Content->UpgradePrices->empty()) {
            Log::Warning("TrainingManager::LoadTrainingStaticData - this is no training: " +
                         item.Label.value_or("none"));
            continue;
        }
        const Entities::UpgradePrice& price = item.Content->UpgradePrices->front();
        TrainingStaticData level;
        level.TrainingLevel = label->level;
        level.DurationInSeconds = price.DurationSeconds;
        level.TrainingPrice = price.Price.value_or(Price());
        level.SpeedupPrice = price.BaseSpeedupPrice.value_or(Price());
        level.Benefits = std::make_shared<TrainingBenefits>(
            TrainingBenefits{"", label->level, item.Properties.value_or(Value::Object())});
        level.Item = std::make_shared<Entities::Item>(item);
        if (lists.size() < std::size_t(label->league))
            lists.resize(std::size_t(label->league));
        lists[std::size_t(label->league - 1)].push_back(std::move(level));
    }
    for (TrainingManager::LevelList& list : lists)
        SortBy(list, [](const TrainingStaticData& level) { return level.TrainingLevel; });
    return lists;
}

Task TrainingManager::LoadCatalogue() {
    Answer<std::vector<Entities::Item>> singles, multis;
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.LoadTrainingStaticData(Globals::CYCLIST_TRAINING_DATA_PREFIX, singles, singles);
    const std::vector<Entities::Item> singleItems = co_await singles;
    backend.LoadTrainingStaticData(Globals::CYCLIST_MULTI_TRAINING_DATA_PREFIX, multis, multis);
    const std::vector<Entities::Item> multiItems = co_await multis;
    TrainingStaticDataList = SortedIntoLists(singleItems);
    TrainingStaticDataListMulti = SortedIntoLists(multiItems);
}

Task TrainingManager::Refresh() {
    co_await entries.Load();
    // If a change has ended meanwhile, this answer may be older than the change, so it is requested
    // again. That ends at some point, since each change keeps its rider busy until it has refreshed
    // the list itself.
    std::vector<Entities::ItemUpgrade> upgrades;
    int before;
    do {
        before = changesEnded;
        Answer<std::vector<Entities::ItemUpgrade>> running;
        OrbituneManager::Instance().GetRunningTrainings(running, running);
        upgrades = co_await running;
    } while (changesEnded != before);
    co_await AttachUpgrades(std::move(upgrades));
    ReadBenefits();
    ResetTeamValues();
    NotificationScheduler::RescheduleLocalNotification();
    co_await AddMissingEntries();
}

void TrainingManager::ReadBenefits() {
    cyclistsBenefits.clear();
    for (const auto& [key, entry] : entries.All()) {
        const auto label = ParseLabel(entry[CURRENT_ITEM].TextOr(""));
        const int cyclistId = entry[CYCLIST_ID].IntOr(0);
        const TrainingStaticData* level =
            label ? Find(TrainingStaticDataList, label->league, label->level - 1) : nullptr;
        if (level && cyclistId > 0)
            cyclistsBenefits[cyclistId] = std::make_shared<TrainingBenefits>(
                TrainingBenefits{std::to_string(cyclistId), label->level, level->Benefits->Stats});
    }
}

// Riders who came without training begin at level 1.
Task TrainingManager::AddMissingEntries() {
    Value batch = Value::Object();
    for (const auto& rider : PlayerInventory::Instance().GetOwnedCyclists()) {
        const int id = rider->CyclistId;
        if (cyclistsBenefits.contains(id) || entries.Find(TrainingKey(id)).IsObject())
            continue;
        const CyclistPtr row = FindCyclistStaticData(id);
        const TrainingStaticData* first =
            row ? Find(TrainingStaticDataList, int(row->LeagueLevel), 0) : nullptr;
        if (!first)
            continue;
        cyclistsBenefits[id] = std::make_shared<TrainingBenefits>(
            TrainingBenefits{std::to_string(id), 1, first->Benefits->Stats});
        batch.Set(TrainingKey(id),
                  Entry(first->Label(), first->Label(), TicksText(ServerTime::Now()), id, 1));
        if (batch.Size() == ENTRIES_IN_ONE_REPAIR) {
            co_await entries.Write(batch);
            batch = Value::Object();
        }
    }
    co_await entries.Write(batch);
}

// The backend knows which level is in training, and the entries know the rider: the one whose
// training began last before the upgrade did.
Value TrainingManager::EntryOf(const Entities::ItemUpgrade& upgrade) const {
    const std::string label = upgrade.ItemLabel.value_or(""), target = SingleLabel(label);
    Value last;
    for (const auto& [key, entry] : entries.All()) {
        const std::string wanted = entry[TARGET_ITEM].TextOr("");
        const std::int64_t start = entry[START_DATE].LongOr(INT64_MAX);
        if ((wanted == target || wanted == label) && start <= upgrade.StartDate.ticks &&
            (last.IsNone() || start > last[START_DATE].ToLong()))
            last = entry;
    }
    return last;
}

// The new level is written to the entry before the backend ends the training. If the backend never
// got that request, the rider still has his old level.
Value TrainingManager::Corrected(Value entry, const Entities::ItemUpgrade& upgrade) const {
    const std::string label = upgrade.ItemLabel.value_or("");
    entry.Set(START_DATE, TicksText(upgrade.StartDate));
    if (entry[CURRENT_ITEM].TextOr("") == label && !HasOngoingRequest(entry[CYCLIST_ID].IntOr(0))) {
        const TrainingStaticData* before = Find(TrainingStaticDataList, ParseLabel(label)->league,
                                                entry[TARGET_LEVEL].IntOr(1) - 2);
        entry.Set(CURRENT_ITEM, before ? before->Label() : NO_LABEL);
        entry.Set(TARGET_ITEM, SingleLabel(label));
    }
    return entry;
}

Task TrainingManager::AttachUpgrades(std::vector<Entities::ItemUpgrade> upgrades) {
    std::vector<TrainingState> found;
    Value corrections = Value::Object();
    for (const Entities::ItemUpgrade& upgrade : upgrades) {
        const std::string label = upgrade.ItemLabel.value_or("");
        // Skips the upgrades of the camp, and trainings that no rider needs any more.
        if (!ParseLabel(label) || !entries.Find(GIVEN_UP + upgrade.Id.value_or("")).IsNone())
            continue;
        const Value entry = EntryOf(upgrade);
        if (entry.IsNone()) {
            Log::Warning("[Training Manager] There is existing ItemUpgrade without attached "
                         "relation - " +
                         label);
            continue;
        }
        TrainingState training;
        training.UpgradedItem = std::make_shared<Entities::ItemUpgrade>(upgrade);
        training.CyclistId = entry[CYCLIST_ID].IntOr(0);
        training.TargetLevel = entry[TARGET_LEVEL].IntOr(1);
        if (upgrade.UpgradePrice && upgrade.UpgradePrice->BaseSpeedupPrice)
            training.SpeedUpPriceFactor =
                upgrade.UpgradePrice->BaseSpeedupPrice->ValueOr(Globals::HARD_KEY, 1);
        training.StartTime = upgrade.StartDate;
        training.EndTime = upgrade.EndDate;
        const Value corrected = Corrected(entry, upgrade);
        if (corrected != entry)
            corrections.Set(TrainingKey(training.CyclistId), corrected);
        found.push_back(std::move(training));
    }
    trainings = std::move(found);
    if (trainings.size() == Globals::MAX_UPGRADES_SLOTS_COUNT)
        PlayerState().SetEverTrained5CyclistsAtOnce(true);
    co_await entries.Write(corrections);
}

// --- Changes

Task TrainingManager::Change(int cyclistId, Task change, Callback<> callback,
                             ErrorCallback errorCallback) {
    if (HasOngoingRequest(cyclistId)) {
        callback();
        co_return;
    }
    CyclistIdWithOngoingRequests.push_back(cyclistId);
    std::optional<FailedAnswer> failed = co_await TeamFreshness::Instance().Make(std::move(change));
    ++changesEnded;
    if (!failed)
        try {
            co_await Refresh();
            Answer<> inventory;
            PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
            co_await inventory;
        } catch (const FailedAnswer& failure) {
            failed = failure;
        }
    // Only once the list knows the new training. Otherwise another tap would pay for one more.
    std::erase(CyclistIdWithOngoingRequests, cyclistId);
    if (failed) {
        co_await TeamFreshness::Instance().LookAgain();
        errorCallback(failed->error);
    } else {
        callback();
    }
}

Task TrainingManager::ChangeInTurn(int cyclistId, Task change, Callback<> callback,
                                   ErrorCallback errorCallback) {
    co_await Until([this, cyclistId] { return !HasOngoingRequest(cyclistId); });
    co_await Change(cyclistId, std::move(change), std::move(callback), std::move(errorCallback));
}

void TrainingManager::TrainCyclist(const CyclistPtr& cyclist, bool isMultiTraining,
                                   Callback<> callback, ErrorCallback errorCallback,
                                   bool forceForTutorial) {
    if (RunningLesson::IsMandatoryTutorialInProgress() && !forceForTutorial)
        callback();
    else
        Start(Change(cyclist->CyclistId, Train(cyclist, isMultiTraining), std::move(callback),
                     std::move(errorCallback)));
}

static void ReportStart(LeagueCategory league, std::uint32_t price) {
    const std::string event = fmt::format("Training:{}:", RarityKey(league));
    const CompetitionStatePtr race = Career().GetLastUnlockedCompetition();
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design(event + "XP", PlayerState().XP());
    analytics.Design(event + "CareerSeason", race ? race->SeasonNumber : 0);
    analytics.Design(
        event + "League:" + PlayerProfile::Instance().GetLeagueInternalName().value_or("None"));
    ReportSpending(Globals::SOFT_KEY, price, "Training", "BuyTraining", "Training");
}

Task TrainingManager::Train(CyclistPtr cyclist, bool isMultiTraining) {
    const int id = cyclist->CyclistId;
    const auto card = PlayerInventory::Instance().GetOwnedCyclist(id);
    if (IsCyclistInTraining(id) || !card || Player::AmountLeft(card->Label()) < 1)
        co_return; // another phone has started this training, or the rider is sold
    const int level = KnownLevel(id);
    const TrainingStaticData* next = NextTraining(id, cyclist->LeagueLevel, isMultiTraining);
    if (!next)
        throw FailedAnswer{std::make_shared<Error>(fmt::format(
            "TrainingManager::TrainCyclist - rider {} has no level after {}", id, level))};
    const TrainingStaticData* reached =
        Find(TrainingStaticDataList, int(cyclist->LeagueLevel), level - 1);
    const TrainingStaticData target = *next; // a copy: the lists may be reloaded meanwhile
    Value entry = Entry(reached ? reached->Label() : NO_LABEL, SingleLabel(target.Label()),
                        TicksText(ServerTime::Now()), id, level + 1);
    co_await entries.Write(Value::Object({{TrainingKey(id), entry}}));
    PlayerProfile::Instance().SetStepDone("CyclistTrainStart");

    Answer<Entities::ItemUpgrade> started;
    OrbituneManager::Instance().StartTraining(*target.Item, id, started, started);
    const Entities::ItemUpgrade upgrade = co_await started;
    // The entry must not be younger than its upgrade, or EntryOf() would not match them.
    if (entry[START_DATE].ToLong() > upgrade.StartDate.ticks) {
        entry.Set(START_DATE, TicksText(upgrade.StartDate));
        co_await entries.Write(Value::Object({{TrainingKey(id), entry}}));
    }
    ReportStart(cyclist->LeagueLevel, target.SoftCurrencyPrice());
}

void TrainingManager::SpeedUpTraining(int cyclistId, Callback<> callback,
                                      ErrorCallback errorCallback, bool forceForTutorial) {
    if (RunningLesson::IsMandatoryTutorialInProgress() && !forceForTutorial)
        callback();
    else
        Start(
            Change(cyclistId, End(cyclistId, true), std::move(callback), std::move(errorCallback)));
}

void TrainingManager::FinishTraining(int cyclistId, Callback<> callback,
                                     ErrorCallback errorCallback) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        callback();
    else
        Start(Change(cyclistId, End(cyclistId, false), std::move(callback),
                     std::move(errorCallback)));
}

static void ReportTraining(int level) {
    constexpr std::pair<int, ChallengeType> ACHIEVEMENTS[] = {
        {3, ChallengeType::TRAINED_TO_LEVEL_3},
        {5, ChallengeType::TRAINED_TO_LEVEL_5},
        {10, ChallengeType::TRAINED_TO_LEVEL_10}};
    for (const auto& [least, achievement] : ACHIEVEMENTS)
        if (level >= least)
            SocialManager::Instance().ReportAchievement(achievement);
}

Task TrainingManager::End(int cyclistId, bool speedUp) {
    const TrainingState* running = GetCurrentTrainingOfCyclist(cyclistId);
    if (!running || !running->UpgradedItem)
        co_return;
    const TrainingState training = *running; // a copy: refreshes replace the list
    const std::string label = training.UpgradedItem->ItemLabel.value_or("");
    // The entry is written first, since the backend forgets a training that has ended. If the
    // training did not end, AttachUpgrades() takes the new level back.
    co_await entries.Write(
        Value::Object({{TrainingKey(cyclistId), Entry(label, label, TicksText(training.StartTime),
                                                      cyclistId, training.TargetLevel)}}));
    PlayerProfile::Instance().SetStepDone("CyclistTrainFinish");

    OrbituneManager& backend = OrbituneManager::Instance();
    if (speedUp) {
        Answer<Entities::ItemUpgradeTransaction> ended;
        const Price fee = training.GetCurrentSpeedUpPrice();
        backend.SpeedUpTraining(*training.UpgradedItem, fee, ended, ended);
        try {
            co_await ended;
            ReportSpending(Globals::HARD_KEY, fee.ValueOr(Globals::HARD_KEY, 0), "Training",
                           "SpeedUpTraining", "Training");
            ReportTraining(training.TargetLevel);
            DailyTasks::Count(DailyTaskType::TRAIN_X_CYCLISTS);
            co_return;
        } catch (const FailedAnswer& failure) {
            // The training has ended by itself meanwhile, so it can be claimed.
            if (!IsA<Larkvane::Orbitune::InvalidOperationException>(failure.error) ||
                IsA<Larkvane::Orbitune::InsufficientFundsException>(failure.error))
                throw;
        }
    }
    Answer<Entities::ItemUpgradeTransaction> claimed;
    backend.FinishTraining(*training.UpgradedItem, claimed, claimed);
    co_await claimed;
    Player::PlayerStateData& player = PlayerState();
    player.SetTotalTrainingsDone(player.TotalTrainingsDone() + 1);
    DailyTasks::Count(DailyTaskType::TRAIN_X_CYCLISTS);
    ReportTraining(training.TargetLevel);
}

void TrainingManager::SpeedUpAllExistingTrainings() {
    const std::vector<TrainingState> running = trainings;
    for (const TrainingState& training : running)
        SpeedUpTraining(training.CyclistId, {}, {}, true);
}

void TrainingManager::SetHigherTrainingLevelAsDefaultForCyclist(int cyclistId, int level,
                                                                const Entities::Item& item,
                                                                Callback<> callback,
                                                                ErrorCallback errorCallback) {
    Start(ChangeInTurn(cyclistId, WriteLevel(cyclistId, level, item.Label.value_or("")),
                       std::move(callback), std::move(errorCallback)));
}

// If the player has paid for a training to a higher level than this, it goes on. Otherwise he gets
// its coins back. The backend can't cancel an upgrade, so it keeps running there, and an entry says
// that no rider needs it.
Task TrainingManager::WriteLevel(int cyclistId, int level, std::string label) {
    if (KnownLevel(cyclistId) >= level)
        co_return; // his own training has brought him further
    Value entry = Entry(label, label, LONG_AGO, cyclistId, level), changes = Value::Object();
    const TrainingState* running = GetCurrentTrainingOfCyclist(cyclistId);
    if (running && running->UpgradedItem) {
        const Entities::ItemUpgrade upgrade = *running->UpgradedItem;
        const auto target = ParseLabel(upgrade.ItemLabel.value_or(""));
        if (target && target->level > level) {
            entry = entries.Find(TrainingKey(cyclistId));
            entry.Set(CURRENT_ITEM, label);
        } else {
            const std::string id = upgrade.Id.value_or("");
            if (upgrade.UpgradePrice && upgrade.UpgradePrice->Price)
                co_await Player::Settle(
                    {"TrainingBack_" + id,
                     ItemsCollection::FromDictionary(upgrade.UpgradePrice->Price->ToDictionary())});
            changes.Set(GIVEN_UP + id, "yes");
        }
    }
    changes.Set(TrainingKey(cyclistId), entry);
    co_await entries.Write(changes);
}

void TrainingManager::DeleteCyclistTrainingData(int cyclistId, Callback<> callback,
                                                ErrorCallback errorCallback) {
    Start(
        ChangeInTurn(cyclistId, Forget(cyclistId), std::move(callback), std::move(errorCallback)));
}

Task TrainingManager::Forget(int cyclistId) {
    co_await entries.Remove({TrainingKey(cyclistId)});
}

// --- Questions

const TrainingState* TrainingManager::GetCurrentTrainingOfCyclist(int cyclistId) const {
    return FindBy(trainings, &TrainingState::CyclistId, cyclistId);
}

bool TrainingManager::HasOngoingRequest(int cyclistId) const {
    return Contains(CyclistIdWithOngoingRequests, cyclistId);
}

int TrainingManager::HowManyRidersFinishedTrainingAndAwaitingClaim() const {
    return int(std::ranges::count_if(trainings, [](const TrainingState& training) {
        return training.RemainingTimeInSeconds() < 1;
    }));
}

// The number of levels that a long training gives: the first long training starts at level 0.
int TrainingManager::MultiTrainingLevels() const {
    const TrainingStaticData* first = Find(TrainingStaticDataListMulti, 1, 0);
    return first ? first->TrainingLevel : Globals::CYCLIST_MULTI_TRAINING_COUNT;
}

int TrainingManager::KnownLevel(int cyclistId) const {
    const auto known = cyclistsBenefits.find(cyclistId);
    return known == cyclistsBenefits.end() ? 0 : known->second->CardLevel;
}

TrainingBenefitsPtr TrainingManager::GetCurrentBenefitsForCyclist(int cyclistId) {
    const auto known = cyclistsBenefits.find(cyclistId);
    const auto owned = PlayerInventory::Instance().GetOwnedCyclist(cyclistId);
    if (!owned)
        return nullptr;
    if (known != cyclistsBenefits.end())
        return known->second;
    const CyclistPtr row = FindCyclistStaticData(cyclistId);
    const TrainingStaticData* first =
        row ? Find(TrainingStaticDataList, int(row->LeagueLevel), 0) : nullptr;
    if (!first)
        return nullptr;
    return cyclistsBenefits[cyclistId] = std::make_shared<TrainingBenefits>(
               TrainingBenefits{owned->Label(), 1, first->Benefits->Stats});
}

TrainingBenefitsPtr TrainingManager::GetNextLevelBenefitsForCyclist(int cyclistId,
                                                                    bool isMultiTraining) const {
    const CyclistPtr row = FindCyclistStaticData(cyclistId);
    if (!row || !PlayerInventory::Instance().GetOwnedCyclist(cyclistId))
        return nullptr;
    const int levels = isMultiTraining ? MultiTrainingLevels() : 1;
    return GetBenefitsForCyclistCard(row->LeagueLevel, KnownLevel(cyclistId) + levels);
}

TrainingBenefitsPtr TrainingManager::GetBenefitsForCyclistCard(LeagueCategory league,
                                                               int level) const {
    if (level <= 0)
        return std::make_shared<TrainingBenefits>();
    const TrainingStaticData* found = Find(TrainingStaticDataList, int(league), level - 1);
    return found ? found->Benefits : nullptr;
}

const TrainingStaticData* TrainingManager::NextTraining(int cyclistId, LeagueCategory league,
                                                        bool isMultiTraining) const {
    return Find(isMultiTraining ? TrainingStaticDataListMulti : TrainingStaticDataList, int(league),
                KnownLevel(cyclistId));
}

int TrainingManager::MaxLevelOfTrainingForLeague(LeagueCategory league) const {
    const std::size_t place = std::size_t(int(league) - 1);
    return league < LeagueCategory::BRONZE || league > LeagueCategory::MASTER ? 1
           : place < TrainingStaticDataList.size() ? int(TrainingStaticDataList[place].size())
                                                   : 0;
}

int TrainingManager::TrainingsLeft() const {
    int left = 0;
    for (const auto& rider : PlayerInventory::Instance().GetOwnedCyclists())
        if (const CyclistPtr row = FindCyclistStaticData(rider->CyclistId))
            left += std::max(0, MaxLevelOfTrainingForLeague(row->LeagueLevel) -
                                    KnownLevel(rider->CyclistId));
    return left;
}

int TrainingManager::FindHighestTrainingLevel() const {
    int highest = 1;
    for (const auto& [cyclistId, benefits] : cyclistsBenefits)
        highest = std::max(highest, benefits->CardLevel);
    return highest;
}

int TrainingManager::FindAmountOfCyclistsWithTrainingLevel(LeagueCategory league,
                                                           int targetLevel) const {
    const std::vector<CyclistPtr>& riders = GameDataManager::Instance().CyclistsStaticDataList;
    return int(std::ranges::count_if(riders, [&](const CyclistPtr& rider) {
        return rider->LeagueLevel == league && cyclistsBenefits.contains(rider->CyclistId) &&
               KnownLevel(rider->CyclistId) >= targetLevel;
    }));
}

bool TrainingManager::HaveEnoughResourcesToTrainCyclist(const CyclistData& cyclist,
                                                        bool isMultiTraining) const {
    if (!cyclist.StaticData || !ItemDatabase::Instance().GetCyclistItemByID(cyclist.CyclistId()))
        return false;
    const int league = int(cyclist.StaticData->LeagueLevel);
    // Beyond the last level the last price counts.
    const int place = std::min(KnownLevel(cyclist.CyclistId()),
                               MaxLevelOfTrainingForLeague(cyclist.StaticData->LeagueLevel) - 1);
    const TrainingStaticData* next =
        Find(isMultiTraining ? TrainingStaticDataListMulti : TrainingStaticDataList, league, place);
    return next && PlayerInventory::Instance().HasEnoughResourcesForPrice(next->TrainingPrice);
}

bool TrainingManager::CanSpeedUpCyclistById(int cyclistId) const {
    const TrainingState* training = GetCurrentTrainingOfCyclist(cyclistId);
    return !training || training->CurrentSpeedUpPrice() < 1 ||
           PlayerInventory::Instance().HasEnoughResourcesForPrice(
               training->GetCurrentSpeedUpPrice());
}

int TrainingManager::AddFakeTutorialTraining() {
    if (AnyTrainingsInProgress())
        return -1;
    TrainingState training;
    training.CyclistId = training.TargetLevel = RunningLesson::RIDER;
    training.StartTime = ServerTime::Now();
    training.EndTime = training.StartTime + TimeSpan::FromSeconds(RunningLesson::WAIT_SECONDS);
    // Ending it costs as much as ending the real training, which takes longer.
    const CyclistPtr rider = FindCyclistStaticData(training.CyclistId);
    if (const TrainingStaticData* next =
            rider ? NextTraining(training.CyclistId, rider->LeagueLevel, false) : nullptr)
        training.SpeedUpPriceFactor =
            next->SpeedupPrice.ValueOr(Globals::HARD_KEY, 1) *
            std::uint32_t(SpeedUpFactors::Current->Multiplier(float(next->DurationInSeconds)));
    trainings.push_back(training);
    return RunningLesson::RIDER;
}

} // namespace Kwy
