#include "team/ActionsLevelingManager.h"

#include "base/Find.h"
#include "base/Texts.h"
#include "data/CyclistActions.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "player/CampBenefits.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "team/SpeedUpFactors.h"
#include "team/Spending.h"
#include "team/TeamFreshness.h"
#include "team/UpgradeRequirements.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Kwy {

PLAYER_RECORD(ActionsLevelingManager, PlayerProfile::UPGRADE_ACTIONS_SAVE_TAG);

constexpr const char *LEVEL = "ActionLevel", *LEVEL_AT_ONCE = "ActionLevelAtOnce"; // for orders

static std::string ActionKey(const ActionLevelingData& data) {
    return fmt::format("A{}", CyclistActionHelpers::GeIdFromActionType(data.StaticData.ActionType));
}

static FailedAnswer Refusal(const char* text) {
    return {std::make_shared<Error>(text)};
}

// --- One action

static double SecondsUntil(DateTime end) {
    return std::max(0.0, (end - ServerTime::Now()).TotalSeconds());
}

int ActionLevelingData::RemainingTimeInSeconds() const {
    return int(SecondsUntil(UpgradeEndTime));
}

int ActionLevelingData::GetSpeedUpCost() const {
    const ActionLevelStaticData* next = GetNextLevelStaticDataAllowNull();
    const float secondsLeft = float(SecondsUntil(UpgradeEndTime));
    if (!next || secondsLeft <= 0)
        return 0;
    const float multiplier = float(SpeedUpFactors::Current->Multiplier(secondsLeft));
    return int(std::floor(next->PriceSpeedUpMultiplier * multiplier));
}

const ActionLevelStaticData* ActionLevelingData::GetLevelStaticDataAllowNull(int level) const {
    return level >= 1 && std::size_t(level) <= StaticData.LevelsList.size()
               ? &StaticData.LevelsList[std::size_t(level - 1)]
               : nullptr;
}

// The camp's "benefit_s_action_ride_speed" adds to "ID_ACTION_UPGRADE_EFFECT_RIDE_SPEED".
static std::string CampBenefitOf(const std::string& effectId) {
    constexpr std::string_view PREFIX = "ID_ACTION_UPGRADE_EFFECT_";
    if (effectId == "ID_ACTION_UPGRADE_EFFECT_LONGER_ATTACK") // a longer sprint begins earlier
        return "benefit_s_action_acceleration_distance";
    return effectId.starts_with(PREFIX)
               ? "benefit_s_action_" + LowerCase(effectId.substr(PREFIX.size()))
               : "";
}

int ActionLevelingData::GetEffect(std::size_t index, int untilLevel) const {
    int sum = 0;
    for (int level = 1; level <= untilLevel; ++level) {
        const ActionLevelStaticData* row = GetLevelStaticDataAllowNull(level);
        if (row && index < row->EffectParamsValuesList.size())
            sum += row->EffectParamsValuesList[index];
    }
    const ActionLevelStaticData* first = GetLevelStaticDataAllowNull(1);
    if (first && index < first->EffectParamsLocIdList.size())
        sum += GetBenefitEffectAsInt(CampBenefitOf(first->EffectParamsLocIdList[index]));
    return sum;
}

// --- The record

ActionsLevelingManager& ActionsLevelingManager::Instance() {
    return static_cast<ActionsLevelingManager&>(
        *PlayerProfile::Instance().Record(PlayerProfile::UPGRADE_ACTIONS_SAVE_TAG));
}

void ActionsLevelingManager::Init() {
    UpgradePopupsQueue.clear();
    LoadActionsLevelingStaticData();
}

void ActionsLevelingManager::LoadActionsLevelingStaticData() {
    ActionLevelingDataList.clear();
    for (const ActionLevelingStaticData& action :
         GameDataManager::Instance().ActionsLevelingDataList)
        ActionLevelingDataList.push_back({action, 1, 1, ServerTime::Now()});
    LoadFromJSONObject(
        PlayerProfile::Instance().GetProperty(PlayerProfile::UPGRADE_ACTIONS_SAVE_TAG));
}

