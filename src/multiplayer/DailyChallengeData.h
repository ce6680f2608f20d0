#pragma once

#include "data/BikePartItemReward.h"
#include "data/EventTables.h"
#include "multiplayer/ContestRecord.h"
#include "multiplayer/EventBoard.h"
#include "multiplayer/EventRecordOf.h"

#include <vector>

namespace Kwy {

// The player's part in the challenge of a day: a few short races, whose ranking counts victories.
class DailyChallengeData : public EventRecordOf<DailyChallengeStaticData, ContestRecord> {
public:
    static constexpr const char* LEADERBOARD_NAME = "LB_DAILY_CHALLENGE";
    static constexpr const char* STAFF_BENEFIT = "benefit_s_staff_manager_rewards_final_sprint";

    EventBoard Board{LEADERBOARD_NAME}; // of victories
    bool IsStarted = false;             // the player has opened it
    int Participations = 0, ParticipationRewardsClaimed = 0;
    std::vector<BikePartItemReward> SelectedBikeRewards; // random ones for his place, drawn once

    int Rank() const { return Board.Rank(); }
    int Score() const { return Board.Value(); }

    void Init(const DailyChallengeStaticData* row) override;
    void StartChallenge() { IsStarted = true; }
    bool CanLaunchStage() const;
    void CountStage(int races);

    void FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                   ErrorCallback errorCallback = {}) override;
    void SubmitScores(int achieved); // 1 for a victory
    void SubmitZeroScores();

    const PrizeReward* RewardDataForRank(int rank) const;
    void SelectBikeRewards(int rank);
    std::uint32_t GetMyCurrencyReward(const std::string& item); // for his present place
    // The next reward for a number of races that he has reached and not claimed; none if there is
    // none.
    const ParticipationReward* GetParticipationRewardToClaim() const;
    bool IsThereAnythingToClaim() const; // for his place in the ranking
    // The caller must remove the record in the same frame. Answers false if his place earns
    // nothing.
    void ClaimRewardsAndFinish(Callback<void(bool)> callback);
    void ClaimParticipationReward() override;

    bool MayHaveWon() const override { return Participations > 0; }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<DailyChallengeStaticData>& Rows() const override;
};

} // namespace Kwy
