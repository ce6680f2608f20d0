#include "clans/ClanGoalHistory.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "clans/ClanMembership.h"
#include "clans/ClanTypes.h"
#include "clans/MemberCopies.h"
#include "data/ClanTables.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

constexpr const char *UPDATE_TIME = "ClanGD_UpdateTime", *GOAL = "ClanGD_";
constexpr int MOST_GOALS = 100;
constexpr int SMALLEST_GOAL = 100;   // fans of the whole clan
constexpr float SHARE_OF_ALL = 0.7f; // the clan's goal, as a share of the members' goals together
constexpr const char* TAG = Player::PlayerProfile::CLAN_STATE_SAVE_TAG;

const std::vector<ClanRewardStaticData>& Rewards() {
    return GameDataManager::Instance().ClanRewardStaticDataList;
}

const ClanRewardStaticData& RewardFor(int clanFans) {
    const ClanRewardStaticData* best = nullptr;
    for (const ClanRewardStaticData& reward : Rewards())
        if (reward.RequiredClanFans <= clanFans &&
            (!best || reward.RequiredClanFans > best->RequiredClanFans))
            best = &reward;
    return best ? *best : Rewards().front();
}

// A sprint ends a whole number of lengths after the last one: at least one length later, and not in
// the past.
DateTime SprintEnd(int lengthInMinutes, DateTime last) {
    const std::int64_t length = TimeSpan::FromMinutes(std::max(1, lengthInMinutes)).ticks;
    const std::int64_t since = std::max<std::int64_t>(0, (ServerTime::Now() - last).ticks);
    const std::int64_t steps = std::max<std::int64_t>(1, (since + length - 1) / length);
    const DateTime end = last + TimeSpan{steps * length};
    // In whole seconds, as saved dates are: the members' phones compare goals by their ends.
    return {end.ticks - end.ticks % TimeSpan::TICKS_PER_SECOND, end.kind};
}

int Stake(const std::string& league) {
    const auto& leagues = GameDataManager::Instance().LeagueStaticDataList;
    const auto* found = FindBy(leagues, &OrbituneLeagueStaticData::LeagueInternalName, league);
    return found ? found->HeadToHeadMatchFansReward : 0;
}

int OwnGoal(const ClanRewardStaticData& reward) {
    const auto league = PlayerProfile::Instance().GetLeagueInternalName();
    return Stake(league.value_or(Globals::DEFAULT_LEAGUE_INTERNAL_NAME)) *
           reward.PlayerFansGoalMultiplier;
}

int GoalOfAll(const ClanGoalHistory::Profiles& members, const ClanRewardStaticData& reward,
              bool withPlayer = true) {
    std::int64_t stakes = 0;
    int takers = 0;
    for (const auto& member : members)
        if (withPlayer || !IsPlayer(member)) {
            stakes += Stake(
                (*member.Properties)[Globals::LEAGUE_INTERNAL_NAME_PROFILE_PROPERTY_NAME].TextOr(
                    Globals::DEFAULT_LEAGUE_INTERNAL_NAME));
            ++takers;
        }
    const auto sum = float(stakes * reward.PlayerFansGoalMultiplier);
    const int goal = Saturated(Nearest(sum * SHARE_OF_ALL)) / 100 * 100;
    if (goal > 0)
        return goal;
    Log::Warning(fmt::format("ClanGoalData::ClanGoalData - wrong goal calculated: {}, members list "
                             "has: {}",
                             goal, takers));
    return SMALLEST_GOAL;
}

} // namespace

// --- One goal

const ClanRewardStaticData& ClanGoalData::SelectedReward() const {
    static const ClanRewardStaticData none;
    if (const auto* found =
            FindBy(Rewards(), &ClanRewardStaticData::PackRewardName, PackRewardName))
        return *found;
    return Rewards().empty() ? none : Rewards().front();
}

void ClanGoalData::AddFans(int fans) {
    if (fans < 1 || JoinedClanAfterGoalDefined)
        return;
    CurrentFansThisSprintPersonal = Sum(CurrentFansThisSprintPersonal, fans);
    CurrentFansThisSprintWholeClan = Sum(CurrentFansThisSprintWholeClan, fans);
}

static Value ToJson(const ClanGoalData& goal) {
    Value saved = Value::Object({{"date", DateText(goal.CurrentSprintEndTime)},
                                 {"goalG", std::to_string(goal.GoalFansToReachWholeClan)},
                                 {"rewardName", goal.PackRewardName}});
    if (goal.CurrentFansThisSprintPersonal > 0)
        saved.Set("reachedP", std::to_string(goal.CurrentFansThisSprintPersonal));
    if (goal.GoalFansToReachPersonal > 0)
        saved.Set("goalP", std::to_string(goal.GoalFansToReachPersonal));
    if (goal.RewardClaimed)
        saved.Set("claimedP", "1");
    if (goal.JoinedClanAfterGoalDefined)
        saved.Set("joinedLateP", "1");
    return saved;
}

