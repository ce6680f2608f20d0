#include "player/MultiplayerStateData.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/RankingRules.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/Unsent.h"
#include "player/DailyTasks.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "team/BikeData.h"
#include "team/TeamData.h"

#include <array>
#include <utility>

namespace Kwy {

constexpr std::array PLAY_FLAGS = {&MultiplayerStateData::IsPlayingHeadToHeadMode,
                                   &MultiplayerStateData::IsPlayingDailyChallengeMode,
                                   &MultiplayerStateData::IsPlayingPackEvent,
                                   &MultiplayerStateData::IsPlayingBikePartsEvent,
                                   &MultiplayerStateData::IsPlayingCompetitionEvent,
                                   &MultiplayerStateData::IsPlayingCompetitionEventSecondSlot,
                                   &MultiplayerStateData::IsPlayingCyclistEvent,
                                   &MultiplayerStateData::IsPlayingClanEvent};

DateTime MultiplayerStateData::Now() {
    return ServerTime::Now();
}

// --- The mode that is being played

const MultiplayerMode* MultiplayerStateData::ModeByFlag() const {
    for (const MultiplayerMode* mode : MultiplayerModes())
        if (mode->playing && this->*mode->playing)
            return mode;
    return FindMultiplayerMode(SelectedMultiEventData
                                   ? GetMultiEventSaveKey(SelectedMultiEventData->TournamentType)
                                   : WEEKLY_EVENT);
}

const MultiplayerMode* MultiplayerStateData::CurrentMode() const {
    const MultiplayerMode* flagged = ModeByFlag();
    if (!flagged || !flagged->playing || flagged->HasRace(*this))
        return flagged;
    return SelectedMultiEventData
               ? FindMultiplayerMode(GetMultiEventSaveKey(SelectedMultiEventData->TournamentType))
               : nullptr;
}

int MultiplayerStateData::GetAverageBikeGearscore(const TeamData* team) {
    constexpr float PLACES = 5;
    int sum = 0;
    for (const CyclistDataPtr& rider : team ? team->Cyclists : std::vector<CyclistDataPtr>())
        if (rider->BikeData())
            sum += rider->BikeData()->GetOverallValueAsInt(false);
    return int(Up(float(sum) / PLACES));
}

CompetitionType MultiplayerStateData::GetCurrentMultiplayerModeCompetitionType() const {
    const MultiplayerMode* mode = CurrentMode();
    return mode && mode->race && mode->HasRace(*this) ? mode->race(*this).rules
                                                      : CompetitionType::VELMARRE_RULES_COMPETITION;
}

// --- Records

std::string_view MultiplayerStateData::GetMultiEventSaveKey(TournamentType type) {
    switch (type) {
    case TournamentType::BRONZE_ONLY:
        return "BRONZE_ONLY_SAVE_DATA";
    case TournamentType::SILVER_ONLY:
        return "SILVER_ONLY_SAVE_DATA";
    case TournamentType::GOLD_ONLY:
        return "GOLD_ONLY_SAVE_DATA";
    case TournamentType::ONE_DAY_EVENT:
        return "ONE_DAY_EVENT_SAVE_DATA";
    case TournamentType::STANDARD:
        break;
    }
    return WEEKLY_EVENT;
}

std::shared_ptr<EventRecord> MultiplayerStateData::FindRecord(std::string_view section) const {
    const auto found = records.find(section);
    return found == records.end() ? nullptr : found->second;
}

std::shared_ptr<MultiEventData> MultiplayerStateData::GetMultiEventData(TournamentType type) const {
    return Record<MultiEventData>(GetMultiEventSaveKey(type));
}

void MultiplayerStateData::DropRecord(std::string_view section) {
    const auto found = records.find(section);
    if (found != records.end())
        records.erase(found);
}

void MultiplayerStateData::Refresh(std::string_view section) {
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    if (!mode || !mode->makeRecord)
        return;
    std::shared_ptr<EventRecord> record = FindRecord(section);
    if (!record)
        record = mode->makeRecord();
    if (record->InitForRunningEvent(*this)) {
        record->hasBegun = ServerTime::IsUpdated(); // by the phone's own clock it may be coming
        records[std::string(section)] = record;
    } else if (mode->recordGoesWithEvent)
        DropRecord(section);
}

// The phone's own clock must not end an event: in Sydney it is ten hours ahead. Right after a pause
// it may have begun the record of a coming event, and that gives way to the running one.
bool MultiplayerStateData::UpdateRecord(std::string_view section) {
    const auto record = FindRecord(section);
    if (!record) {
        Refresh(section);
        return FindRecord(section) != nullptr;
    }
    if (!ServerTime::IsUpdated())
        return false;
    record->hasBegun |= !record->IsComing();
    if ((record->hasBegun && !record->IsOver()) || record->MayHaveWon())
        return false;
    if (record->hasBegun)
        record->ReportLoss();
    DropRecord(section);
    Refresh(section);
    SaveToProfile(false);
    return true;
}

void MultiplayerStateData::UpdateRecords() {
    for (const MultiplayerMode* mode : MultiplayerModes())
        if (FindRecord(mode->section))
            UpdateRecord(mode->section);
}

bool MultiplayerStateData::IsOver(std::string_view section) const {
    const auto record = FindRecord(section);
    return record && record->IsOver();
}

bool MultiplayerStateData::IsOutdated(std::string_view section) {
    if (!FindRecord(section))
        Refresh(section);
    return !DatesOf(section) || IsOver(section);
}

bool MultiplayerStateData::IsReadyToClaim(std::string_view section) const {
    const auto dates = DatesOf(section);
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    return dates && mode && dates->second + TimeSpan::FromMinutes(mode->minutesUntilClaim) < Now();
}

bool MultiplayerStateData::IsClaimable(std::string_view section) const {
    return IsReadyToClaim(section) && FindRecord(section)->MayHaveWon();
}

DateTime MultiplayerStateData::EndDate(std::string_view section) {
    if (const auto dates = DatesOf(section))
        return dates->second;
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    const auto running = mode && mode->makeRecord ? mode->makeRecord() : nullptr;
    return running && running->InitForRunningEvent(*this) ? running->EventDates()->end : Now();
}

TimeSpan MultiplayerStateData::TimeLeft(std::string_view section) {
    return EndDate(section) - Now();
}

std::optional<std::pair<DateTime, DateTime>>
MultiplayerStateData::DatesOf(std::string_view section) const {
    const auto record = FindRecord(section);
    const auto dates = record ? record->EventDates() : std::nullopt;
    return dates ? std::optional(std::pair(dates->begin, dates->end)) : std::nullopt;
}

// --- Launch

bool MultiplayerStateData::Launch(std::string_view section) {
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    if (!mode || !mode->launch || !mode->HasRace(*this))
        return false;
    const auto record = FindRecord(section);
    Value counted = Value::Object({{"Mode", std::string(section)}});
    if (record)
        counted.Set("Event", record->EventId());
    if (mode->count) {
        Value note;
        mode->count(*this, 1, note);
        if (!note.IsNone())
            counted.Set("Note", std::move(note));
    }
    for (const auto flag : PLAY_FLAGS)
        this->*flag = false;
    if (mode->playing)
        this->*mode->playing = true;
    else
        SelectedMultiEventData = std::dynamic_pointer_cast<MultiEventData>(record);
    MultiplayerGameStarted = true;

    const int cost = mode->launch(*this).staminaCost;
    OpenResults::RaceLaunched(cost, counted);
    StartMultiplayerWithCorrectTeam(SelectedTeamNumber, mode->raceMode == RaceMode::HEAD_TO_HEAD,
                                    mode->raceMode == RaceMode::DAILY_CHALLENGE,
                                    mode->section == CLAN_EVENT);
    Player::PlayerStateData& player = PlayerState();
    if (!mode->playing && record) {
        player.SetLastPlayedMultiEventId(record->EventId());
        player.SetLastPlayedMultiEventType(SelectedMultiEventData->TournamentType);
    }
    player.ConsumeTourTicket(cost, false);
    if (mode->played)
        DailyTasks::Count(*mode->played);
    SaveToProfile();
    return true;
}

void MultiplayerStateData::SetSelectedTeam(int selectedTeamId, bool forClanEvent) {
    const auto& teams = PlayerState().TeamDataList;
    if (teams.empty())
        return;
    const bool isUsable = selectedTeamId >= 0 && selectedTeamId < int(teams.size()) &&
                          selectedTeamId < PlayerInventory::Instance().LastUnlockedTeamSlot();
    const MultiplayerMode* clans = forClanEvent ? FindMultiplayerMode(CLAN_EVENT) : nullptr;
    const TeamData::CyclistIds chosen =
        clans && clans->riders ? clans->riders(*this) : std::nullopt;
    SelectedTeam = TeamData::OfPlayerAgainstOthers(
        chosen ? *chosen : teams[std::size_t(isUsable ? selectedTeamId : 0)]->GetCyclistIdsArray());
}

void MultiplayerStateData::StartMultiplayerWithCorrectTeam(int selectedTeamId, bool forHeadToHead,
                                                           bool forDailyChallenge,
                                                           bool forClanEvent) {
    SetSelectedTeam(selectedTeamId, forClanEvent);
    if (!SelectedTeam)
        return;
    const int rating = SelectedTeam->GetValueAsInteger();
    GetOpponents(rating, forHeadToHead, forDailyChallenge);
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetBikeLevel(1);
    profile.SetTeamRating(rating);
    profile.SetPlayerTournamentsTeam(SelectedTeam->SaveToJsonObject(false, true));
}

// --- Weekly events

// Only the standard type chooses the running event; the types for a single rarity follow it.
const MultiEventStaticData* MultiplayerStateData::GetCurrentEvent(TournamentType type) {
    const GameDataManager& data = GameDataManager::Instance();
    if (type == TournamentType::ONE_DAY_EVENT)
        return FindRunning(data.OneDayEventsStaticDataList);
    return FindRunning(data.WeeklyEventStaticDataList, type == TournamentType::STANDARD);
}

bool MultiplayerStateData::TournamentIsOngoing(TournamentType type) const {
    const GameDataManager& data = GameDataManager::Instance();
    return IsAnyRunning(type == TournamentType::ONE_DAY_EVENT ? data.OneDayEventsStaticDataList
                                                              : data.WeeklyEventStaticDataList);
}

EtapePtr MultiplayerStateData::FindMultiplayerEtapeData(TournamentType type) const {
    const auto record = GetMultiEventData(type);
    const MultiEventStaticData* event = record ? record->StaticData() : nullptr;
    return event ? GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(
                       event->StageEtapeId)
                 : nullptr;
}

// Keeps a record with progress, which a refresh would reset.
void MultiplayerStateData::StartEvent(TournamentType type) {
    auto record = GetMultiEventData(type);
    if (!record || !record->MayHaveWon()) {
        UpdatePlayerEventData(type);
        record = GetMultiEventData(type);
    }
    if (record)
        record->StartEvent();
    SaveToProfile();
}

// The rewards are owed from this frame on, so the record can be removed.
void MultiplayerStateData::ClaimRewardsAndFinish(TournamentType type,
                                                 Callback<void(bool)> callback) {
    if (const auto record = GetMultiEventData(type))
        record->ClaimRewardsAndFinish(callback);
    DropRecord(GetMultiEventSaveKey(type));
    SaveToProfile();
}

void MultiplayerStateData::LaunchStage(TournamentType type) {
    Launch(GetMultiEventSaveKey(type));
}

// --- The running events

const DailyChallengeStaticData* MultiplayerStateData::GetCurrentDailyChallenge() {
    return FindRunning(GameDataManager::Instance().DailyChallengesStaticDataList);
}
bool MultiplayerStateData::DailyChallengeIsOngoing() const {
    return IsAnyRunning(GameDataManager::Instance().DailyChallengesStaticDataList);
}
void MultiplayerStateData::StartDailyChallenge() {
    auto record = CurrentDailyChallengeData<DailyChallengeData>();
    if (!record || !record->MayHaveWon()) {
        UpdateDailyChallengeData();
        record = CurrentDailyChallengeData<DailyChallengeData>();
    }
    if (record)
        record->StartChallenge();
    SaveToProfile();
}
void MultiplayerStateData::ClaimDailyChallengeRewardsAndFinish(Callback<void(bool)> callback) {
    if (const auto record = CurrentDailyChallengeData<DailyChallengeData>())
        record->ClaimRewardsAndFinish(callback);
    DropRecord(DAILY_CHALLENGE);
    SaveToProfile();
}

const PackEventStaticData* MultiplayerStateData::GetCurrentPackEvent() {
    return FindRunning(GameDataManager::Instance().PackEventsStaticDataList);
}
bool MultiplayerStateData::IsPackEventOngoing() const {
    return IsAnyRunning(GameDataManager::Instance().PackEventsStaticDataList);
}

const BikePartsEventStaticData* MultiplayerStateData::GetCurrentBikePartsEvent() {
    return FindRunning(GameDataManager::Instance().BikePartsEventsStaticDataList);
}
bool MultiplayerStateData::IsBikePartsEventOngoing() const {
    return IsAnyRunning(GameDataManager::Instance().BikePartsEventsStaticDataList);
}

static const std::vector<CompetitionEventStaticData>& CompetitionEvents(bool secondSlot) {
    const GameDataManager& data = GameDataManager::Instance();
    return secondSlot ? data.CompetitionEventStaticDataListSecondSlot
                      : data.CompetitionEventStaticDataList;
}
const CompetitionEventStaticData*
MultiplayerStateData::GetCurrentCompetitionEvent(bool secondSlot) {
    return FindRunning(CompetitionEvents(secondSlot));
}
bool MultiplayerStateData::CompetitionEventIsOngoing(bool secondSlot) const {
    return IsAnyRunning(CompetitionEvents(secondSlot));
}

const CyclistEventStaticData* MultiplayerStateData::GetCurrentCyclistEvent() {
    return FindRunning(GameDataManager::Instance().CyclistEventsStaticDataList);
}
bool MultiplayerStateData::CyclistEventIsOngoing() const {
    return IsAnyRunning(GameDataManager::Instance().CyclistEventsStaticDataList);
}

// --- Points

int MultiplayerStateData::MaxGainedPointsOnAGate(JerseyType jersey, const EtapeStaticData& stage,
                                                 const EtapeGateStaticData& gate,
                                                 int competitionRawType) {
    const GatePointRules& rules = GameDataManager::Instance().EtapeGateTypeStaticDataDictionary;
    int points = 0;
    for (int place = 1; place <= 5; ++place)
        if (jersey == JerseyType::MOUNTAIN_RANKING_JERSEY)
            points += MountainPointForGate(gate, place, rules, competitionRawType);
        else if (jersey == JerseyType::SPRINT_RANKING_JERSEY)
            points += SprintPointForGate(stage, gate, place, rules, competitionRawType);
    return points;
}

int MultiplayerStateData::MaxGainedPointsInStage(const EtapePtr& stage, CompetitionType rules,
                                                 JerseyType jersey) {
    Career().InitInside(); // so that the stage gets its gates
    int points = 0;
    if (stage)
        for (const GatePtr& gate : stage->EtapeGatesStaticData)
            points += MaxGainedPointsOnAGate(jersey, *stage, *gate, int(rules));
    return points;
}

// --- Saving

void MultiplayerStateData::SaveToProfile(bool now) {
    PlayerProfile::Instance().SaveMultiplayerStateData({}, now);
}

Value MultiplayerStateData::Save(bool nested) const {
    Value object = unknown.IsObject() ? unknown : Value::Object();
    object.Set("Timestamp", Timestamp ? Value(*Timestamp) : Value());
    object.Set("SelectedTeam", std::to_string(SelectedTeamNumber));
    for (const auto& [section, record] : records)
        object.Set(section, Player::InnerRecord(record->Save(nested), nested));
    if (!Unsent.Empty())
        object.Set("Unsent", Unsent);
    if (!PaidGames.Empty())
        object.Set("PaidGames", PaidGames);
    return object;
}

// Sections of unknown modes are kept unchanged.
void MultiplayerStateData::Load(const Value& object) {
    unknown = object;
    if (object["Timestamp"].IsText())
        Timestamp = object["Timestamp"].Text();
    SelectedTeamNumber = object["SelectedTeam"].IntOr(0);
    Unsent = object["Unsent"];
    PaidGames = object["PaidGames"];
    unknown.Remove("Unsent");
    unknown.Remove("PaidGames");
    for (const MultiplayerMode* mode : MultiplayerModes()) {
        const Value* section = mode->makeRecord ? object.Find(mode->section) : nullptr;
        if (!section) {
            DropRecord(mode->section); // an older copy that was read before may have had it
            continue;
        }
        unknown.Remove(mode->section);
        auto record = FindRecord(mode->section);
        if (!record)
            record = mode->makeRecord();
        const std::string before = record->EventId();
        const bool hadBegun = std::exchange(record->hasBegun, false);
        try {
            record->Load(Player::ReadInnerRecord(*section));
        } catch (const Error& error) {
            Log::Warning("MultiplayerStateData::Load - " + std::string(mode->section) +
                         " is broken: " + error.FullText());
            continue;
        }
        record->hasBegun = hadBegun && record->EventId() == before;
        if (record->EventDates())
            records[std::string(mode->section)] = record;
        else
            DropRecord(mode->section);
    }
}

void MultiplayerStateData::TakeOver(const Value& otherCopy) {
    Unsent = Unsent::Merge(Unsent, otherCopy["Unsent"]);
    if (const Value& others = otherCopy["PaidGames"]; others.IsObject())
        for (const auto& [duel, game] : others.Pairs())
            if (game.IntOr(0) > PaidGames[duel].IntOr(0))
                PaidGames.Set(duel, game);
}

void MultiplayerStateData::Loaded() {
    UpdateRecords();
}

MultiplayerStateData& MultiplayerState() {
    return GameDataManager::Instance().MultiplayerStateData();
}

} // namespace Kwy
