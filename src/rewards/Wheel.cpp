#include "rewards/Wheel.h"

#include "base/Ids.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "menu/RateAppHelper.h"
#include "player/AmountLeft.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

namespace Kwy::Wheel {

namespace {

constexpr int FREE_WHEEL = 1, GOLDEN_WHEEL = 2;
constexpr int COINS_WITHOUT_CAREER = 1000, PARTS_OF_SPIN = 6;
constexpr const char *LAST_SPIN = "wofLastSpinDate", *SPINS_TODAY = "numOfSpinsPerformedToday",
                     *PENDING_REWARD = "WoFPendingReward", *PENDING_WHEEL = "WoFPendingConfig";

std::int64_t DayOf(DateTime date) {
    return date.ticks / TimeSpan::FromDays(1).ticks;
}

int SpinsToday() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    const DateTime last{
        TryParseLong(profile.GetPropertyAsString(LAST_SPIN).value_or("")).value_or(0)};
    return DayOf(last) == DayOf(ServerTime::Now()) ? profile.GetPropertyAsInt(SPINS_TODAY) : 0;
}

void Report(const std::string& what, std::optional<double> value = {}) {
    Phone::Current().analytics->Design("WoF:" + what, value);
}

void ReportResource(Analytics::Flow flow, std::string currency, int amount, const char* type,
                    const char* id) {
    std::erase(currency, '_');
    Phone::Current().analytics->Resource(flow, currency, amount, type, id);
}

// Restored ones keep their amounts, whatever the career has reached since.
Value Write(const WoFRewardKwy& reward) {
    return Value::Object({{"name", reward.Name},
                          {"quantity", QuantityOf(reward)},
                          {"probability", reward.Probability}});
}

std::optional<WoFRewardKwy> Read(const Value& saved, int order) {
    const std::string name = saved["name"].TextOr("");
    const int quantity = saved["quantity"].IntOr(-1);
    const float probability = saved["probability"].FloatOr(0);
    if (order < 1 || quantity < 1 || probability <= 0 || name.empty())
        return {};
    return WoFRewardKwy(order, name, quantity, probability, true);
}

void CountSpin() {
    PlayerProfile& profile = PlayerProfile::Instance();
    const int before = SpinsToday();
    if (before == 0)
        profile.SetProperty(LAST_SPIN, std::to_string(ServerTime::Now().ticks));
    profile.SetProperty(SPINS_TODAY, before + 1);
}

// The free spin of a day is one, on however many phones.
std::string PaymentOfFreeSpin() {
    return fmt::format("Wheel_{}", DayOf(ServerTime::Now()));
}

void SetPending(const Value& reward, const Value& wheel) {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetProperty(PENDING_REWARD, reward);
    profile.SetProperty(PENDING_WHEEL, wheel);
}

// What has been paid is no longer won.
void PutAway(const std::string& payment) {
    SetPending("", "");
    // The game died before it had counted the spin. Another free one would pay nothing.
    if (payment == PaymentOfFreeSpin() && SpinsToday() == 0)
        CountSpin();
    PlayerProfile::Instance().UpdateProfile(PlayerProfile::Push::NOW);
}

} // namespace

// Which wheel

int SpinTokens() {
    return Player::AmountLeft(Globals::SPIN_TOKEN);
}

int BlueSpinTokens() {
    return Player::AmountLeft(Globals::SPIN_TOKEN_BLUE);
}

bool IsFree(const WoFConfiguration& wheel) {
    return wheel.PriceInTokens < 1;
}

