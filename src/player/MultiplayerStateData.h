#pragma once

#include "base/Dates.h"
#include "base/Find.h"
#include "data/Kinds.h"
#include "engine/Ref.h"
#include "player/StateRecord.h"
#include "runtime/ServerTime.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {

class BikePartsEventData;
class CompetitionEventData;
class CyclistEventData;
class DailyChallengeData;
class EventRecord;
class MultiEventData;
class PackEventData;
class TeamData;
struct BikePartsEventStaticData;
struct CompetitionEventStaticData;
struct CyclistEventStaticData;
struct DailyChallengeStaticData;
struct EtapeGateStaticData;
struct EtapeStaticData;
struct MultiEventStaticData;
struct MultiplayerMode;
struct PackEventStaticData;

template <typename Row>
std::string IdOfEvent(const Row& row) {
    if constexpr (requires { row.EventID; })
        return row.EventID;
    else if constexpr (requires { row.ChallengeID; })
        return row.ChallengeID;
    else
        return std::to_string(row.Id);
}
template <typename Row>
const Row* FindEvent(const std::vector<Row>& rows, std::string_view id) {
    return FindBy(rows, &IdOfEvent<Row>, id);
}
// The first row that runs now, or none between two events. The first and the last moment of an
// event do not count.
template <typename Row>
const Row* FindRunning(const std::vector<Row>& rows, DateTime now) {
    return FindWhere(rows,
                     [now](const Row& row) { return row.StartTime < now && now < row.EndTime; });
}

// All that the player has to do with races against others: his record of each event, what the next
// race is and against whom, and what the backend has not heard yet. What differs from mode to mode
// is in MultiplayerMode.
class MultiplayerStateData : public Player::StateRecord {
public:
    // Sections of the player's record, one for each kind of event.
    static constexpr std::string_view WEEKLY_EVENT = "PlayerWeeklyEvent",
                                      HEAD_TO_HEAD = "HeadToHead",
                                      DAILY_CHALLENGE = "DailyChallenge", PACK_EVENT = "PackEvent",
                                      BIKE_PARTS_EVENT = "BPEvent",
                                      COMPETITION_EVENT = "CompetEvent",
                                      COMPETITION_EVENT_SECOND_SLOT = "CompetEvent2",
                                      CYCLIST_EVENT = "CyclistEvent", CLAN_EVENT = "ClanEvent";

    static std::string_view Slot(bool second) {
        return second ? COMPETITION_EVENT_SECOND_SLOT : COMPETITION_EVENT;
    }

    // The race that is being launched or ridden. One flag is set at most; without one it is a race
    // of the weekly event.
    bool MultiplayerGameStarted = false;
    bool IsPlayingHeadToHeadMode = false, IsPlayingDailyChallengeMode = false,
         IsPlayingPackEvent = false, IsPlayingBikePartsEvent = false,
         IsPlayingCompetitionEvent = false, IsPlayingCompetitionEventSecondSlot = false,
         IsPlayingCyclistEvent = false, IsPlayingClanEvent = false;
    std::shared_ptr<MultiEventData> SelectedMultiEventData;
    std::vector<std::shared_ptr<TeamData>> CurrentMultiplayerOpponents;
    bool HasSoughtOpponents = false;        // the search is over, even if it found nobody
    std::shared_ptr<TeamData> SelectedTeam; // that rides it
    int SelectedTeamNumber = 0;             // of the player's teams

    // The mode that is played, or none if the game lacks it. A mode whose event has gone gives way
    // to the weekly event. The way back to the menu depends on the flag alone, so it uses
    // ModeByFlag().
    const MultiplayerMode* CurrentMode() const;
    const MultiplayerMode* ModeByFlag() const;
    CompetitionType GetCurrentMultiplayerModeCompetitionType() const; // whose rules its race has
    static int GetAverageBikeGearscore(const TeamData* team);         // of its five places

    // The record of an event, none while the player has none. To use one, include its own header.
    template <typename T>
    std::shared_ptr<T> Record(std::string_view section) const {
        return std::dynamic_pointer_cast<T>(FindRecord(section));
    }
    template <typename T = DailyChallengeData>
    std::shared_ptr<T> CurrentDailyChallengeData() const {
        return Record<T>(DAILY_CHALLENGE);
    }
    template <typename T = PackEventData>
    std::shared_ptr<T> CurrentPackEventData() const {
        return Record<T>(PACK_EVENT);
    }
    template <typename T = BikePartsEventData>
    std::shared_ptr<T> CurrentBikePartsEventData() const {
        return Record<T>(BIKE_PARTS_EVENT);
    }
    template <typename T = CompetitionEventData>
    std::shared_ptr<T> CurrentCompetitionEventData(bool secondSlot = false) const {
        return Record<T>(Slot(secondSlot));
    }
    template <typename T = CyclistEventData>
    std::shared_ptr<T> CurrentCyclistEventData() const {
        return Record<T>(CYCLIST_EVENT);
    }
    std::shared_ptr<MultiEventData> GetMultiEventData(TournamentType type) const;
    std::shared_ptr<EventRecord> FindRecord(std::string_view section) const;
    void DropRecord(std::string_view section);
    static std::string_view GetMultiEventSaveKey(TournamentType type);

