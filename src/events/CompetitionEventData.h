#pragma once

#include "data/EventTables.h"
#include "multiplayer/EventBoard.h"
#include "multiplayer/EventRecordOf.h"

#include <string>
#include <vector>

namespace Kwy {

// The player's part in one stage of a cup. All stages that share their boards are one cup: its
// rankings add up all stages, while the goal of so many victories begins again with each. Two cups
// run side by side, each in its slot.
class CompetitionEventData : public EventRecordOf<CompetitionEventStaticData> {
public:
    explicit CompetitionEventData(bool isForSecondSlot = false)
        : IsForSecondSlot(isForSecondSlot) {}

    const bool IsForSecondSlot;
    EventBoard Yellow, Green, Polka; // victories, sprint and mountain points
    EventBoard& BoardOf(JerseyType jersey);
    bool IsStarted = false; // the player has opened it
    int StageVictoriesForDailyGoal = 0;
    int StageVictoriesRewardsClaimed = 0; // of the goal's three rewards, from the first on

    void Init(const CompetitionEventStaticData* row) override;
    std::string_view Section() const;

    // Boards and the player's entries, one after the other. `callback` follows the last answer,
    // also after a failure, which goes to `errorCallback`.
    void FetchCurrentLeaderboardsAndRanks(Callback<> callback, ErrorCallback errorCallback = {});
    // The boards alone.
    void FetchLeaderboardsFromStaticData(Callback<> callback, ErrorCallback errorCallback = {});
    bool WereAllRead() const;
    void SubmitScores(int yellowPoints, int greenPoints, int polkaPoints);
    void SubmitZeroScores(); // where the backend has no entry of his
    bool WasLastRaceTooLate() const { return wasLastRaceTooLate; } // for its stage
    // The first three and those around the player, six at most, by rank.
    void GetNeededScores(JerseyType jersey, Callback<void(std::vector<EventBoard::Score>)> callback,
                         ErrorCallback errorCallback);

    // What a place is worth to this player.
    std::optional<PrizeReward> GetRewardsForJersey(int rank, JerseyType jersey) const;
    CyclistPtr GetCyclistRewardForRank(int rank, JerseyType jersey) const;
    DateTime EndOfCompetition() const;              // of its last stage
    bool IsThisLastEventOfWholeCompetition() const; // nothing of the cup is still to be ridden
    bool AreThereWholeCompetitionRewardsToClaim() const;
    // Owes what his places have won and what is left of the goal, and gives up the record in the
    // same frame. Not before all three places are known, or a cup would pay nothing.
    void ClaimRewardsAndFinish(Callback<void(bool)> callback);

    int GetDailyGoalRewardsToClaimIndex() const; // of the last that is reached and due; -1 for none
    bool AreThereDailyGoalRewardsToClaim() const { return GetDailyGoalRewardsToClaimIndex() >= 0; }
    void ClaimParticipationReward(Callback<> callback); // all that are due

    bool IsUntouched() const override { return !IsStarted; }
    bool EndsUnclaimed() override { return !IsStarted; }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    static constexpr const char* REWARD_SOURCE = "CompetitionEvent";

protected:
    const std::vector<CompetitionEventStaticData>& Rows() const override;

private:
    Task Fetch(bool withEntries, Callback<> callback, ErrorCallback errorCallback);
    ItemsCollection GetJerseyRewards() const; // drawn again at each call
    void ReportJerseyRewards(const ItemsCollection& items) const;

    bool wasLastRaceTooLate = false;
};

// The first three of `top`, then those around the player, then more of the top.
std::vector<EventBoard::Score> MergeScores(const std::vector<EventBoard::Score>& top,
                                           const std::vector<EventBoard::Score>& around);

} // namespace Kwy