const WoFConfiguration* Current() {
    const int type = SpinsToday() > 0 && BlueSpinTokens() < 1 ? GOLDEN_WHEEL : FREE_WHEEL;
    std::vector<const WoFConfiguration*> wheels;
    for (const WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
        if (wheel.Type == type)
            wheels.push_back(&wheel);
    std::stable_sort(wheels.begin(), wheels.end(),
                     [](const auto* a, const auto* b) { return a->Id > b->Id; });
    for (const WoFConfiguration* wheel : wheels)
        if (PacksController::RarityConditionsMet(LeagueCategory(wheel->ConditionRarity),
                                                 wheel->ConditionRarityAmount, false,
                                                 LeagueCategory::ANY, true, false))
            return wheel;
    // Somebody who owns all riders: the best wheel is his.
    return wheels.empty() ? nullptr : wheels.front();
}

bool CanSpin(const WoFConfiguration* wheel) {
    return wheel && !wheel->RewardsList.empty() &&
           (SpinTokens() >= wheel->PriceInTokens || BlueSpinTokens() > 0);
}

int QuantityOf(const WoFReward& reward) {
    if (reward.serialized || reward.Name != Globals::SOFT_KEY)
        return reward.quantity;
    const CompetitionStatePtr race =
        GameDataManager::Instance().CareerStateData().GetLastUnlockedCompetition();
    const EtapeDataPtr stage = race ? race->GetLastUnlockedEtapeData() : nullptr;
    return reward.quantity *
           (stage ? stage->StaticData->GetHighestPossibleSoftCurrencyReward(race->SeasonNumber)
                  : COINS_WITHOUT_CAREER);
}

// The spin

std::size_t SelectTheReward(const WoFConfiguration& wheel, float drawn) {
    const auto& rewards = wheel.RewardsList;
    float total = 0;
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        total += rewards[i].Probability;
        if (total >= drawn)
            return i;
    }
    // The chances of the table do not add up: the likeliest one wins.
    const auto likeliest = std::max_element(
        rewards.begin(), rewards.end(),
        [](const WoFReward& a, const WoFReward& b) { return a.Probability < b.Probability; });
    return std::size_t(likeliest - rewards.begin());
}

float TargetRotation(const WoFConfiguration& wheel, int order, int turns) {
    const auto& rewards = wheel.RewardsList;
    const auto won = std::find_if(rewards.begin(), rewards.end(),
                                  [order](const WoFReward& one) { return one.Order == order; });
    return rewards.empty() ? 0
                           : float(turns) * 360 + 360 / float(rewards.size()) *
                                                      (float(won - rewards.begin()) + 0.5f);
}

std::optional<Prize> PendingPrize() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    const Value reward = Player::ReadInnerRecord(profile.GetProperty(PENDING_REWARD));
    const Value wheel = Player::ReadInnerRecord(profile.GetProperty(PENDING_WHEEL));
    const auto won = Read(reward, reward["order"].IntOr(-1));
    if (!won || !wheel.Has("price"))
        return {};
    std::vector<WoFRewardKwy> segments;
    for (const auto& [name, segment] : wheel.Pairs())
        if (const auto read =
                Read(Player::ReadInnerRecord(segment), TryParseInt(name).value_or(-1)))
            segments.push_back(*read);
    if (segments.empty())
        return {};
    const std::string payment = reward["id"].TextOr(PaymentOfFreeSpin());
    const Player::OwedList& owed = GameDataManager::Instance().PlayerStateData().Owed;
    if (owed.Knows(payment) && !owed.Find(payment)) { // paid by the start after the game had died
        PutAway(payment);
        return {};
    }
    return Prize{*won, WoFConfiguration(0, segments, wheel["price"].IntOr(0), FREE_WHEEL, 1, 1),
                 payment};
}

// Without an answer they are on their way, and the prize is his.
static Task TakeTokens(std::string prize, ItemsCollection tokens, bool& isTaken) {
    for (const auto& [label, amount] : tokens)
        ReportResource(Analytics::Flow::SINK, label, int(amount), "WoF", "Used");
    Answer<Player::Payment> taken;
    Player::Owe({"TokenOf" + prize, {}, std::move(tokens)}, taken);
    isTaken = co_await taken != Player::Payment::REFUSED;
    if (SpinTokens() > 0)
        PlayerProfile::Instance().SetDateOfLastWoFTokenUsed();
}