    // For the event of any section. This begins a record for the event that runs if there is none,
    // or if that of another event holds nothing to claim. Don't call it during a race, which may
    // still win him something. True: the record has changed.
    bool UpdateRecord(std::string_view section);
    void UpdateRecords(); // those that he has
    // A new record for the event that runs, without progress.
    void Refresh(std::string_view section);
    // Whether the event of his record is over; and whether the `minutesUntilClaim` of its mode have
    // passed since.
    bool IsOver(std::string_view section) const;
    bool IsReadyToClaim(std::string_view section) const;
    bool IsClaimable(std::string_view section) const; // ready, and he may have won something
    DateTime EndDate(std::string_view section);
    TimeSpan TimeLeft(std::string_view section);
    // Prepares the next race: its cost, counter, flags, team and opponents. Ride() does this and
    // loads the race's scene. False: there is nothing to ride.
    bool Launch(std::string_view section);

    // An event that was found once stays the running one until it has ended. What is found by the
    // phone's own clock, right after a pause, is not kept: that clock may have been set ahead.
    template <typename Row>
    const Row* FindRunning(const std::vector<Row>& rows, bool remember = true) {
        const DateTime now = Now();
        const auto known = running.find(&rows);
        if (known != running.end())
            if (const Row* row = FindEvent(rows, known->second); row && !(row->EndTime < now))
                return row;
        const Row* found = Kwy::FindRunning(rows, now);
        if (found && remember && ServerTime::IsUpdated())
            running[&rows] = IdOfEvent(*found);
        return found;
    }
    template <typename Row>
    static bool IsAnyRunning(const std::vector<Row>& rows) {
        return Kwy::FindRunning(rows, Now());
    }

    // Weekly events
    const MultiEventStaticData* GetCurrentEvent(TournamentType type);
    bool TournamentIsOngoing(TournamentType type) const;
    void UpdatePlayerEventData(TournamentType type) { Refresh(GetMultiEventSaveKey(type)); }
    bool IsPlayerEventOutdated(TournamentType type) {
        return IsOutdated(GetMultiEventSaveKey(type));
    }
    bool IsPlayerEventOutdatedAndReadyToClaim(TournamentType type) {
        return IsReadyToClaim(GetMultiEventSaveKey(type));
    }
    DateTime TournamentEndDate(TournamentType type) { return EndDate(GetMultiEventSaveKey(type)); }
    TimeSpan TournamentTimeLeft(TournamentType type) {
        return TimeLeft(GetMultiEventSaveKey(type));
    }
    void StartEvent(TournamentType type);
    void ClaimRewardsAndFinish(TournamentType type, Callback<void(bool)> callback);
    void LaunchStage(TournamentType type);
    std::shared_ptr<EtapeStaticData> FindMultiplayerEtapeData(TournamentType type) const;

    // The daily challenge
    const DailyChallengeStaticData* GetCurrentDailyChallenge();
    bool DailyChallengeIsOngoing() const;
    void UpdateDailyChallengeData() { Refresh(DAILY_CHALLENGE); }
    bool IsDailyChallengeOutdated() { return IsOutdated(DAILY_CHALLENGE); }
    bool IsDailyChallengeOutdatedAndReadyToClaim() { return IsReadyToClaim(DAILY_CHALLENGE); }
    DateTime DailyChallengeEndDate() { return EndDate(DAILY_CHALLENGE); }
    TimeSpan DailyChallengeTimeLeft() { return TimeLeft(DAILY_CHALLENGE); }
    void StartDailyChallenge();
    void ClaimDailyChallengeRewardsAndFinish(Callback<void(bool)> callback);
    void LaunchDailyChallenge() { Launch(DAILY_CHALLENGE); }

