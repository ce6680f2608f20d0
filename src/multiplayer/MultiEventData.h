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
TournamentType GetNext(TournamentType type); // the kinds of weekly races, over and over
std::string NameOf(TournamentType type);
} // namespace TournamentTypeHelpers

// The first tier that holds a rank; none for a rank that earns nothing.
template <std::size_t COUNT>
const PrizeReward* FindTier(const std::array<PrizeReward, COUNT>& tiers, int rank) {
    for (const PrizeReward& tier : tiers)
        if (tier.HighThreshold <= rank && rank <= tier.LowThreshold)
            return &tier;
    return nullptr;
}

// Steps for races ridden, which events and challenges pay in their order.
namespace ParticipationSteps {

using Steps = std::array<ParticipationReward, 3>;

// How many are paid after a claim now: up to the highest one that is reached.
int Reached(const Steps& steps, int participations, int claimed);
ItemsCollection Due(const Steps& steps, int participations, int claimed); // what that pays
// Pays all steps that are reached and not claimed yet, and counts them as claimed. `event` names
// mode and event, so that each step is paid once for ever.
void Claim(const Steps& steps, int participations, int& claimed, const std::string& event,
           const std::string& analyticsName);

} // namespace ParticipationSteps

// What a place on a board pays: coins rise with the camp's shop and staff.
ItemsCollection WithCampBonus(const ItemsCollection& reward, const std::string& staffBenefit);

constexpr JerseyType CONTEST_JERSEYS[] = {JerseyType::TIME_RANKING_JERSEY,
                                          JerseyType::SPRINT_RANKING_JERSEY,
                                          JerseyType::MOUNTAIN_RANKING_JERSEY};

// The player's part in a weekly event: one stage, three boards, one for each jersey.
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
    void CountStage(int races); // never beyond the most that the event allows

    void FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                   ErrorCallback errorCallback = {}) override;
    bool WereAllRead() const;

    void SubmitScores(int yellowScore, int greenScore, int polkaScore);
    void SubmitZeroScores();
    // Ends the event for a player who has all points that it can give.
    void CheckExploitPossibility(int points, JerseyType jersey);

    const std::array<PrizeReward, 3>* RewardsOf(JerseyType jersey) const;
    // For his places as last read.
    const PrizeReward* TierWon(JerseyType jersey); // none: that place earns nothing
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
    // The record must go in the same frame. Answers false where his places earn nothing.
    void ClaimRewardsAndFinish(Callback<void(bool)> callback);
    void ClaimParticipationReward() override;

    bool IsUntouched() const override { return StageParticipations == 0; }
    bool InitForRunningEvent(MultiplayerStateData& state) override;
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<MultiEventStaticData>& Rows() const override;

private:
    std::string PaymentName() const; // events of two kinds may have one id
    std::uint32_t GetMyJerseyReward(JerseyType jersey, const std::string& item);
};

} // namespace Kwy
