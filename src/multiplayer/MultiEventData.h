#pragma once

#include "data/EventTables.h"
#include "engine/Wiring.h"
#include "multiplayer/ContestRecord.h"
#include "multiplayer/EventBoard.h"
#include "multiplayer/EventRecordOf.h"

#include <array>

namespace Kwy {

template <>
struct EnumNames<TournamentType> {
    static constexpr std::pair<std::string_view, TournamentType> ALL[] = {
        {"STANDARD", TournamentType::STANDARD},
        {"BRONZE_ONLY", TournamentType::BRONZE_ONLY},
        {"SILVER_ONLY", TournamentType::SILVER_ONLY},
        {"GOLD_ONLY", TournamentType::GOLD_ONLY},
        {"ONE_DAY_EVENT", TournamentType::ONE_DAY_EVENT}};
};

namespace TournamentTypeHelpers {
TournamentType GetNext(TournamentType type); // the types of weekly races, in a circle
std::string NameOf(TournamentType type);
} // namespace TournamentTypeHelpers

// The first tier that includes a rank; none if the rank earns nothing.
template <std::size_t COUNT>
const PrizeReward* FindTier(const std::array<PrizeReward, COUNT>& tiers, int rank) {
    for (const PrizeReward& tier : tiers)
        if (tier.HighThreshold <= rank && rank <= tier.LowThreshold)
            return &tier;
    return nullptr;
}

// Rewards for numbers of races. Events and challenges pay them in their order.
namespace ParticipationSteps {

using Steps = std::array<ParticipationReward, 3>;

// How many would be paid in total after a claim now.
int Reached(const Steps& steps, int participations, int claimed);
ItemsCollection Due(const Steps& steps, int participations, int claimed); // what that claim pays
// Pays all rewards that are reached and not claimed yet, and counts them as claimed. `event` names
// mode and event, so that no reward can ever be paid twice.
void Claim(const Steps& steps, int participations, int& claimed, const std::string& event,
           const std::string& analyticsName);

} // namespace ParticipationSteps

// The reward for a place in a ranking: the camp's fan shop and staff raise the coins.
ItemsCollection WithCampBonus(const ItemsCollection& reward, const std::string& staffBenefit);

constexpr JerseyType CONTEST_JERSEYS[] = {JerseyType::TIME_RANKING_JERSEY,
                                          JerseyType::SPRINT_RANKING_JERSEY,
                                          JerseyType::MOUNTAIN_RANKING_JERSEY};

// The player's part in a weekly event: one stage with three rankings, one for each jersey.
class MultiEventData : public EventRecordOf<MultiEventStaticData, ContestRecord> {
public:
    static constexpr const char* EXTRA_TECH_REWARD_KEY = "benefit_s_staff_manager_rewards_events";

    explicit MultiEventData(Kwy::TournamentType type = Kwy::TournamentType::STANDARD);

    Kwy::TournamentType TournamentType;
    EventBoard Yellow, Green, Polka; // victories, sprint and mountain points
    EventBoard& BoardOf(JerseyType jersey);
    bool IsStarted = false; // the player has opened it
    int StageParticipations = 0, ParticipationRewardsClaimed = 0;

    void Init(const MultiEventStaticData* row) override;
    void StartEvent() { IsStarted = true; }
    bool CanLaunchStage() const;
    void CountStage(int races); // stops at the most races that the event allows

    void FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                   ErrorCallback errorCallback = {}) override;
    bool WereAllRead() const;

    void SubmitScores(int yellowScore, int greenScore, int polkaScore);
    void SubmitZeroScores();
    // Ends the event for a player who has all points that it can give.
    void CheckExploitPossibility(int points, JerseyType jersey);

    const std::array<PrizeReward, 3>* RewardsOf(JerseyType jersey) const;
    // For his places when they were last read.
    const PrizeReward* TierWon(JerseyType jersey); // none if the place earns nothing
    ItemsCollection GetJerseyRewards();
    std::uint32_t GetMyYellowJerseyCurrencyReward(const std::string& item) {
        return GetMyJerseyReward(JerseyType::TIME_RANKING_JERSEY, item);
    }
    std::uint32_t GetMyGreenJerseyCurrencyReward(const std::string& item) {
        return GetMyJerseyReward(JerseyType::SPRINT_RANKING_JERSEY, item);
    }
    std::uint32_t GetMyPolkaJerseyCurrencyReward(const std::string& item) {
        return GetMyJerseyReward(JerseyType::MOUNTAIN_RANKING_JERSEY, item);
    }
    // The caller must remove the record in the same frame. Answers false if his places earn
    // nothing.
    void ClaimRewardsAndFinish(Callback<void(bool)> callback);
    void ClaimParticipationReward() override;

    bool MayHaveWon() const override { return StageParticipations > 0; }
    bool InitForRunningEvent(MultiplayerStateData& state) override;
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<MultiEventStaticData>& Rows() const override;

private:
    std::string PaymentName() const; // with the type, since events of two types may share an id
    std::uint32_t GetMyJerseyReward(JerseyType jersey, const std::string& item);
};

} // namespace Kwy
