#include "rewards/Wheel.h"

#include "base/Find.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "menu/RateAppHelper.h"
#include "player/AmountLeft.h"
#include "player/GainReports.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "rewards/WheelOfFortune.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

#include <vector>

namespace Kwy::Wheel {

namespace {

constexpr int FREE_WHEEL = 1;
constexpr int COINS_WITHOUT_CAREER = 1000, PARTS_OF_SPIN = 6;
constexpr const char *LAST_SPIN = "wofLastSpinDate", *SPINS_TODAY = "numOfSpinsPerformedToday",
                     *PENDING_REWARD = "WoFPendingReward", *PENDING_WHEEL = "WoFPendingConfig";
constexpr const char *TOKEN = "WheelToken", *KEPT_PRIZE = "WheelPrize"; // the sources of orders

// A spin belongs to the day of its tap, even if the backend answers after midnight.
const PerRun<std::optional<DateTime>> tapped; // none if no spin is under way

DateTime Today() {
    return tapped->value_or(ServerTime::Now());
}

DateTime LastSpin() {
    const auto saved = PlayerProfile::Instance().GetPropertyAsString(LAST_SPIN);
    return DateTime{TryParseLong(saved.value_or("")).value_or(0)};
}

int SpinsToday() {
    return LastSpin().Date() == Today().Date()
               ? PlayerProfile::Instance().GetPropertyAsInt(SPINS_TODAY)
               : 0;
}

void Report(const std::string& what, std::optional<double> value = {}) {
    Phone::Current().analytics->Design("WoF:" + what, value);
}

// Saves the amounts as they are now: the career may reach more before the prize is claimed.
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

// All phones use the same name for a day's free spin, so it is paid once.
std::string PaymentOfFreeSpin() {
    return fmt::format("Wheel_{}", Today().ticks / TimeSpan::FromDays(1).ticks);
}

// The name of the order that pays a saved prize.
std::string PaymentOf(const Value& saved) {
    return Player::ReadInnerRecord(saved)["id"].TextOr(PaymentOfFreeSpin());
}

std::string PendingPayment() {
    return PaymentOf(PlayerProfile::Instance().GetProperty(PENDING_REWARD));
}

bool IsTaken(const std::string& payment) {
    const Player::OwedList& owed = PlayerState().Owed;
    return owed.Knows(payment) && !owed.Find(payment);
}

// The name of the order that takes the prize's tokens. Once they are taken, another order owes the
// prize.
std::string TokenOrder(const std::string& payment) {
    return "TokenOf" + payment;
}
std::string PrizeOrder(const std::string& payment) {
    return "PrizeOf" + TokenOrder(payment);
}

// True if another phone had spent the tokens before.
bool WereTokensRefused(const std::string& payment) {
    return PlayerState().Owed.WasRefused(TokenOrder(payment));
}

void SetPending(const Value& reward, const Value& wheel) {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetProperty(PENDING_REWARD, reward);
    profile.SetProperty(PENDING_WHEEL, wheel);
}

// The profile has room for one prize, and another phone may overwrite it. So a prize that has cost
// a token is also owed, until the player claims it.
WHEN_PAID(TOKEN) {
    Player::Owe({PrizeOrder(PaymentOf(reward.note["reward"])), {}, {}, KEPT_PRIZE, reward.note});
    co_return;
}
WHEN_PAID(KEPT_PRIZE) {
    co_await Until([payment = PaymentOf(reward.note["reward"])] { return IsTaken(payment); });
}

// Without an answer the order still waits and may take the tokens, so the prize counts as won.
Task TakeTokens(Value won, ItemsCollection tokens, Callback<> taken, Callback<> refused) {
    for (const auto& [label, amount] : tokens)
        Phone::Current().analytics->Resource(Analytics::Flow::SINK, label, amount, "WoF", "Used");
    const std::string debt = TokenOrder(PaymentOf(won["reward"]));
    Answer<Player::Payment> payment;
    Player::Owe({debt, {}, std::move(tokens), TOKEN, won}, payment);
    // Another player may have logged in meanwhile.
    const bool isTaken =
        co_await payment != Player::Payment::REFUSED && PlayerState().Owed.Knows(debt);
    if (SpinTokens() > 0)
        PlayerProfile::Instance().SetDateOfLastWoFTokenUsed();
    if (isTaken)
        SetPending(won["reward"], won["wheel"]);
    isTaken ? taken() : refused();
}

// Connects the engine with the player's inventory and profile.
class GameWheel : public ISpinTokenHandler,
                  public IDateProvider,
                  public IRewardKeeper,
                  public ISpinEventsHandler {
public:
    GameWheel() {
        engine.Init(GameDataManager::Instance().WheelOfFortuneConfigs, *this, *this, *this, *this);
    }

    WheelOfFortune engine;
    Callback<void(bool)> spinAnswered; // true: the wheel turns

    // The order that takes tokens also contains the prize, so neither can get lost without the
    // other. A spin without tokens waits until the prize has been saved.
    void ConsumeSpinTokens(int consumedTokens, Callback<> onSaveSuccess,
                           Callback<> onSaveFailure) override {
        ItemsCollection tokens;
        if (consumedTokens > 0)
            tokens[Globals::SPIN_TOKEN] = std::uint32_t(consumedTokens);
        else if (BlueSpinTokens() > 0)
            tokens[Globals::SPIN_TOKEN_BLUE] = 1;
        if (!tokens.Empty()) {
            App::Current().Runner().Start(
                TakeTokens(won, std::move(tokens), onSaveSuccess, onSaveFailure));
            return;
        }
        SetPending(won["reward"], won["wheel"]);
        PlayerProfile::Instance().UpdateProfile(
            PlayerProfile::Push::NOW, onSaveSuccess,
            engine.Bind([onSaveFailure](const ErrorPtr&) { onSaveFailure(); }));
    }
    void SetNumberOfSpinsPerformedToday(int numberOfSpins, Callback<> onFinished) override {
        PlayerProfile::Instance().SetProperty(SPINS_TODAY, numberOfSpins);
        onFinished();
    }
    int GetNumberOfSpinTokens() const override { return SpinTokens(); }
    int GetNumberOfBlueSpinTokens() const override { return BlueSpinTokens(); }
    void GiveTokens(bool blue, int amount, Callback<> callback) override {
        const char* label = blue ? Globals::SPIN_TOKEN_BLUE : Globals::SPIN_TOKEN;
        Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, label, amount, "Reward",
                                             "WoF");
        Player::Owe({NewId(), {{label, std::uint32_t(amount)}}},
                    engine.Bind([callback](Player::Payment) { callback(); }));
    }
    int GetNumberOfSpinsPerformedToday() const override { return SpinsToday(); }