    // Special events. How they start and what they pay is in their own records.
    const PackEventStaticData* GetCurrentPackEvent(); // those that run now, or none
    const BikePartsEventStaticData* GetCurrentBikePartsEvent();
    const CyclistEventStaticData* GetCurrentCyclistEvent();
    bool IsPackEventOngoing() const;
    bool IsBikePartsEventOngoing() const;
    bool CyclistEventIsOngoing() const;
    void UpdatePlayerPackEventData() { Refresh(PACK_EVENT); }
    bool IsPlayerPackEventOutdated() { return IsOutdated(PACK_EVENT); }
    bool IsPlayerPackEventOutdatedAndReadyToClaim() { return IsReadyToClaim(PACK_EVENT); }
    DateTime PackEventEndDate() { return EndDate(PACK_EVENT); }
    TimeSpan GetPackEventTimeLeft() { return TimeLeft(PACK_EVENT); }
    void LaunchPackEventStage() { Launch(PACK_EVENT); }

    void UpdatePlayerBikePartsEventData() { Refresh(BIKE_PARTS_EVENT); }
    bool IsPlayerBikePartsEventOutdated() { return IsOutdated(BIKE_PARTS_EVENT); }
    bool IsPlayerBikePartsEventOutdatedAndReadyToClaim() {
        return IsReadyToClaim(BIKE_PARTS_EVENT);
    }
    DateTime BikePartsEventEndDate() { return EndDate(BIKE_PARTS_EVENT); }
    TimeSpan GetBikePartsEventTimeLeft() { return TimeLeft(BIKE_PARTS_EVENT); }
    void LaunchBikePartsEventStage() { Launch(BIKE_PARTS_EVENT); }

    const CompetitionEventStaticData* GetCurrentCompetitionEvent(bool secondSlot);
    bool CompetitionEventIsOngoing(bool secondSlot) const;
    void UpdateCompetitionEventData(bool secondSlot) { Refresh(Slot(secondSlot)); }
    bool IsCompetitionEventOutdated(bool secondSlot) { return IsOutdated(Slot(secondSlot)); }
    bool IsCompetitionEventOutdatedAndReadyToClaim(bool secondSlot) {
        return IsReadyToClaim(Slot(secondSlot));
    }
    DateTime CompetitionEventEndDate(bool secondSlot) { return EndDate(Slot(secondSlot)); }
    TimeSpan CompetitionEventTimeLeft(bool secondSlot) { return TimeLeft(Slot(secondSlot)); }
    void LaunchCompetitionEventStage(bool secondSlot) { Launch(Slot(secondSlot)); }

    void UpdateCyclistEventData() { Refresh(CYCLIST_EVENT); }
    bool IsCyclistEventOutdated() { return IsOutdated(CYCLIST_EVENT); }
    DateTime CyclistEventEndDate() { return EndDate(CYCLIST_EVENT); }
    TimeSpan CyclistEventTimeLeft() { return TimeLeft(CYCLIST_EVENT); }
    void LaunchCyclistEventStage() { Launch(CYCLIST_EVENT); }

    void LaunchClanEventStage() { Launch(CLAN_EVENT); }

    // Chooses the team that races: that of the mode, or the player's team of this number. If that
    // one is locked, his first team races.
    void SetSelectedTeam(int selectedTeamId, bool forClanEvent = false);
    // Also seeks the opponents and lets other players meet this team.
    void StartMultiplayerWithCorrectTeam(int selectedTeamId, bool forHeadToHead,
                                         bool forDailyChallenge, bool forClanEvent);
    // The lowest and the highest rating that an opponent may have.
    std::pair<float, float> GetOpponentTeamMinMaxRating(int playerTeamRating) const;
    void GetOpponents(int teamRating, bool forHeadToHead, bool isForDailyChallenge);

    // The points that a gate or a whole stage gives to the best five together.
    static int MaxGainedPointsOnAGate(JerseyType jersey, const EtapeStaticData& stage,
                                      const EtapeGateStaticData& gate, int competitionRawType);
    static int MaxGainedPointsInStage(const std::shared_ptr<EtapeStaticData>& stage,
                                      CompetitionType rules, JerseyType jersey);

    void SaveToProfile(bool now = true); // at once, or with the next batch

    // Results that the backend has not confirmed yet, as multiplayer/Unsent.h keeps them; none
    // while there are none.
    Value Unsent;
    Value PaidGames; // of duels, as multiplayer/PaidGames.h keeps them
    void TakeOver(const Value& otherCopy) override;
    void Loaded() override;

private:
    static DateTime Now();
    bool IsOutdated(std::string_view section); // a missing record begins with this question
    std::optional<std::pair<DateTime, DateTime>> DatesOf(std::string_view section) const;
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    std::map<std::string, std::shared_ptr<EventRecord>, std::less<>> records; // by section
    Value unknown; // sections of modes that this version of the game lacks
    std::map<const void*, std::string> running; // by list of events: which one was found running
};

MultiplayerStateData& MultiplayerState(); // that of the current player

} // namespace Kwy
