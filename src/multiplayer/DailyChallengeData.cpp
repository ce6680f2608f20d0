#include "multiplayer/DailyChallengeData.h"

#include "base/Log.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneManager.h"
#include "player/GainReports.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "rewards/RewardsService.h"
#include "runtime/Coroutiner.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr int MOST_BIKE_REWARDS = 1000;

const std::vector<DailyChallengeStaticData>& DailyChallengeData::Rows() const {
    return GameDataManager::Instance().DailyChallengesStaticDataList;
}

void DailyChallengeData::Init(const DailyChallengeStaticData* row) {
    if (!row)
        Log::Error("Daily challenge static data is null! This should never be the case!");
    const std::string before = std::exchange(eventId, row ? row->ChallengeID : "");
    if (before != eventId) {
        Board.Forget();
        SelectedBikeRewards.clear();
    }
    IsStarted = false;
    Participations = ParticipationRewardsClaimed = 0;
}

bool DailyChallengeData::CanLaunchStage() const {
    const DailyChallengeStaticData* challenge = StaticData();
    return challenge && (Participations < challenge->MaxParticipations ||
                         *DailyChallengeTutorialScenario::TutorialStarted);
}

void DailyChallengeData::CountStage(int races) {
    if (races < 0 || CanLaunchStage())
        Participations = std::max(0, Participations + races);
}

// --- The board

static Task Fetch(std::shared_ptr<DailyChallengeData> challenge, bool final, Callback<> callback,
                  ErrorCallback errorCallback) {
    std::string name = challenge->Board.Name;
    if (const DailyChallengeStaticData* row = challenge->StaticData(); final && row)
        name = OrbituneManager::GetLeaderBoardNameFromDates(row->StartTime, row->EndTime, name);
    co_await challenge->Board.FetchLeaderboard(name, errorCallback);
    co_await challenge->Board.FetchScore();
    // He has won as many races as there are, so he has ridden all of them.
    if (const DailyChallengeStaticData* row = challenge->StaticData();
        row && challenge->Score() > 0 && challenge->Score() >= row->MaxParticipations)
        challenge->Participations = row->MaxParticipations;
    callback();
}

void DailyChallengeData::FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                                   ErrorCallback errorCallback) {
    if (!final && IsOver())
        callback();
    else
        Coroutiner::StartCoroutine(
            Fetch(std::static_pointer_cast<DailyChallengeData>(shared_from_this()), final, callback,
                  errorCallback));
}

void DailyChallengeData::SubmitScores(int achieved) {
    const DailyChallengeStaticData* challenge = StaticData();
    if (!challenge || IsOver())
        return;
    Board.Submit(achieved, challenge->StartTime, challenge->EndTime);
    Unsent::Send();
}

void DailyChallengeData::SubmitZeroScores() {
    if (!IsOver())
        Board.SubmitZero();
}

// --- Rewards

const PrizeReward* DailyChallengeData::RewardDataForRank(int rank) const {
    const DailyChallengeStaticData* challenge = StaticData();
    return challenge ? FindTier(challenge->Rewards, rank) : nullptr;
}

void DailyChallengeData::SelectBikeRewards(int rank) {
    const PrizeReward* tier = RewardDataForRank(rank);
    if (SelectedBikeRewards.empty() && tier && tier->bikeRewardsCountOverride > 0)
        SelectedBikeRewards = BikeManager::RandomizeBikePartRewards(
            {.totalCountToGive = tier->bikeRewardsCountOverride,
             .maximumAllowedAmountOfDifferentTypes = 3});
}

std::uint32_t DailyChallengeData::GetMyCurrencyReward(const std::string& item) {
    SelectBikeRewards(Rank());
    const PrizeReward* tier = RewardDataForRank(Rank());
    return tier ? tier->reward.ValueOr(item, 0) : 0;
}

const ParticipationReward* DailyChallengeData::GetParticipationRewardToClaim() const {
    const DailyChallengeStaticData* challenge = StaticData();
    const int next = ParticipationRewardsClaimed;
    return challenge && next < int(challenge->ParticipationRewards.size()) &&
                   ParticipationSteps::Reached(challenge->ParticipationRewards, Participations,
                                               next) > next
               ? &challenge->ParticipationRewards[std::size_t(next)]
               : nullptr;
}

bool DailyChallengeData::IsThereAnythingToClaim() const {
    const PrizeReward* tier = RewardDataForRank(Rank());
    return tier && (!tier->reward.Empty() || tier->bikeRewardsCountOverride > 0);
}

void DailyChallengeData::ClaimRewardsAndFinish(Callback<void(bool)> callback) {
    ClaimParticipationReward(); // also pays what he has reached and not claimed
    SelectBikeRewards(Rank());
    const PrizeReward* tier = RewardDataForRank(Rank());
    const ItemsCollection rewards =
        tier ? WithCampBonus(tier->reward, STAFF_BENEFIT) : ItemsCollection();
    ReportGained(rewards, "DailyChallengeMainReward");
    const std::vector<BikePartItemReward> parts = SelectedBikeRewards;
    const ItemsCollection all = BikeManager::ParseBikeRewardsToItemsCollection(parts, rewards);
    if (all.Empty()) {
        callback(false);
        return;
    }
    Player::Owe({"DailyChallenge_" + eventId, all},
                OrbituneManager::Instance().Bind([callback, parts](Player::Payment payment) {
                    if (payment == Player::Payment::ARRIVED && !parts.empty()) {
                        ReportPartsOwned(parts);
                        ServiceLocator::Instance().Rewards->SendSourceBikePartsAnalytics(
                            parts, "DailyChallenge", false);
                    }
                    callback(payment == Player::Payment::ARRIVED ||
                             payment == Player::Payment::CAME_BEFORE);
                }));
}

void DailyChallengeData::ClaimParticipationReward() {
    if (const DailyChallengeStaticData* challenge = StaticData())
        ParticipationSteps::Claim(challenge->ParticipationRewards, Participations,
                                  ParticipationRewardsClaimed, "DailyChallenge_" + eventId,
                                  "DailyChallengeParticipationReward");
}

// --- Saving

Value DailyChallengeData::Save(bool nested) const {
    Value object = Value::Object({{"ID", eventId},
                                  {"s", IsStarted ? "True" : "False"},
                                  {"played", std::to_string(Participations)},
                                  {"claim", std::to_string(ParticipationRewardsClaimed)}});
    int index = 0;
    for (const BikePartItemReward& part : SelectedBikeRewards)
        object.Set(fmt::format("bp_{}", index++),
                   Player::InnerRecord(part.SaveToJsonObject(), nested));
    return object;
}

void DailyChallengeData::Load(const Value& object) {
    if (!object.IsObject())
        return;
    if (const Value* id = object.Find("ID"))
        eventId = id->ToText();
    if (const Value* started = object.Find("s"))
        IsStarted = started->ToBool();
    if (const Value* played = object.Find("played"))
        Participations = played->ToInt();
    if (const Value* claimed = object.Find("claim"))
        ParticipationRewardsClaimed = claimed->ToInt();
    SelectedBikeRewards.clear();
    for (int index = 0; index < MOST_BIKE_REWARDS; ++index) {
        const Value* part = object.Find(fmt::format("bp_{}", index));
        if (!part)
            break;
        SelectedBikeRewards.emplace_back().LoadFromJsonObject(Player::ReadInnerRecord(*part));
    }
}

} // namespace Kwy
