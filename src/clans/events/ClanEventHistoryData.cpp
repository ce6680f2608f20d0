#include "clans/events/ClanEventHistoryData.h"

#include "base/Find.h"
#include "base/Log.h"
#include "clans/ClanMembership.h"
#include "clans/ClanTypes.h"
#include "clans/MemberCopies.h"
#include "data/ClanTables.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

using Push = Player::PlayerProfile::Push;
constexpr const char *TAG = PlayerProfile::CLAN_EVENT_STATE_SAVE_TAG, *EVENT = "Ev_";
constexpr int MOST_EVENTS = 100;

bool IsRunning(const ClanEventStaticData& event) {
    const DateTime now = ServerTime::Now();
    return event.StartTime < now && now <= event.EndTime;
}

bool StartedBeforeHeCame(const ClanEventStaticData& event) {
    return event.StartTime < PlayerProfile::Instance().GetClanJoinDate();
}

} // namespace

const ClanEventStaticData* FindClanEvent(const std::string& id) {
    const auto& events = GameDataManager::Instance().ClanEventsStaticDataList;
    return FindBy(events, &ClanEventStaticData::EventID, id);
}

const ClanEventStaticData* RunningEventOfCalendar() {
    return FindWhere(GameDataManager::Instance().ClanEventsStaticDataList, IsRunning);
}

// --- One event

// Members have read their tables at different times, so one may know events that another does not.
DateTime ClanEventData::EndTime() const {
    const ClanEventStaticData* data = StaticData();
    return data ? data->EndTime : DateTime();
}

void ClanEventData::AddPoints(int points) {
    if (points < 1) {
        Log::Error(fmt::format("ClanEventData::AddPoints - POINTS NOT ADDED - points: {}, "
                               "JoinedClanAfterEventStarted: {}",
                               points, JoinedClanAfterEventStarted ? "True" : "False"));
        return;
    }
    *PreviousPointsThisEventWholeClan = CurrentPointsThisEventWholeClan;
    PointsAcquiredThisEvent = Sum(PointsAcquiredThisEvent, points);
    CurrentPointsThisEventWholeClan = Sum(CurrentPointsThisEventWholeClan, points);
}

std::vector<PackRewardStaticData> TiersOf(const ClanEventStaticData& event) {
    return {event.RewardLevel1, event.RewardLevel2, event.RewardLevel3, event.RewardLevel4};
}

int ClanEventData::GetReachedPackIndex() const {
    const ClanEventStaticData* event = StaticData();
    if (!event)
        return 0;
    const auto tiers = TiersOf(*event);
    for (int tier = int(tiers.size()); tier > 0; --tier)
        if (CurrentPointsThisEventWholeClan >= tiers[tier - 1].PointsNeededToGetReward)
            return tier;
    return 0;
}

std::string ClanEventData::GetReachedPackName() const {
    const int tier = GetReachedPackIndex();
    return tier > 0 ? TiersOf(*StaticData())[tier - 1].RewardPackName : "";
}

static Value ToJson(const ClanEventData& event) {
    return Value::Object({{"ID", event.EventID},
                          {"p", event.PointsAcquiredThisEvent},
                          {"pW", event.CurrentPointsThisEventWholeClan},
                          {"c", int(event.RewardClaimed)},
                          {"jl", int(event.JoinedClanAfterEventStarted)}});
}

static ClanEventData FromJson(const Value& saved) {
    ClanEventData event;
    event.EventID = saved["ID"].TextOr("");
    event.PointsAcquiredThisEvent = std::max(0, saved["p"].IntOr(0));
    event.CurrentPointsThisEventWholeClan = std::max(0, saved["pW"].IntOr(0));
    event.RewardClaimed = saved["c"].IntOr(0) == 1;
    event.JoinedClanAfterEventStarted = saved["jl"].IntOr(0) == 1;
    return event;
}

// --- The clan's events

PLAYER_RECORD(ClanEventHistoryData, TAG);

DYNAMIC_DATA(CLAN_EVENTS) {
    ClanEventHistoryData::LoadWith({});
}

ClanEventHistoryData& ClanEventHistoryData::Current() {
    return static_cast<ClanEventHistoryData&>(*PlayerProfile::Instance().Record(TAG));
}

// The riders whom the player has just picked are not saved yet. So reading the other members' data
// must not load his own record again.
void ClanEventHistoryData::LoadWith(const Profiles& members) {
    PlayerProfile& profile = PlayerProfile::Instance();
    if (members.empty())
        profile.LoadRecord(PlayerProfile::CLAN_EVENT_PLAYER_STATE_SAVE_TAG);
    else
        ClanEventDataPlayer::Current().ResetDaily();
    profile.LoadRecord(TAG);
    ClanEventHistoryData& history = Current();
    history.Merge(members);
    ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    if (player.EventID.empty())
        if (const ClanEventStaticData* running = RunningEventOfCalendar())
            player.Begin(running->EventID);
    const auto latest = std::ranges::max_element(
        history.History, [](const auto& a, const auto& b) { return a.EndTime() < b.EndTime(); });
    if (!player.EventID.empty() && latest != history.History.end() &&
        latest->EventID != player.EventID)
        player.Begin(latest->EventID);
}

