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

const ClanEventStaticData* FindClanEvent(const std::string& id); // none for an unknown id
const ClanEventStaticData* RunningEventOfCalendar(); // even if the clan's data does not have it yet
std::vector<PackRewardStaticData> TiersOf(const ClanEventStaticData& event); // in rising order

// The points of the player and of his clan in one event.
struct ClanEventData {
    std::string EventID;
    int PointsAcquiredThisEvent = 0, CurrentPointsThisEventWholeClan = 0;
    bool RewardClaimed = false;
    bool JoinedClanAfterEventStarted = false; // he takes part in the next event, not in this one

    // The clan's points when the player last saw them. From there the bar of its packs fills.
    static inline const PerRun<int> PreviousPointsThisEventWholeClan;

    const ClanEventStaticData* StaticData() const { return FindClanEvent(EventID); }
    DateTime EndTime() const; // long ago for an event that the tables don't have
    void AddPoints(int points);
    int GetReachedPackIndex() const; // 1 to 4, 0 before the first one
    std::string GetReachedPackName() const;
};

// A finished race for the clan, until the player has claimed its rewards.
struct ClanEventResult {
    std::string EventID;
    std::string Order; // the name of the order that pays it
    int Stage = 0;     // from 0
    bool Won = false;
    std::vector<int> Riders = {};
    int Factor = 1; // multiplies money and parts; more than 1 after a video
};

// The player's own progress in the running event. Only his own game reads it.
class ClanEventDataPlayer : public Player::StateRecord {
public:
    static constexpr std::size_t RIDERS_IN_A_TEAM = Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;
    static ClanEventDataPlayer& Current();

    std::string EventID; // empty without an event
    int Wins = 0;        // in a row, with this team
    int Attempts = 0;    // teams used today
    bool LastRaceWon = false;
    std::vector<int> AssignedCyclistsIds, UsedCyclistsIds; // used ones can't be picked again today
    std::vector<int> CurrentlySelectedTeamCyclistsIds;     // the team of five
    int UsedCyclistsDayOfYearToReset = 0;
    std::optional<ClanEventResult> Result; // not claimed yet

    static int GetMaxAttemptsCount();
    bool IsPlayPossible() const { return Attempts < GetMaxAttemptsCount(); }
    bool HasTeam() const { return CurrentlySelectedTeamCyclistsIds.size() >= RIDERS_IN_A_TEAM; }
    bool AreCyclistsAvailable() const;
    int GetClanEventEtapeIndex() const; // the index of the next stage; 0 without an event
    const ClanEventsStageConfigStaticData* NextStage() const;

    void SetCyclistsAssigned(const std::vector<int>& ids);
    void SetCyclistsUsed(const std::vector<int>& ids); // a new team, which takes an attempt
    void GiveBackTeam();                               // if its first race never began
    void AchievedScore(int bestStageRank); // called at the end of a race; rank 1 has won
    void Begin(const std::string& eventId);
    void ResetDaily(); // on a new day all riders can ride again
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
    static void LoadWith(const Profiles& members); // reads them again and merges the members'

    // The running event, or the last one. With `endPreviousIfNeeded` a new event replaces a last
    // one that is over.
    ClanEventData* GetCurrentClanEvent(bool endPreviousIfNeeded);
    ClanEventData* RunningEvent();
    ClanEventData* Find(const std::string& eventId);
    ClanEventData* GetClanEventWhereThereIsSomethingToClaim();
    void AddUp(const Profiles& members); // sums up the points of all members
    void SaveAll(bool push);             // saves the player's own record, too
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