static Task SpinOnce(Callback<void(bool)> done) {
    co_await Until([] { return ServerTime::IsUpdated(); }); // which day's free spin this is
    const WoFConfiguration* const current = Current();
    bool isStillThere = false;
    try { // another phone may have had the free spin
        co_await TeamFreshness::Instance().BeSureOf({LAST_SPIN, SPINS_TODAY});
        isStillThere = current == Current();
    } catch (const FailedAnswer&) {
    }
    if (!isStillThere || !CanSpin(current)) {
        Report("SpinState:Failure");
        done(false);
        co_return;
    }
    const WoFConfiguration wheel = *current;
    const int spinsBefore = SpinsToday();
    Random random;
    const WoFRewardKwy& won =
        wheel.RewardsList[SelectTheReward(wheel, random.Between(0.0f, 100.0f))];
    Value reward = Value::Object({{"order", won.Order}});
    const Value written = Write(won);
    for (const auto& [key, value] : written.Pairs())
        reward.Set(key, value);
    const std::string payment =
        IsFree(wheel) && spinsBefore == 0 ? PaymentOfFreeSpin() : "Wheel_" + NewId();
    reward.Set("id", payment);
    Value saved = Value::Object({{"price", wheel.PriceInTokens}});
    for (const WoFRewardKwy& segment : wheel.RewardsList)
        saved.Set(std::to_string(segment.Order), WriteJson(Write(segment)));

    PlayerProfile& profile = PlayerProfile::Instance();
    SetPending(WriteJson(reward), WriteJson(saved));
    // The token is owed in the same frame, so that neither is saved without the other.
    bool isReady = true;
    if (wheel.PriceInTokens > 0) {
        co_await TakeTokens(payment, {{Globals::SPIN_TOKEN, std::uint32_t(wheel.PriceInTokens)}},
                            isReady);
    } else if (BlueSpinTokens() > 0) {
        co_await TakeTokens(payment, {{Globals::SPIN_TOKEN_BLUE, 1}}, isReady);
    } else {
        Answer<> pushed;
        profile.UpdateProfile(pushed, pushed);
        try {
            co_await pushed;
        } catch (const FailedAnswer&) {
            isReady = false;
        }
    }
    if (!isReady) {
        SetPending("", "");
        profile.UpdateProfile();
        Report("SpinState:Failure");
        done(false);
        co_return;
    }
    CountSpin();
    profile.UpdateProfile(PlayerProfile::Push::NOW); // for his other phones
    Report("SpinState:Started");
    Report(IsFree(wheel)        ? "Spin:Free"
           : spinsBefore >= 100 ? "Spin:Premium100plus"
                                : fmt::format("Spin:Premium{}", spinsBefore));
    Report("DailySpins", spinsBefore + 1);
    done(true);
}

void Spin(Callback<void(bool)> done) {
    App::Current().Runner().Start(SpinOnce(std::move(done)));
}

// The claim

static void ReportClaim(const Prize& prize) {
    std::vector<std::string> reported;
    const std::string prefix = IsFree(prize.wheel) ? "FreeSpinReward:" : "PaidSpinReward:";
    for (const WoFRewardKwy& segment : prize.wheel.RewardsList) {
        if (std::find(reported.begin(), reported.end(), segment.Name) != reported.end())
            continue;
        reported.push_back(segment.Name);
        Report(prefix + segment.Name,
               segment.Name == prize.reward.Name ? prize.reward.quantity : 0);
    }
}

void Claim(const Prize& prize, Callback<void(bool)> done) {
    const WoFRewardKwy& won = prize.reward;
    const bool isNew = !GameDataManager::Instance().PlayerStateData().Owed.Knows(prize.payment);
    MixedReward reward;
    reward.analyticEventType = "WoF";
    if (won.IsSoftCurrency)
        reward.softCurrency = won.quantity;
    else if (won.IsHardCurrency)
        reward.hardCurrency = won.quantity;
    else if (won.IsSpinToken)
        reward.premiumSpinTokens = won.quantity;
    else if (won.IsStamina)
        reward.stamina = won.quantity;
    else if (won.IsBikeParts)
        reward.bikeParts = BikeManager::RandomizeBikePartRewards({won.quantity, PARTS_OF_SPIN});
    else
        reward.packName = won.Name;
    if (won.IsBikeParts && reward.bikeParts.empty()) {
        Log::Error("WoFRewardSolver::GiveRewardToPlayer - no bike part could be drawn");
        done(false); // it is drawn anew with the next tap
        return;
    }
    if (isNew && won.IsHardCurrency)
        RateAppHelper::HandleWheelOfFortune(true);
    const Component& runner = App::Current().Runner();
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(
        reward, runner.Bind([prize, done, isNew, parts = reward.bikeParts] {
            PutAway(prize.payment);
            if (isNew) {
                ReportClaim(prize);
                ShowNewParts(parts); // after a restart others may have been paid
            }
            done(true);
        }),
        runner.Bind([done](ErrorPtr) { done(false); }), prize.payment);
}

} // namespace Kwy::Wheel
