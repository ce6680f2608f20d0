#include "multiplayer/MultiEventData.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneManager.h"
#include "player/CampBenefits.h"
#include "player/GainReports.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "runtime/Coroutiner.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

std::string BoardName(TournamentType type, const std::string& colour) {
    const char* kind = type == TournamentType::BRONZE_ONLY     ? "BRONZE"
                       : type == TournamentType::SILVER_ONLY   ? "SILVER"
                       : type == TournamentType::GOLD_ONLY     ? "GOLD"
                       : type == TournamentType::ONE_DAY_EVENT ? "ONE_DAY"
                                                               : "WEEKLY";
    return fmt::format("LB_{}_EVENT_{}", kind, colour);
}

} // namespace

// --- Rewards

ItemsCollection WithCampBonus(const ItemsCollection& reward, const std::string& staffBenefit) {
    const float market = Neighbours::CampInfluence("march_shop", 1);
    const float bonus = GetBenefitEffectAsFloat(staffBenefit);
    ItemsCollection raised;
    for (const auto& [label, amount] : reward)
        if (!label.empty())
            raised[label] = label == Globals::SOFT_KEY
                                ? CeilAmount(market, amount) + CeilAmount(bonus, amount)
                                : amount;
    return raised;
}

int ParticipationSteps::Reached(const Steps& steps, int participations, int claimed) {
    int reached = claimed;
    for (int step = 0; step < int(steps.size()); ++step)
        if (claimed <= step && participations >= steps[std::size_t(step)].participationsNeeded)
            reached = step + 1;
    return reached;
}

ItemsCollection ParticipationSteps::Due(const Steps& steps, int participations, int claimed) {
    ItemsCollection due;
    for (int step = claimed; step < Reached(steps, participations, claimed); ++step)
        AddItemsToItemCollection(due, steps[std::size_t(step)].reward);
    return due;
}

// Each reward has a payment of its own, since two phones may claim different numbers of them at
// once.
void ParticipationSteps::Claim(const Steps& steps, int participations, int& claimed,
                               const std::string& event, const std::string& analyticsName) {
    const int reached = Reached(steps, participations, claimed);
    if (reached == claimed)
        return;
    for (int step = claimed; step < reached; ++step) {
        const ItemsCollection& reward = steps[std::size_t(step)].reward;
        Player::Owe(
            {fmt::format("{}_Step{}", event, step + 1), reward},
            OrbituneManager::Instance().Bind([](Player::Payment) { Neighbours::RefreshTopBar(); }));
        ReportGained(reward, analyticsName);
    }
    claimed = reached;
    MultiplayerState().SaveToProfile();
}

// --- The event

MultiEventData::MultiEventData(Kwy::TournamentType type)
    : TournamentType(type), Yellow(BoardName(type, "YELLOW")), Green(BoardName(type, "GREEN")),
      Polka(BoardName(type, "POLKA")) {}

EventBoard& MultiEventData::BoardOf(JerseyType jersey) {
    return jersey == JerseyType::SPRINT_RANKING_JERSEY     ? Green
           : jersey == JerseyType::MOUNTAIN_RANKING_JERSEY ? Polka
                                                           : Yellow;
}

const std::vector<MultiEventStaticData>& MultiEventData::Rows() const {
    const GameDataManager& data = GameDataManager::Instance();
    return TournamentType == Kwy::TournamentType::ONE_DAY_EVENT ? data.OneDayEventsStaticDataList
                                                                : data.WeeklyEventStaticDataList;
}

bool MultiEventData::InitForRunningEvent(MultiplayerStateData& state) {
    const MultiEventStaticData* running = state.GetCurrentEvent(TournamentType);
    if (running)
        Init(running);
    return running;
}

void MultiEventData::Init(const MultiEventStaticData* row) {
    if (!row)
        Log::Error("Weekly event static data is null! This should never be the case!");
    const std::string before = std::exchange(eventId, row ? row->EventID : "");
    if (before != eventId)
        for (const JerseyType jersey : CONTEST_JERSEYS)
            BoardOf(jersey).Forget();
    IsStarted = false;
    StageParticipations = ParticipationRewardsClaimed = 0;
}

bool MultiEventData::CanLaunchStage() const {
    const MultiEventStaticData* event = StaticData();
    return event && StageParticipations < event->MaxStageParticipations;
}

void MultiEventData::CountStage(int races) {
    const MultiEventStaticData* event = StaticData();
    StageParticipations = std::clamp(
        StageParticipations + races, 0,
        event ? std::max(event->MaxStageParticipations, StageParticipations) : StageParticipations);
}

// --- Rankings

static Task Fetch(std::shared_ptr<MultiEventData> event, bool final, Callback<> callback,
                  ErrorCallback errorCallback) {
    for (const JerseyType jersey : CONTEST_JERSEYS) {
        EventBoard& board = event->BoardOf(jersey);
        std::string name = board.Name;
        if (const MultiEventStaticData* row = event->StaticData(); final && row)
            name = OrbituneManager::GetLeaderBoardNameFromDates(row->StartTime, row->EndTime, name);
        co_await board.FetchLeaderboard(name, errorCallback);
    }
    for (const JerseyType jersey : CONTEST_JERSEYS) {
        EventBoard& board = event->BoardOf(jersey);
        co_await board.FetchScore();
        if (!final && board.Value() > 0)
            event->CheckExploitPossibility(board.Value(), jersey);
    }
    callback();
}

void MultiEventData::FetchLeaderboardsAndRanks(bool final, Callback<> callback,
                                               ErrorCallback errorCallback) {
    if (!final && IsOver())
        callback();
    else
        Coroutiner::StartCoroutine(
            Fetch(std::static_pointer_cast<MultiEventData>(shared_from_this()), final, callback,
                  errorCallback));
}