Value ActionsLevelingManager::Save(bool nested) const {
    Value record = Value::Object();
    for (const ActionLevelingData& data : ActionLevelingDataList)
        record.Set(ActionKey(data),
                   Player::InnerRecord(Value::Object({{"L", data.Level},
                                                      {"T", data.TargetLevel},
                                                      {"D", DateText(data.UpgradeEndTime)}}),
                                       nested));
    return record;
}

void ActionsLevelingManager::Load(const Value& object) {
    for (ActionLevelingData& data : ActionLevelingDataList) {
        const Value entry = Player::ReadInnerRecord(object[ActionKey(data)]);
        if (!entry.IsObject())
            continue;
        const int levels = std::max(1, int(data.StaticData.LevelsList.size()));
        data.Level = std::clamp(entry["L"].IntOr(1), 1, levels);
        data.TargetLevel =
            std::clamp(entry["T"].IntOr(1), data.Level, std::min(data.Level + 1, levels));
        data.UpgradeEndTime = TryParseDate(entry["D"].TextOr("")).value_or(ServerTime::Now());
    }
}

// --- Questions

ActionLevelingData* ActionsLevelingManager::GetActionData_AllowNull(CyclistActionType action) {
    for (ActionLevelingData& data : ActionLevelingDataList)
        if (data.StaticData.ActionType == action)
            return &data;
    return nullptr;
}

int ActionsLevelingManager::GetCurrentLevelActionData(CyclistActionType action) {
    const ActionLevelingData* data = GetActionData_AllowNull(action);
    const ActionLevelStaticData* row = data ? data->GetCurrentLevelStaticDataAllowNull() : nullptr;
    return row ? row->Level : 1;
}

int ActionsLevelingManager::FindHighestUpgradeLevel() const {
    int highest = std::numeric_limits<int>::min();
    for (const ActionLevelingData& data : ActionLevelingDataList)
        highest = std::max(highest, data.Level);
    return highest;
}

int ActionsLevelingManager::FindLowestUpgradeLevel() const {
    int lowest = std::numeric_limits<int>::max();
    for (const ActionLevelingData& data : ActionLevelingDataList)
        lowest = std::min(lowest, data.Level);
    return lowest;
}

bool ActionsLevelingManager::ToBeClaimed(const ActionLevelingData& data) const {
    return data.IsUpgrading() && data.UpgradeEndTime <= ServerTime::Now();
}

int ActionsLevelingManager::HowManyUpgradesToClaim() const {
    return int(
        std::ranges::count_if(ActionLevelingDataList, [this](const ActionLevelingData& data) {
            return ToBeClaimed(data);
        }));
}

std::vector<ActionLevelingData*> ActionsLevelingManager::GetOngoingUpgrades() {
    std::vector<ActionLevelingData*> ongoing;
    for (ActionLevelingData& data : ActionLevelingDataList)
        if (data.IsUpgrading())
            ongoing.push_back(&data);
    return ongoing;
}

int ActionsLevelingManager::GetOngoingUpgradesCount() const {
    return int(std::ranges::count_if(
        ActionLevelingDataList, [](const ActionLevelingData& data) { return data.IsUpgrading(); }));
}

bool ActionsLevelingManager::AnyUpgradeInProgress() const {
    return std::ranges::any_of(ActionLevelingDataList,
                               [](const ActionLevelingData& data) { return data.TargetLevel > 1; });
}

bool ActionsLevelingManager::DoesActionAtMaxLevel(const ActionLevelingData& data) const {
    return data.Level >= int(data.StaticData.LevelsList.size());
}

bool ActionsLevelingManager::CanUpgradeActionRequirementsMet(const ActionLevelingData& data) const {
    const ActionLevelStaticData* next = data.GetNextLevelStaticDataAllowNull();
    return next && RequirementsOfAction(*next).AreAllRequirementsMet();
}

bool ActionsLevelingManager::HasOngoingRequest(CyclistActionType action) const {
    return Contains(busyActions, action);
}