    void SetDateOfLastSpinUTC(DateTime currentTime, Callback<> onFinished) override {
        PlayerProfile::Instance().SetProperty(LAST_SPIN, std::to_string(currentTime.ticks));
        onFinished();
    }
    DateTime GetDateOfLastSpinUTC() const override { return LastSpin(); }
    DateTime GetCurrentDateUTC() const override { return Today(); }

    void SavePendingReward(const WoFRewardKwy& reward, const WoFConfiguration& configuration,
                           Callback<> onSaveSuccess, Callback<>) override {
        isFreeSpin = IsFree(configuration);
        const std::string id =
            isFreeSpin && SpinsToday() == 0 ? PaymentOfFreeSpin() : "Wheel_" + NewId();
        Value prize = Write(reward);
        prize.Set("order", reward.Order);
        prize.Set("id", id);
        Value wheel = Value::Object({{"price", configuration.PriceInTokens}});
        for (const WoFRewardKwy& segment : configuration.RewardsList)
            wheel.Set(std::to_string(segment.Order), WriteJson(Write(segment)));
        // Each prize needs its own id. Otherwise the end of an old prize could remove a new one
        // that looks the same.
        wheel.Set("id", id);
        won = Value::Object({{"reward", WriteJson(prize)}, {"wheel", WriteJson(wheel)}});
        onSaveSuccess();
    }
    void ClearPendingReward(Callback<> onSaveSuccess, Callback<>) override {
        if (PendingPayment() == PaymentOf(won["reward"])) { // otherwise it was never saved
            SetPending("", "");
            PlayerProfile::Instance().UpdateProfile();
        }
        onSaveSuccess();
    }
    std::optional<WoFRewardKwy> GetPendingReward() const override {
        const auto prize = PendingPrize();
        return prize ? std::optional(prize->reward) : std::nullopt;
    }
    std::optional<WoFConfiguration> GetPendingConfiguration() const override {
        const auto prize = PendingPrize();
        return prize ? std::optional(prize->wheel) : std::nullopt;
    }