static std::optional<ClanGoalData> FromJson(const Value& saved) {
    const auto end = TryParseDate(saved["date"].TextOr(""));
    const int goalOfAll = saved["goalG"].IntOr(0);
    if (!end || goalOfAll <= 0)
        return std::nullopt;
    ClanGoalData goal;
    goal.CurrentSprintEndTime = *end;
    goal.GoalFansToReachWholeClan = goalOfAll;
    goal.PackRewardName = saved["rewardName"].TextOr("");
    goal.PackRewardName = goal.SelectedReward().PackRewardName; // the first row's, if it is unknown
    goal.CurrentFansThisSprintPersonal = std::max(0, saved["reachedP"].IntOr(0));
    goal.GoalFansToReachPersonal = std::max(0, saved["goalP"].IntOr(0));
    goal.RewardClaimed = saved["claimedP"].IntOr(0) == 1;
    goal.JoinedClanAfterGoalDefined = saved["joinedLateP"].IntOr(0) == 1;
    // Any player could write a goal that ends in a hundred years, and no other goal can begin
    // before that. So a goal that begins more than a day from now is ignored.
    const int length = goal.SelectedReward().ClanRewardLengthInMinutes;
    if (IsFromTheFuture(*end - TimeSpan::FromMinutes(length)))
        return std::nullopt;
    return goal;
}

// --- All goals

PLAYER_RECORD(ClanGoalHistory, TAG);

DYNAMIC_DATA(CLAN_GOALS) {
    PlayerProfile::Instance().LoadRecord(TAG);
}

ClanGoalHistory& ClanGoalHistory::Current() {
    return static_cast<ClanGoalHistory&>(*PlayerProfile::Instance().Record(TAG));
}

void ClanGoalHistory::LoadWith(const Profiles& members) {
    PlayerProfile::Instance().LoadRecord(TAG);
    Current().Merge(members);
}

Value ClanGoalHistory::Save(bool nested) const {
    Value saved = Value::Object({{UPDATE_TIME, DateText(LastUpdateTime)}});
    WriteNumbered(saved, GOAL, History, [nested](const ClanGoalData& goal) {
        return Player::InnerRecord(ToJson(goal), nested);
    });
    return saved;
}

void ClanGoalHistory::Load(const Value& saved) {
    LastUpdateTime = TryParseDate(saved[UPDATE_TIME].TextOr("")).value_or(DateTime());
    History = ReadNumbered<ClanGoalData>(saved, GOAL, MOST_GOALS, [](const Value& goal) {
        return FromJson(Player::ReadInnerRecord(goal));
    });
}

void ClanGoalHistory::Store(bool push) {
    if (!History.empty())
        LastUpdateTime = ServerTime::Now();
    using Push = Player::PlayerProfile::Push;
    PlayerProfile::Instance().SaveRecord(TAG, push ? Push::NOW : Push::NONE);
}

static ClanGoalData* FindByEnd(std::vector<ClanGoalData>& goals, DateTime end) {
    return FindBy(goals, &ClanGoalData::CurrentSprintEndTime, end);
}

void ClanGoalHistory::Merge(const Profiles& members) {
    const PlayerProfile& profile = PlayerProfile::Instance();
    // A new member has an empty record; without one he is in no clan.
    if (members.empty() || !Player::ReadInnerRecord(profile.GetProperty(TAG)).IsObject())
        return;
    std::vector<ClanGoalData> own = History;
    const bool wasEmpty = own.empty();
    auto copies = CopiesOf<ClanGoalHistory>(members, TAG);
    bool isChanged = TakeLatest(*this, copies);
    std::int64_t fans = 0;
    for (const auto& member : members)
        fans += std::max(0, (*member.Properties)[ClanConstants::TROPHY_COUNT_KEY].IntOr(0));
    ClanFans = Saturated(fans);
    if (isChanged)
        for (ClanGoalData& goal : History) {
            // A member's record can't set a higher goal than the clan's own rule.
            goal.GoalFansToReachWholeClan =
                std::min(goal.GoalFansToReachWholeClan, GoalOfAll(members, goal.SelectedReward()));
            if (const ClanGoalData* mine = FindByEnd(own, goal.CurrentSprintEndTime)) {
                goal.GoalFansToReachPersonal = mine->GoalFansToReachPersonal;
                goal.CurrentFansThisSprintPersonal = mine->CurrentFansThisSprintPersonal;
                goal.RewardClaimed = mine->RewardClaimed;
                goal.JoinedClanAfterGoalDefined = mine->JoinedClanAfterGoalDefined;
            } else {
                goal.GoalFansToReachPersonal = OwnGoal(goal.SelectedReward());
                goal.CurrentFansThisSprintPersonal = 0;
                goal.RewardClaimed = false;
                goal.JoinedClanAfterGoalDefined = wasEmpty;
            }
        }
    AddUp(std::move(copies));
    isChanged |= std::erase_if(History, [](const ClanGoalData& goal) {
                     return IsLongOver(goal.CurrentSprintEndTime);
                 }) > 0;
    if (isChanged)
        Store(false);
}