// Each level of an action is paid once, and so is the early end of its upgrade.
static std::string NameOfOrder(const char* source, const ActionLevelingData& data) {
    return fmt::format("{}_{}_{}", source, int(data.StaticData.ActionType), data.Level + 1);
}

bool ActionsLevelingManager::CanPayNextLevel(const ActionLevelingData& data) const {
    const ActionLevelStaticData* next = data.GetNextLevelStaticDataAllowNull();
    return next && (PlayerInventory::Instance().SoftCurrencyAmount() >= next->PriceSoft ||
                    Player::IsOwed(NameOfOrder(LEVEL, data)));
}

// --- Changes

void ActionsLevelingManager::Run(CyclistActionType action, Task change, Callback<> callback,
                                 ErrorCallback errorCallback, bool forceForTutorial) {
    if (HasOngoingRequest(action) ||
        (RunningLesson::IsMandatoryTutorialInProgress() && !forceForTutorial))
        callback();
    else
        App::Current().Runner().Start(
            Change(action, std::move(change), std::move(callback), std::move(errorCallback)));
}

Task ActionsLevelingManager::Change(CyclistActionType action, Task change, Callback<> callback,
                                    ErrorCallback errorCallback) {
    Instance().busyActions.push_back(action);
    const std::optional<FailedAnswer> failed =
        co_await TeamFreshness::Instance().Make(std::move(change));
    std::erase(Instance().busyActions, action);
    if (failed) {
        co_await TeamFreshness::Instance().LookAgain();
        errorCallback(failed->error);
    } else {
        callback();
    }
}

Task ActionsLevelingManager::Push() {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetProperty(PlayerProfile::UPGRADE_ACTIONS_SAVE_TAG, SaveToJSONObject());
    Answer<> pushed;
    profile.UpdateProfile(pushed, pushed);
    co_await pushed;
}

// The name of an action in analytics, by its number among the upgrades.
static const char* EventName(CyclistActionType action) {
    constexpr const char* NAMES[] = {"NONE",
                                     "OFFENSIVE_ESCAPE_FROM_PELOTON",
                                     "SPRINTING_ATTACK_WITH_TRAIN",
                                     "GROUP_MAKE_A_PACELINE",
                                     "RECOVER_BRING_SUPPLIES",
                                     "OFFENSIVE_SLOW_DOWN_GROUP_AHEAD",
                                     "GROUP_SLIPSTREAM",
                                     "SPRINTING_SPRINT_BEHIND_SOMEONE",
                                     "RECOVER_AWAIT_NEXT_GROUP"};
    return NAMES[CyclistActionHelpers::GeIdFromActionType(action)];
}

static Player::OwedReward LevelOrder(const char* source, const ActionLevelingData& data,
                                     const char* currency, int price) {
    return {
        NameOfOrder(source, data),
        {},
        {{currency, std::uint32_t(price)}},
        source,
        Value::Object({{"Action", int(data.StaticData.ActionType)}, {"Level", data.Level + 1}})};
}

WHEN_PAID(LEVEL) {
    co_await ActionsLevelingManager::Instance().MakePaidLevel(reward.note, false);
}
WHEN_PAID(LEVEL_AT_ONCE) {
    co_await ActionsLevelingManager::Instance().MakePaidLevel(reward.note, true);
}

static void SetLevel(ActionLevelingData& data, bool isDone) {
    const int seconds = isDone ? 0 : data.GetNextLevelStaticDataAllowNull()->UpgradeTimeInSeconds;
    data.UpgradeEndTime = ServerTime::Now() + TimeSpan::FromSeconds(seconds);
    data.TargetLevel = data.Level + 1;
    data.Level += isDone;
}

// An earlier attempt may have set the level without reaching the backend, so it is sent in any
// case.
Task ActionsLevelingManager::MakePaidLevel(Value paid, bool isDone) {
    if (ActionLevelingDataList.empty())
        throw FailedAnswer{}; // payments may arrive before the actions are loaded
    ActionLevelingData* data =
        GetActionData_AllowNull(CyclistActionType(paid.At("Action").ToInt()));
    if (!data)
        co_return;
    if ((isDone ? data->Level : data->TargetLevel) < paid.At("Level").ToInt())
        SetLevel(*data, isDone);
    co_await Push();
}