    void OnSpinStarted() override {
        PlayerProfile::Instance().UpdateProfile(PlayerProfile::Push::NOW); // for his other phones
        const int spins = SpinsToday();
        Report("SpinState:Started");
        Report(isFreeSpin    ? "Spin:Free"
               : spins > 100 ? "Spin:Premium100plus"
                             : fmt::format("Spin:Premium{}", spins - 1));
        Report("DailySpins", spins);
        tapped->reset();
        std::exchange(spinAnswered, {})(true);
    }
    void OnSpinFailure() override {
        Report("SpinState:Failure");
        tapped->reset();
        std::exchange(spinAnswered, {})(false);
    }
    void OnSpinFinished() override {} // the screen notices it by itself

private:
    // The running spin. Its prize may be claimed and removed before the spin has an answer.
    bool isFreeSpin = false;
    Value won; // the prize and the wheel as they are saved
};
const PerRun<GameWheel> game;

// Removes a prize that has been paid, or whose tokens were refused.
void PutAway(const std::string& payment) {
    if (PendingPayment() == payment) // otherwise another phone has won a new one
        SetPending("", "");
    // The game was killed before it had counted this free spin. A second one today would pay
    // nothing.
    if (payment == PaymentOfFreeSpin() && SpinsToday() == 0) {
        game->SetDateOfLastSpinUTC(Today(), {});
        game->SetNumberOfSpinsPerformedToday(1, {});
    }
    PlayerProfile::Instance().UpdateProfile(PlayerProfile::Push::NOW);
}

} // namespace

// --- Which wheel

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
    return Engine().GetCurrentConfiguration();
}

WheelOfFortune& Engine() {
    return game->engine;
}

bool CanSpin(const WoFConfiguration* wheel) {
    return Engine().CanSpin(wheel);
}

int QuantityOf(const WoFReward& reward) {
    if (reward.serialized || reward.Name != Globals::SOFT_KEY)
        return reward.quantity;
    const CompetitionStatePtr race = Career().GetLastUnlockedCompetition();
    const EtapeDataPtr stage = race ? race->GetLastUnlockedEtapeData() : nullptr;
    return reward.quantity *
           (stage ? stage->StaticData->GetHighestPossibleSoftCurrencyReward(race->SeasonNumber)
                  : COINS_WITHOUT_CAREER);
}

// --- The spin

static std::optional<Prize> ReadPrize(const Value& savedReward, const Value& savedWheel) {
    const Value reward = Player::ReadInnerRecord(savedReward);
    const Value wheel = Player::ReadInnerRecord(savedWheel);
    const auto won = Read(reward, reward["order"].IntOr(-1));
    if (!won || !wheel.Has("price"))
        return {};
    std::vector<WoFRewardKwy> segments;
    for (const auto& [name, segment] : wheel.Pairs())
        if (const auto order = TryParseInt(name))
            if (const auto read = Read(Player::ReadInnerRecord(segment), *order))
                segments.push_back(*read);
    if (segments.empty())
        return {};
    return Prize{*won, WoFConfiguration(0, segments, wheel["price"].IntOr(0), FREE_WHEEL, 1, 1),
                 PaymentOf(savedReward)};
}

static std::optional<Prize> PrizeInItsPlace() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    return ReadPrize(profile.GetProperty(PENDING_REWARD), profile.GetProperty(PENDING_WHEEL));
}

// Prizes that were won and not claimed yet: the saved one, and those that have cost a token.
static std::vector<Prize> PendingPrizes() {
    std::vector<Prize> won;
    const auto pending = PrizeInItsPlace();
    if (pending && IsTaken(pending->payment)) // the next start has paid it after a crash
        PutAway(pending->payment);
    else if (pending && !IsFree(pending->wheel) && WereTokensRefused(pending->payment))
        PutAway(pending->payment);
    else if (pending)
        won.push_back(*pending);
    for (const Player::OwedReward& owed : PlayerState().Owed.entries)
        if (owed.source == KEPT_PRIZE && !PlayerState().Owed.Knows(PaymentOf(owed.note["reward"])))
            if (const auto kept = ReadPrize(owed.note["reward"], owed.note["wheel"]))
                won.push_back(*kept);
    return won;
}

