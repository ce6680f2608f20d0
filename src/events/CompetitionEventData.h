#pragma once

#include "data/EventTables.h"
#include "multiplayer/EventBoard.h"
#include "multiplayer/EventRecordOf.h"

#include <string>
#include <vector>

namespace Kwy {

// A stage of a cup, and where it stands.
struct CupNow {
    const CompetitionEventStaticData* stage;
    // He can ride it; the cup has ended, and the results of all players are still arriving; or its
    // rewards can be claimed.
    enum Phase { RUNNING, COUNTING, OVER } phase;
    TimeSpan left; // of this phase; 0 once it is over
};
// The stage that a slot offers: the one that runs, or else the last one, if he has opened it.
std::optional<CupNow> FindCup(bool secondSlot);

// The player's part in one stage of a cup. Stages that share their rankings belong to one cup. The
// rankings add up all of its stages, while the goal, a number of victories, begins again with each
// stage. Cups take turns in two slots, so that the last one can still be claimed while the next one
// runs.
class CompetitionEventData : public EventRecordOf<CompetitionEventStaticData> {
public:
    explicit CompetitionEventData(bool isForSecondSlot = false)
        : IsForSecondSlot(isForSecondSlot) {}

    const bool IsForSecondSlot;
    EventBoard Yellow, Green, Polka; // victories, sprint and mountain points
    EventBoard& BoardOf(JerseyType jersey);
    bool IsStarted = false; // the player has opened it
    int StageVictoriesForDailyGoal = 0;
    int StageVictoriesRewardsClaimed = 0; // how many of the goal's three rewards he has claimed

    void Init(const CompetitionEventStaticData* row) override;
    std::string_view Section() const;

    // Reads the rankings and the player's entries, one after the other. `callback` is called after
    // the last answer, also after a failure, which goes to `errorCallback`.
    void FetchCurrentLeaderboardsAndRanks(Callback<> callback, ErrorCallback errorCallback = {});
    // Reads only the rankings.
    void FetchLeaderboardsFromStaticData(Callback<> callback, ErrorCallback errorCallback = {});
    bool WereAllRead() const;
    void SubmitScores(int yellowPoints, int greenPoints, int polkaPoints);
    void SubmitZeroScores(); // creates entries without points where the backend has none
    bool WasLastRaceTooLate() const { return wasLastRaceTooLate; } // its stage had ended before
    // By rank, six at most: the first three and those around the player.
    void GetNeededScores(JerseyType jersey, Callback<void(std::vector<EventBoard::Score>)> callback,
                         ErrorCallback errorCallback);

    // The reward that this player gets for a place.
    std::optional<PrizeReward> GetRewardsForJersey(int rank, JerseyType jersey) const;
    CyclistPtr GetCyclistRewardForRank(int rank, JerseyType jersey) const;
    DateTime EndOfCompetition() const;              // the end of the cup's last stage
    bool IsThisLastEventOfWholeCompetition() const; // the cup's last stage has ended
    std::optional<CupNow> Now() const;              // none if the tables no longer have the stage
    bool ArePlacesFinal() const; // the cup is over, and the results of all players have arrived
    // It is over and has nothing left to claim, while the cup goes on with its next stage.
    bool IsDone() const;
    bool AreThereWholeCompetitionRewardsToClaim() const;
    // Owes the rewards for his places and the unclaimed part of the goal, and removes the record in
    // the same frame. Returns all that it owes. After the last stage it does nothing, and answers
    // false, until all three places are known.
    ItemsCollection ClaimRewardsAndFinish(Callback<void(bool)> callback);

    int GetDailyGoalRewardsToClaimIndex() const; // the last reward he can claim; -1 for none
    bool AreThereDailyGoalRewardsToClaim() const { return GetDailyGoalRewardsToClaimIndex() >= 0; }
    // Owes all rewards that he has reached, and returns them.
    ItemsCollection ClaimParticipationReward(Callback<> callback);

    // A stage that has not begun is one that he opened by the phone's wrong clock.
    bool MayHaveWon() const override {
        return IsStarted && (StageVictoriesForDailyGoal > 0 || !IsComing());
    }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    static constexpr const char* REWARD_SOURCE = "CompetitionEvent";

protected:
    const std::vector<CompetitionEventStaticData>& Rows() const override;

private:
    Task Fetch(bool withEntries, Callback<> callback, ErrorCallback errorCallback);
    ItemsCollection GetJerseyRewards() const; // each call draws new random parts
    void ReportJerseyRewards(const ItemsCollection& items) const;

    bool wasLastRaceTooLate = false;
};

// The first three of `top`, then those around the player, then more of the top.
std::vector<EventBoard::Score> MergeScores(const std::vector<EventBoard::Score>& top,
                                           const std::vector<EventBoard::Score>& around);

} // namespace Kwy