Value ClanEventHistoryData::Save(bool nested) const {
    Value saved = Value::Object({{"T", DateText(LastUpdateTime)}});
    WriteNumbered(saved, EVENT, History, [nested](const ClanEventData& event) {
        return Player::InnerRecord(ToJson(event), nested);
    });
    return saved;
}

void ClanEventHistoryData::Load(const Value& saved) {
    LastUpdateTime = TryParseDate(saved["T"].TextOr("")).value_or(DateTime());
    History.clear();
    for (ClanEventData& event :
         ReadNumbered<ClanEventData>(saved, EVENT, MOST_EVENTS, [](const Value& entry) {
             return std::optional(FromJson(Player::ReadInnerRecord(entry)));
         }))
        if (event.StaticData() && !Find(event.EventID))
            History.push_back(std::move(event));
}

ClanEventData* ClanEventHistoryData::Find(const std::string& eventId) {
    return FindBy(History, &ClanEventData::EventID, eventId);
}

void ClanEventHistoryData::Merge(const Profiles& members) {
    const PlayerProfile& profile = PlayerProfile::Instance();
    bool isChanged = false;
    // A new member has an empty record; without one he is in no clan.
    if (!members.empty() && Player::ReadInnerRecord(profile.GetProperty(TAG)).IsObject()) {
        ClanEventHistoryData own;
        own.History = History;
        auto copies = CopiesOf<ClanEventHistoryData>(members, TAG);
        isChanged = TakeLatest(*this, copies);
        if (isChanged)
            for (ClanEventData& event : History) {
                if (const ClanEventData* mine = own.Find(event.EventID)) {
                    event = *mine;
                    continue;
                }
                event = {event.EventID};
                event.JoinedClanAfterEventStarted = StartedBeforeHeCame(*event.StaticData());
            }
        AddUp(std::move(copies));
    }
    isChanged |= std::erase_if(History, [](const ClanEventData& event) {
                     return IsLongOver(event.EndTime());
                 }) > 0;
    if (isChanged)
        SaveAll(false);
}

void ClanEventHistoryData::AddUp(std::vector<ClanEventHistoryData> copies) {
    for (ClanEventData& event : History) {
        std::int64_t sum = event.PointsAcquiredThisEvent;
        for (ClanEventHistoryData& copy : copies)
            if (const ClanEventData* theirs = copy.Find(event.EventID))
                sum += theirs->PointsAcquiredThisEvent;
        event.CurrentPointsThisEventWholeClan =
            std::max(event.CurrentPointsThisEventWholeClan, Saturated(sum));
    }
}

void ClanEventHistoryData::AddUp(const Profiles& members) {
    AddUp(CopiesOf<ClanEventHistoryData>(members, TAG));
}

ClanEventData* ClanEventHistoryData::RunningEvent() {
    const DateTime now = ServerTime::Now();
    ClanEventData* latest = nullptr;
    for (ClanEventData& event : History)
        if (event.EndTime() > now && (!latest || event.EndTime() > latest->EndTime()))
            latest = &event;
    return latest;
}

ClanEventData* ClanEventHistoryData::GetCurrentClanEvent(bool endPreviousIfNeeded) {
    if (ClanEventData* running = RunningEvent())
        return running;
    if (!History.empty()) {
        if (!endPreviousIfNeeded)
            return &*std::ranges::max_element(
                History, [](const auto& a, const auto& b) { return a.EndTime() < b.EndTime(); });
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        if (const auto message = menu ? menu->DisappearingMessageModal() : nullptr)
            if (!ModalManager::WasAnyShown())
                message->Setup(Localized("ID_EVENT_ENDED_LONG"));
    }
    return SelectNewEvent();
}

ClanEventData* ClanEventHistoryData::SelectNewEvent() {
    const ClanEventStaticData* running = RunningEventOfCalendar();
    if (running) {
        ClanEventData event{running->EventID};
        event.JoinedClanAfterEventStarted = StartedBeforeHeCame(*running);
        History.push_back(event);
        ClanEventDataPlayer::Current().Begin(running->EventID);
        Phone::Current().analytics->Design("Club:ClubEvent:Defined");
    }
    SaveAll(true);
    return running ? &History.back() : nullptr;
}

// Only events that ended before the last look at the clan: else points may be missing, and with
// them a tier.
ClanEventData* ClanEventHistoryData::GetClanEventWhereThereIsSomethingToClaim() {
    const DateTime seen = ClanMembership::LastSeen().asked;
    ClanEventData* latest = nullptr;
    for (ClanEventData& event : History)
        if (event.EndTime() < seen && event.GetReachedPackIndex() > 0 && !event.RewardClaimed &&
            !event.JoinedClanAfterEventStarted && (!latest || event.EndTime() > latest->EndTime()))
            latest = &event;
    return latest;
}

// In the same frame, so that both are pushed together.
void ClanEventHistoryData::SaveAll(bool push) {
    if (!History.empty())
        LastUpdateTime = ServerTime::Now();
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SaveRecord(PlayerProfile::CLAN_EVENT_PLAYER_STATE_SAVE_TAG, Push::NONE);
    profile.SaveRecord(TAG, push ? Push::NOW : Push::NONE);
}

void ClanEventHistoryData::Reset() {
    History.clear();
    LastUpdateTime = {};
    ClanEventDataPlayer::Current().Reset();
    SaveAll(true);
}

} // namespace Kwy