std::optional<Prize> PendingPrize() {
    const std::vector<Prize> won = PendingPrizes();
    return won.empty() ? std::nullopt : std::optional(won.front());
}

// Reads what another phone may have changed: the free spin, a new prize, or a claim. Throws a
// FailedAnswer.
static Task BeSureOfTheWheel() {
    return TeamFreshness::Instance().BeSureOf(
        {LAST_SPIN, SPINS_TODAY, PENDING_REWARD, PENDING_WHEEL});
}

static Task SpinOnce(Callback<void(bool)> done) {
    co_await Until([] { return ServerTime::IsUpdated(); }); // the free spin depends on the day
    *tapped = ServerTime::Now();
    const WoFConfiguration* const current = Current();
    bool isStillThere = false;
    try {
        co_await BeSureOfTheWheel();
        isStillThere = current == Current() && !PendingPrize();
    } catch (const FailedAnswer&) {
    }
    game->spinAnswered = std::move(done);
    if (isStillThere)
        Engine().SpinTheWheel();
    else
        game->OnSpinFailure();
}

void Spin(Callback<void(bool)> done) {
    App::Current().Runner().Start(SpinOnce(std::move(done)));
}

// --- The claim

static void ReportClaim(const Prize& prize) {
    std::vector<std::string> reported;
    const std::string prefix = IsFree(prize.wheel) ? "FreeSpinReward:" : "PaidSpinReward:";
    for (const WoFRewardKwy& segment : prize.wheel.RewardsList) {
        if (Contains(reported, segment.Name))
            continue;
        reported.push_back(segment.Name);
        Report(prefix + segment.Name,
               segment.Name == prize.reward.Name ? prize.reward.quantity : 0);
    }
}

static void Pay(const Prize& prize, Callback<void(bool)> done) {
    const WoFRewardKwy& won = prize.reward;
    const bool isNew = !PlayerState().Owed.Knows(prize.payment);
    MixedReward reward;
    reward.analyticEventType = "WoF";
    reward.isPremiumWheelSpin = !IsFree(prize.wheel);
    reward.showsBikeParts = true;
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
        done(false); // it is drawn again with the next tap
        return;
    }
    if (isNew && won.IsHardCurrency)
        RateAppHelper::HandleWheelOfFortune(true);
    const Component& runner = App::Current().Runner();
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(
        reward, runner.Bind([prize, done, isNew, parts = reward.bikeParts] {
            PutAway(prize.payment);
            Engine().CleanAndRefreshRewards();
            if (isNew) {
                ReportClaim(prize);
                ReportPartsOwned(parts);
            }
            done(true);
        }),
        runner.Bind([done](ErrorPtr) { done(false); }), prize.payment);
}

static Task ClaimOnce(Prize prize, Callback<void(bool)> done) {
    bool isWon = false;
    try {
        if (const auto* order = PlayerState().Owed.Find(TokenOrder(prize.payment)))
            co_await Player::Settle(*order); // the tokens may be gone
        co_await BeSureOfTheWheel();
        const std::vector<Prize> won = PendingPrizes();
        isWon = FindBy(won, &Prize::payment, prize.payment) != nullptr;
        const auto inItsPlace = PrizeInItsPlace();
        if (!inItsPlace || inItsPlace->payment != prize.payment) {
            Answer<> seen; // another phone may have claimed the prize
            PlayerInventory::Instance().LoadPlayerInventory(seen, seen);
            co_await seen;
        }
    } catch (const FailedAnswer&) {
        done(false);
        co_return;
    }
    if (isWon)
        Pay(prize, done);
    else
        done(true);
}

void Claim(const Prize& prize, Callback<void(bool)> done) {
    App::Current().Runner().Start(ClaimOnce(prize, std::move(done)));
}

} // namespace Kwy::Wheel