bool MultiEventData::WereAllRead() const {
    return Yellow.wasRead && Green.wasRead && Polka.wasRead;
}

void MultiEventData::SubmitScores(int yellowScore, int greenScore, int polkaScore) {
    const MultiEventStaticData* event = StaticData();
    if (!event || IsOver())
        return;
    Yellow.Submit(yellowScore, event->StartTime, event->EndTime);
    Green.Submit(greenScore, event->StartTime, event->EndTime);
    Polka.Submit(polkaScore, event->StartTime, event->EndTime);
    Unsent::Send();
}

void MultiEventData::SubmitZeroScores() {
    if (IsOver())
        return;
    for (const JerseyType jersey : CONTEST_JERSEYS)
        BoardOf(jersey).SubmitZero();
}

void MultiEventData::CheckExploitPossibility(int points, JerseyType jersey) {
    const MultiEventStaticData* event = StaticData();
    if (!event)
        return;
    int most = event->MaxStageParticipations;
    if (jersey == JerseyType::SPRINT_RANKING_JERSEY ||
        jersey == JerseyType::MOUNTAIN_RANKING_JERSEY)
        most *= MultiplayerStateData::MaxGainedPointsInStage(
            GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(event->StageEtapeId),
            event->Type, jersey);
    else if (jersey != JerseyType::TIME_RANKING_JERSEY)
        return;
    if (points >= most)
        StageParticipations = event->MaxStageParticipations;
}

std::string TournamentTypeHelpers::NameOf(TournamentType type) {
    for (const auto& [name, kind] : EnumNames<::Kwy::TournamentType>::ALL)
        if (kind == type)
            return std::string(name);
    return "STANDARD";
}

TournamentType TournamentTypeHelpers::GetNext(TournamentType type) {
    const int kinds = int(TournamentType::ONE_DAY_EVENT) + 1;
    const bool isKnown = int(type) > 0 && int(type) < kinds;
    return isKnown ? ::Kwy::TournamentType((int(type) + 1) % kinds) : TournamentType::BRONZE_ONLY;
}

// --- Rewards

const std::array<PrizeReward, 3>* MultiEventData::RewardsOf(JerseyType jersey) const {
    const MultiEventStaticData* event = StaticData();
    return !event                                          ? nullptr
           : jersey == JerseyType::SPRINT_RANKING_JERSEY   ? &event->GreenJerseyRewards
           : jersey == JerseyType::MOUNTAIN_RANKING_JERSEY ? &event->PolkaDotJerseyRewards
                                                           : &event->YellowJerseyRewards;
}

const PrizeReward* MultiEventData::TierWon(JerseyType jersey) {
    const auto* tiers = RewardsOf(jersey);
    return tiers ? FindTier(*tiers, BoardOf(jersey).Rank()) : nullptr;
}

ItemsCollection MultiEventData::GetJerseyRewards() {
    ItemsCollection rewards;
    for (const JerseyType jersey : CONTEST_JERSEYS)
        if (const PrizeReward* tier = TierWon(jersey))
            AddItemsToItemCollection(rewards, tier->reward);
    return rewards;
}

std::uint32_t MultiEventData::GetMyJerseyReward(JerseyType jersey, const std::string& item) {
    const PrizeReward* tier = TierWon(jersey);
    return tier ? tier->reward.ValueOr(item, 0) : 0;
}

std::string MultiEventData::PaymentName() const {
    const bool isWeekly = TournamentType == Kwy::TournamentType::STANDARD;
    return (isWeekly ? "WeeklyEvent" : TournamentTypeHelpers::NameOf(TournamentType)) + "_" +
           eventId;
}

void MultiEventData::ClaimRewardsAndFinish(Callback<void(bool)> callback) {
    ClaimParticipationReward(); // also pays what he has reached and not claimed
    const ItemsCollection rewards = WithCampBonus(GetJerseyRewards(), EXTRA_TECH_REWARD_KEY);
    if (rewards.Empty()) {
        callback(false);
        return;
    }
    ReportGained(rewards, "WeeklyEventMainReward");
    for (const auto& [label, amount] : rewards)
        Phone::Current().analytics->Design("MultiEvent:Rewards:" + ReplaceAll(label, "_", ""),
                                           float(amount));
    Player::Owe({PaymentName(), rewards},
                OrbituneManager::Instance().Bind([callback](Player::Payment payment) {
                    callback(payment == Player::Payment::ARRIVED ||
                             payment == Player::Payment::CAME_BEFORE);
                }));
}

void MultiEventData::ClaimParticipationReward() {
    if (const MultiEventStaticData* event = StaticData())
        ParticipationSteps::Claim(event->ParticipationRewards, StageParticipations,
                                  ParticipationRewardsClaimed, PaymentName(),
                                  "WeeklyEventParticipationReward");
}

// --- Saving

Value MultiEventData::Save(bool) const {
    return Value::Object({{"id", eventId},
                          {"tt", TournamentTypeHelpers::NameOf(TournamentType)},
                          {"s", IsStarted ? "True" : "False"},
                          {"played", std::to_string(StageParticipations)},
                          {"claim", std::to_string(ParticipationRewardsClaimed)}});
}

void MultiEventData::Load(const Value& object) {
    if (!object.IsObject())
        return;
    if (const Value* id = object.Find("id"))
        eventId = id->ToText();
    if (const Value* started = object.Find("s"))
        IsStarted = started->ToBool();
    if (const Value* played = object.Find("played"))
        StageParticipations = played->ToInt();
    if (const Value* claimed = object.Find("claim"))
        ParticipationRewardsClaimed = claimed->ToInt();
}

} // namespace Kwy