void ActionsLevelingManager::UpgradeAction(CyclistActionType action, Callback<> callback,
                                           ErrorCallback errorCallback, bool forceForTutorial) {
    Run(action, Upgrade(action, forceForTutorial), std::move(callback), std::move(errorCallback),
        forceForTutorial);
}

Task ActionsLevelingManager::Upgrade(CyclistActionType action, bool forceForTutorial) {
    ActionsLevelingManager& actions = Instance();
    const ActionLevelingData* data = actions.GetActionData_AllowNull(action);
    if (!data || data->IsUpgrading())
        co_return;
    if (!actions.CanUpgradeActionRequirementsMet(*data) && !forceForTutorial)
        throw Refusal("Upgrade cannot be done - requirements are not met!");
    const ActionLevelStaticData* next = data->GetNextLevelStaticDataAllowNull();
    if (!next)
        throw Refusal("Upgrade cannot be done - no next upgrade available!");
    if (!actions.CanPayNextLevel(*data))
        throw Refusal("Not enough currency!");
    const int price = next->PriceSoft, level = next->Level;
    co_await Player::Settle(LevelOrder(LEVEL, *data, Globals::SOFT_KEY, price));
    Phone::Current().analytics->Design(
        fmt::format("ActionUpgradeStart:{}:{}", EventName(action), level));
    PlayerProfile::Instance().SetStepDone("ActionUpgradeStart");
    ReportSpending(Globals::SOFT_KEY, price, "ActionUpgrade", "BuyUpgrade", "ActionUpgrade");
}

void ActionsLevelingManager::SpeedUpUpgrade(CyclistActionType action, Callback<> callback,
                                            ErrorCallback errorCallback, bool fromSpeedUp,
                                            bool forceForTutorial) {
    Run(action, EndUpgrade(action, fromSpeedUp, forceForTutorial), std::move(callback),
        std::move(errorCallback), forceForTutorial);
}

Task ActionsLevelingManager::EndUpgrade(CyclistActionType action, bool fromSpeedUp, bool isFree) {
    ActionsLevelingManager& actions = Instance();
    ActionLevelingData* data = actions.GetActionData_AllowNull(action);
    if (!data || !data->IsUpgrading())
        throw Refusal("Speed up Upgrade impossible, its not finished (end date) or target level "
                      "not higher than current level!");
    const int level = data->TargetLevel;
    const int price = isFree ? 0 : data->GetSpeedUpCost();
    if (PlayerInventory::Instance().HardCurrencyAmount() < price &&
        !Player::IsOwed(NameOfOrder(LEVEL_AT_ONCE, *data)))
        throw Refusal("Not enough currency!");
    if (price > 0) {
        co_await Player::Settle(LevelOrder(LEVEL_AT_ONCE, *data, Globals::HARD_KEY, price));
        ReportSpending(Globals::HARD_KEY, price, "ActionUpgrade", "SpeedUpUpgrade",
                       "ActionUpgrade");
    } else {
        SetLevel(*data, true);
        co_await actions.Push();
    }
    const char* step = fromSpeedUp ? "ActionUpgradeSpeedUp" : "ActionUpgradeClaim";
    Phone::Current().analytics->Design(fmt::format("{}:{}:{}", step, EventName(action), level));
    PlayerProfile::Instance().SetStepDone(step);
}

void ActionsLevelingManager::SpeedUpAllExistingUpgrades() {
    for (const ActionLevelingData* data : GetOngoingUpgrades())
        SpeedUpUpgrade(data->StaticData.ActionType, {}, {}, false, true);
}

void ActionsLevelingManager::AddFakeUpgrade() {
    if (ActionLevelingData* data =
            GetActionData_AllowNull(CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE)) {
        data->TargetLevel = 2;
        data->UpgradeEndTime =
            ServerTime::Now() + TimeSpan::FromSeconds(RunningLesson::WAIT_SECONDS);
    }
}

} // namespace Kwy
