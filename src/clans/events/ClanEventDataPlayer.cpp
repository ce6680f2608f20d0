#include "base/Find.h"
#include "base/Ids.h"
#include "clans/MemberCopies.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

constexpr int MOST_IDS = 1000;

int Today() {
    const DateTime now = ServerTime::Now();
    return (now.Date() - DateTime::From({now.Fields().year, 1, 1})).Days() + 1;
}

std::vector<int> ReadIds(const Value& saved, const char* prefix) {
    return ReadNumbered<int>(saved, prefix, MOST_IDS,
                             [](const Value& id) { return std::optional(id.IntOr(0)); });
}

void WriteIds(Value& saved, const char* prefix, const std::vector<int>& ids) {
    WriteNumbered(saved, prefix, ids, [](int id) { return Value(id); });
}

void Report(const char* what, std::optional<double> value = {}) {
    Phone::Current().analytics->Design(fmt::format("Club:ClubEvent:{}", what), value);
}

} // namespace

PLAYER_RECORD(ClanEventDataPlayer, PlayerProfile::CLAN_EVENT_PLAYER_STATE_SAVE_TAG);

ClanEventDataPlayer& ClanEventDataPlayer::Current() {
    return static_cast<ClanEventDataPlayer&>(
        *PlayerProfile::Instance().Record(PlayerProfile::CLAN_EVENT_PLAYER_STATE_SAVE_TAG));
}

Value ClanEventDataPlayer::Save(bool) const {
    Value saved =
        Value::Object({{"ID", EventID.empty() ? "0" : EventID}, {"w", Wins}, {"a", Attempts}});
    WriteIds(saved, "a", AssignedCyclistsIds);
    if (LastRaceWon)
        saved.Set("won", "1");
    WriteIds(saved, "u", UsedCyclistsIds);
    saved.Set("u_d", UsedCyclistsDayOfYearToReset);
    WriteIds(saved, "c", CurrentlySelectedTeamCyclistsIds);
    if (Result) {
        Value result = Value::Object({{"event", Result->EventID},
                                      {"order", Result->Order},
                                      {"stage", Result->Stage},
                                      {"won", Result->Won},
                                      {"factor", Result->Factor}});
        WriteIds(result, "r", Result->Riders);
        saved.Set("result", std::move(result));
    }
    return saved;
}

void ClanEventDataPlayer::Load(const Value& saved) {
    const std::string id = saved["ID"].TextOr("");
    EventID = FindClanEvent(id) ? id : "";
    Wins = std::max(0, saved["w"].IntOr(0));
    Attempts = std::max(0, saved["a"].IntOr(0));
    AssignedCyclistsIds = ReadIds(saved, "a");
    LastRaceWon = saved["won"].IntOr(0) == 1;
    UsedCyclistsIds = ReadIds(saved, "u");
    UsedCyclistsDayOfYearToReset = saved["u_d"].IntOr(Today());
    CurrentlySelectedTeamCyclistsIds = ReadIds(saved, "c");
    Result.reset();
    if (const Value& result = saved["result"]; result["order"].IsText())
        Result =
            ClanEventResult{result["event"].TextOr(""), result["order"].Text(),
                            result["stage"].IntOr(0),   result["won"].BoolOr(false),
                            ReadIds(result, "r"),       std::max(1, result["factor"].IntOr(1))};
    ResetDaily();
}

void ClanEventDataPlayer::ResetDaily() {
    if (UsedCyclistsDayOfYearToReset == Today())
        return;
    if (!EventID.empty())
        Report("Attempts", Attempts);
    UsedCyclistsIds.clear();
    Attempts = Wins = 0;
    UsedCyclistsDayOfYearToReset = Today();
}

void ClanEventDataPlayer::Begin(const std::string& eventId) {
    Reset();
    EventID = eventId;
    UsedCyclistsDayOfYearToReset = Today();
}

// A result that the player has not claimed is kept.
void ClanEventDataPlayer::Reset() {
    const auto waiting = std::move(Result);
    *this = {};
    Result = waiting;
}

int ClanEventDataPlayer::GetMaxAttemptsCount() {
    return GameDataManager::Instance().GetSimpleDataInt("club_event_max_attempts", 5);
}

bool ClanEventDataPlayer::AreCyclistsAvailable() const {
    return HasTeam() || AssignedCyclistsIds.size() >= UsedCyclistsIds.size() + RIDERS_IN_A_TEAM;
}

int ClanEventDataPlayer::GetClanEventEtapeIndex() const {
    const ClanEventStaticData* event = FindClanEvent(EventID);
    return event ? std::clamp(Wins, 0, std::max(0, int(event->StagesEtapeId.size()) - 1)) : 0;
}

const ClanEventsStageConfigStaticData* ClanEventDataPlayer::NextStage() const {
    const ClanEventStaticData* event = FindClanEvent(EventID);
    return event && !event->StagesEtapeId.empty()
               ? event->StagesEtapeId[GetClanEventEtapeIndex()].get()
               : nullptr;
}

void ClanEventDataPlayer::SetCyclistsAssigned(const std::vector<int>& ids) {
    AssignedCyclistsIds = ids;
}

void ClanEventDataPlayer::SetCyclistsUsed(const std::vector<int>& ids) {
    ResetDaily();
    UsedCyclistsIds.insert(UsedCyclistsIds.end(), ids.begin(), ids.end());
    CurrentlySelectedTeamCyclistsIds = ids;
    ++Attempts;
    ClanEventHistoryData::Current().SaveAll(true);
}

void ClanEventDataPlayer::GiveBackTeam() {
    // Removes one entry for each rider. A race that was cut off may have left another.
    for (const int id : CurrentlySelectedTeamCyclistsIds)
        if (const auto used = std::ranges::find(UsedCyclistsIds, id); used != UsedCyclistsIds.end())
            UsedCyclistsIds.erase(used);
    Attempts = std::max(0, Attempts - 1);
    ClanEventHistoryData::Current().SaveAll(true);
}

void ClanEventDataPlayer::AchievedScore(int bestStageRank) {
    if (!FindClanEvent(EventID)) {
        Log::Error("ClanEventData::AchievedScore - StaticData is null!");
        return;
    }
    LastRaceWon = bestStageRank < 2;
    Result = ClanEventResult{EventID, NewId(), GetClanEventEtapeIndex(), LastRaceWon,
                             CurrentlySelectedTeamCyclistsIds};
    if (LastRaceWon) {
        ++Wins;
        Report("GameplayWon");
    } else {
        Report("GameplayLost");
        Report("GameplayWinsInRow", Wins);
        Wins = 0;
        CurrentlySelectedTeamCyclistsIds.clear();
    }
    ClanEventHistoryData::Current().SaveAll(true);
}

bool Neighbours::RidesForClan(int cyclistId) {
    const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    const ClanEventStaticData* event = FindClanEvent(player.EventID);
    return event && event->EndTime > ServerTime::Now() &&
           Contains(player.AssignedCyclistsIds, cyclistId);
}

} // namespace Kwy
