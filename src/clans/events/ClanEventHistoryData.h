#pragma once // open to all folders

#include "backend/model/Profile.h"
#include "base/Dates.h"
#include "base/PerRun.h"
#include "player/StateRecord.h"
#include "runtime/Globals.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

struct ClanEventStaticData;
struct ClanEventsStageConfigStaticData;
struct PackRewardStaticData;

const ClanEventStaticData* FindClanEvent(const std::string& id); // none for an unknown one
const ClanEventStaticData* RunningEventOfCalendar();             // known to the clan or not
std::vector<PackRewardStaticData> TiersOf(const ClanEventStaticData& event); // the lowest first

// What the player has done for his clan in one event, and what the clan has together.
struct ClanEventData {
    std::string EventID;
    int PointsAcquiredThisEvent = 0, CurrentPointsThisEventWholeClan = 0;
    bool RewardClaimed = false;
    bool JoinedClanAfterEventStarted = false; // he takes part from the next one on

    // What the player has seen of the clan's points; the bar of its packs fills from there.
    static inline const PerRun<int> PreviousPointsThisEventWholeClan;

    const ClanEventStaticData* StaticData() const { return FindClanEvent(EventID); }
    DateTime EndTime() const; // long ago for one that this game's tables don't know
    void AddPoints(int points);
    int GetReachedPackIndex() const; // 1 to 4, 0 before the first one
    std::string GetReachedPackName() const;
};

// A race that was ridden for the clan, from its end until the player has taken what it brought.
struct ClanEventResult {
    std::string EventID;
    std::string Order; // names its payment
    int Stage = 0;     // from 0
    bool Won = false;
    std::vector<int> Riders = {};
    int Factor = 1; // of what it pays, more after a video
};

// How far the player himself has come in the event that runs. Only he reads it.
class ClanEventDataPlayer : public Player::StateRecord {
public:
    static constexpr std::size_t RIDERS_IN_A_TEAM = Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;
    static ClanEventDataPlayer& Current();

    std::string EventID; // empty without an event
    int Wins = 0;        // in a row, with this team
    int Attempts = 0;    // teams used today
    bool LastRaceWon = false;
    std::vector<int> AssignedCyclistsIds, UsedCyclistsIds; // the latter rest until tomorrow
    std::vector<int> CurrentlySelectedTeamCyclistsIds;     // the five who ride
    int UsedCyclistsDayOfYearToReset = 0;
    std::optional<ClanEventResult> Result; // still to be shown

    static int GetMaxAttemptsCount();
    bool IsPlayPossible() const { return Attempts < GetMaxAttemptsCount(); }
    bool HasTeam() const { return CurrentlySelectedTeamCyclistsIds.size() >= RIDERS_IN_A_TEAM; }
    bool AreCyclistsAvailable() const;
    int GetClanEventEtapeIndex() const; // of the next race; 0 without an event
    const ClanEventsStageConfigStaticData* NextStage() const;

    void SetCyclistsAssigned(const std::vector<int>& ids);
    void SetCyclistsUsed(const std::vector<int>& ids); // a new team, which takes an attempt
    void GiveBackTeam();                               // whose first race never began
    void AchievedScore(int bestStageRank);             // a race is over; 1 for its winner
    void Begin(const std::string& eventId);
    void ResetDaily(); // on a new day all riders are rested
    void Reset();

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
};

// The events of the player's clan. As with its goals, each member keeps a copy.
class ClanEventHistoryData : public Player::StateRecord {
public:
    using Profiles = std::vector<Larkvane::Orbitune::Entities::Profile>;

    static ClanEventHistoryData& Current();
    static void LoadWith(const Profiles& members); // again, with what the members have

    // The one that runs, or else the last one; with `endPreviousIfNeeded` a new one instead.
    ClanEventData* GetCurrentClanEvent(bool endPreviousIfNeeded);
    ClanEventData* RunningEvent();
    ClanEventData* Find(const std::string& eventId);
    ClanEventData* GetClanEventWhereThereIsSomethingToClaim();
    void AddUp(const Profiles& members); // the points of the whole clan
    void SaveAll(bool push);             // with the player's own record
    void Reset();

    std::vector<ClanEventData> History;
    DateTime LastUpdateTime;

private:
    ClanEventData* SelectNewEvent();
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    void Merge(const Profiles& members);
    void AddUp(std::vector<ClanEventHistoryData> copies);
};

} // namespace Kwy