void ClanGoalHistory::AddUp(std::vector<ClanGoalHistory> copies) {
    for (ClanGoalData& goal : History) {
        std::int64_t sum = goal.CurrentFansThisSprintPersonal;
        for (ClanGoalHistory& copy : copies)
            if (const ClanGoalData* theirs = FindByEnd(copy.History, goal.CurrentSprintEndTime))
                sum += theirs->CurrentFansThisSprintPersonal;
        goal.CurrentFansThisSprintWholeClan = Saturated(sum);
    }
}

void ClanGoalHistory::AddUp(const Profiles& members) {
    AddUp(CopiesOf<ClanGoalHistory>(members, TAG));
}

ClanGoalData* ClanGoalHistory::RunningGoal() {
    const DateTime now = ServerTime::Now();
    return FindWhere(History,
                     [now](const ClanGoalData& goal) { return goal.CurrentSprintEndTime > now; });
}

ClanGoalData* ClanGoalHistory::GetCurrentClanGoal(const Profiles& members) {
    if (ClanGoalData* running = RunningGoal())
        return running;
    if (Rewards().empty()) {
        Log::Error("ClanGoalHistory::GetCurrentClanGoal - there are no rewards for clans");
        return nullptr;
    }
    DateTime last = History.empty() ? ServerTime::Now() : DateTime();
    for (const ClanGoalData& goal : History)
        last = std::max(last, goal.CurrentSprintEndTime);
    const int length = Rewards().front().ClanRewardLengthInMinutes;
    const DateTime start = SprintEnd(length, last) - TimeSpan::FromMinutes(length);
    const bool takesPart = PlayerProfile::Instance().GetClanJoinDate() <= start;
    const ClanRewardStaticData& reward = RewardFor(ClanFans);
    ClanGoalData goal;
    goal.CurrentSprintEndTime = SprintEnd(reward.ClanRewardLengthInMinutes, last);
    goal.PackRewardName = reward.PackRewardName;
    goal.GoalFansToReachWholeClan = GoalOfAll(members, reward, takesPart);
    goal.GoalFansToReachPersonal = OwnGoal(reward);
    goal.JoinedClanAfterGoalDefined = !takesPart;
    History.push_back(goal);
    Store(true);
    Phone::Current().analytics->Design("Club:ClubGoal:Defined");
    return &History.back();
}

ClanGoalData* ClanGoalHistory::GetClanGoalWhereThereIsSomethingToClaim() {
    ClanGoalData* latest = nullptr;
    for (ClanGoalData& goal : History)
        if (goal.IsGoalReached() && !goal.RewardClaimed && !goal.JoinedClanAfterGoalDefined &&
            (!latest || goal.CurrentSprintEndTime > latest->CurrentSprintEndTime))
            latest = &goal;
    return latest;
}

void ClanGoalHistory::AddFansToCurrentClanGoal(int fans) {
    if (ClanGoalData* goal = RunningGoal()) {
        goal->AddFans(fans);
        Store(false);
    }
}

void ClanGoalHistory::Reset() {
    History.clear();
    LastUpdateTime = {};
    ClanFans = 0;
    Store(true);
}

// If no goal runs, the clan is read first, which begins the next one. Without an answer the last
// known clan is used.
void Neighbours::AddFansToCurrentClanGoal(int fans) {
    if (!PlayerProfile::Instance().IsPlayerInClan())
        return;
    if (ClanGoalHistory::Current().RunningGoal())
        return ClanGoalHistory::Current().AddFansToCurrentClanGoal(fans);
    ClanMembership::LookUp(
        App::Current().Runner().Bind([fans](const ClanMembership::Clan& clan, bool) {
            if (!clan.members.empty())
                ClanGoalHistory::Current().GetCurrentClanGoal(clan.members);
            ClanGoalHistory::Current().AddFansToCurrentClanGoal(fans);
        }));
}

} // namespace Kwy
