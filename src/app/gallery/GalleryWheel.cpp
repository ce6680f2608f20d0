#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/Value.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "rewards/WheelOfFortune.h"
#include "rewards/WoFWheelView.h"
#include "ui/AbstractScreen.h"

#include <fmt/format.h>

namespace Kwy {

namespace {

// Values that this page saves on the device.
constexpr const char *SPIN_TOKEN_PROPERTY_NAME = "spinTokens", *SOFT_KEY_PROPERTY_NAME = "C_SOFT",
                     *HARD_KEY_PROPERTY_NAME = "C_HARD", *STAMINA_PROPERTY_NAME = "C_STAMINA",
                     *LAST_SPIN_UTC_FIELD_NAME = "wofLastSpinDate",
                     *NUMBER_OF_SPINS_PERFORMED_TODAY_PROPERTY_NAME = "numOfSpinsPerformedToday",
                     *PENDING_REWARD_ORDER_PROPERTY_NAME = "WoFPendingReward",
                     *PENDING_CONFIGURATION_PROPERTY_NAME = "WoFPendingConfig";
constexpr const char* ALL[] = {SPIN_TOKEN_PROPERTY_NAME,
                               SOFT_KEY_PROPERTY_NAME,
                               HARD_KEY_PROPERTY_NAME,
                               STAMINA_PROPERTY_NAME,
                               LAST_SPIN_UTC_FIELD_NAME,
                               NUMBER_OF_SPINS_PERFORMED_TODAY_PROPERTY_NAME,
                               PENDING_REWARD_ORDER_PROPERTY_NAME,
                               PENDING_CONFIGURATION_PROPERTY_NAME};

Preferences& Kept() {
    return *Phone::Current().preferences;
}

// The amounts are final, since these wheels have no career. The names are the keys on the device.
WoFRewardKwy MakeReward(int order, const std::string& name, int quantity, float probability) {
    WoFRewardKwy reward(order, name, quantity, probability, true);
    reward.IsSpinToken = name == SPIN_TOKEN_PROPERTY_NAME;
    reward.IsStamina = name == STAMINA_PROPERTY_NAME;
    reward.IsPack = false;
    return reward;
}

WoFConfiguration MakeWheel(int id, int price,
                           const std::vector<std::pair<const char*, int>>& prizes) {
    std::vector<WoFRewardKwy> segments;
    for (const auto& [name, amount] : prizes)
        segments.push_back(
            MakeReward(int(segments.size()) + 1, name, amount, 100.0f / float(prizes.size())));
    return WoFConfiguration(id, std::move(segments), price, 1, 1, 1);
}

std::vector<WoFConfiguration> GetWheelOfFortuneConfigs() {
    return {MakeWheel(0, 0,
                      {{SPIN_TOKEN_PROPERTY_NAME, 1},
                       {SOFT_KEY_PROPERTY_NAME, 100},
                       {HARD_KEY_PROPERTY_NAME, 10},
                       {STAMINA_PROPERTY_NAME, 2},
                       {SPIN_TOKEN_PROPERTY_NAME, 1},
                       {SOFT_KEY_PROPERTY_NAME, 300},
                       {HARD_KEY_PROPERTY_NAME, 15},
                       {STAMINA_PROPERTY_NAME, 1}}),
            MakeWheel(1, 1,
                      {{SPIN_TOKEN_PROPERTY_NAME, 2},
                       {SOFT_KEY_PROPERTY_NAME, 10000},
                       {HARD_KEY_PROPERTY_NAME, 100},
                       {STAMINA_PROPERTY_NAME, 5},
                       {SPIN_TOKEN_PROPERTY_NAME, 2},
                       {SOFT_KEY_PROPERTY_NAME, 30000},
                       {HARD_KEY_PROPERTY_NAME, 150},
                       {STAMINA_PROPERTY_NAME, 5}})};
}

// A host for the wheel's engine that saves everything in the device's preferences.
class DeviceWheel : public ISpinTokenHandler, public IDateProvider, public IRewardKeeper {
public:
    static void Add(const std::string& what, int amount) {
        Kept().SetNumber(what, Kept().Number(what) + amount);
        Kept().Save();
    }

    void ConsumeSpinTokens(int consumedTokens, Callback<> onSaveSuccess, Callback<>) override {
        Add(SPIN_TOKEN_PROPERTY_NAME, -consumedTokens);
        onSaveSuccess();
    }
    void SetNumberOfSpinsPerformedToday(int numberOfSpins, Callback<> onFinished) override {
        Kept().SetNumber(NUMBER_OF_SPINS_PERFORMED_TODAY_PROPERTY_NAME, numberOfSpins);
        Kept().Save();
        onFinished();
    }
    int GetNumberOfSpinTokens() const override { return Kept().Number(SPIN_TOKEN_PROPERTY_NAME); }
    int GetNumberOfBlueSpinTokens() const override { return 0; }
    void GiveTokens(bool, int, Callback<>) override {}
    int GetNumberOfSpinsPerformedToday() const override {
        return Kept().Number(NUMBER_OF_SPINS_PERFORMED_TODAY_PROPERTY_NAME);
    }

    void SetDateOfLastSpinUTC(DateTime currentTime, Callback<> onFinished) override {
        Kept().SetText(LAST_SPIN_UTC_FIELD_NAME, std::to_string(currentTime.ticks));
        Kept().Save();
        onFinished();
    }
    DateTime GetDateOfLastSpinUTC() const override {
        return DateTime{TryParseLong(Kept().Text(LAST_SPIN_UTC_FIELD_NAME)).value_or(0)};
    }
    DateTime GetCurrentDateUTC() const override { return DeviceClock::LocalNow(); }

    void SavePendingReward(const WoFRewardKwy& reward, const WoFConfiguration& configuration,
                           Callback<> onSaveSuccess, Callback<>) override {
        Value segments = Value::List();
        for (const WoFRewardKwy& segment : configuration.RewardsList)
            segments.Add(Write(segment));
        Kept().SetText(PENDING_REWARD_ORDER_PROPERTY_NAME, WriteJson(Write(reward)));
        Kept().SetText(PENDING_CONFIGURATION_PROPERTY_NAME,
                       WriteJson(Value::Object({{"Id", configuration.Id},
                                                {"PriceInTokens", configuration.PriceInTokens},
                                                {"RewardsList", std::move(segments)}})));
        Kept().Save();
        onSaveSuccess();
    }
    void ClearPendingReward(Callback<> onSaveSuccess, Callback<>) override {
        Kept().SetText(PENDING_REWARD_ORDER_PROPERTY_NAME, "");
        Kept().SetText(PENDING_CONFIGURATION_PROPERTY_NAME, "");
        Kept().Save();
        onSaveSuccess();
    }
    std::optional<WoFRewardKwy> GetPendingReward() const override {
        const std::string saved = Kept().Text(PENDING_REWARD_ORDER_PROPERTY_NAME);
        return saved.empty() ? std::nullopt : std::optional(Read(ParseJson(saved)));
    }
    std::optional<WoFConfiguration> GetPendingConfiguration() const override {
        const std::string saved = Kept().Text(PENDING_CONFIGURATION_PROPERTY_NAME);
        if (saved.empty())
            return {};
        const Value wheel = ParseJson(saved);
        std::vector<WoFRewardKwy> segments;
        for (const Value& segment : wheel["RewardsList"].Items())
            segments.push_back(Read(segment));
        return WoFConfiguration(wheel["Id"].IntOr(0), std::move(segments),
                                wheel["PriceInTokens"].IntOr(0), 1, 1, 1);
    }

private:
    static Value Write(const WoFRewardKwy& reward) {
        return Value::Object({{"Order", reward.Order},
                              {"Name", reward.Name},
                              {"Quantity", reward.quantity},
                              {"Probability", reward.Probability}});
    }
    static WoFRewardKwy Read(const Value& saved) {
        return MakeReward(saved["Order"].IntOr(0), saved["Name"].TextOr(""),
                          saved["Quantity"].IntOr(0), saved["Probability"].FloatOr(0));
    }
};

} // namespace

// The wheel of fortune without a player or a backend. It turns once a day for a token that can be
// bought here. An unclaimed prize is still there after a restart.
class GalleryWheel : public AbstractScreen, public ISpinEventsHandler {
public:
    void TransitionIn() override {
        AbstractScreen::TransitionIn();
        engine.Init(wheels, host, host, host, *this);
        engine.RestorePendingReward();
        Show();
    }

    void OnSpinStarted() override { ShowTexts(); }
    void OnSpinFailure() override { ShowTexts(); }
    void OnSpinFinished() override {
        ShowTexts();
        wheel->GreyOutRewards(engine.GetWonReward()->Order);
    }

protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(wheel, owned, won, spinLabel, spinButton, claimButton);
        w.Action("Spin", &GalleryWheel::Spin);
        w.Action("Claim", &GalleryWheel::Claim);
        w.Action("BuyToken", &GalleryWheel::BuyToken);
        w.Action("Clear", &GalleryWheel::Clear);
    }

    void OnUpdate() override {
        if (!engine.IsRotationStarted() || engine.IsRotationFinished())
            return;
        engine.AnimateTheWheel(FrameSeconds());
        wheel->SetRotationInDegrees(engine.GetRotationInDegrees());
        wheel->SetCurrentProgress(engine.GetRotationProgress());
    }

private:
    void Show() {
        const WoFConfiguration* current = engine.GetCurrentConfiguration();
        if (const auto& last = engine.GetLastConfiguration())
            wheel->SetData(*last);
        else
            wheel->SetData(current ? *current : wheels.front());
        if (const auto& prize = engine.GetWonReward()) {
            wheel->SetRotationInDegrees(engine.GetRotationInDegrees());
            wheel->SetCurrentProgress(1);
            wheel->GreyOutRewards(prize->Order);
        }
        ShowTexts();
    }

    void ShowTexts() {
        const WoFConfiguration* current = engine.GetCurrentConfiguration();
        owned->text = fmt::format(
            "tokens: {}\nsoftC: {}\nhardC: {}\nstamina: {}",
            Kept().Number(SPIN_TOKEN_PROPERTY_NAME), Kept().Number(SOFT_KEY_PROPERTY_NAME),
            Kept().Number(HARD_KEY_PROPERTY_NAME), Kept().Number(STAMINA_PROPERTY_NAME));
        spinLabel->text =
            current ? fmt::format("{} spin tokens", current->PriceInTokens) : "Again tomorrow";
        const auto& prize = engine.GetWonReward();
        const bool isWon = prize && engine.IsRotationFinished();
        won->text = isWon ? fmt::format("{} {}", prize->quantity, prize->Name) : "";
        spinButton->interactable = !prize && engine.CanSpin(current);
        claimButton->interactable = isWon;
    }

    void Spin() { engine.SpinTheWheel(); }
    void Claim() {
        const WoFRewardKwy prize = *engine.GetWonReward();
        DeviceWheel::Add(prize.Name, prize.quantity);
        engine.CleanAndRefreshRewards();
        const auto show = Bind([this] { Show(); });
        host.ClearPendingReward(show, show);
    }
    void BuyToken() {
        DeviceWheel::Add(SPIN_TOKEN_PROPERTY_NAME, 1);
        ShowTexts();
    }
    void Clear() {
        for (const char* key : ALL)
            Kept().Delete(key);
        Kept().Save();
        engine.CleanAndRefreshRewards();
        Show();
    }

    std::vector<WoFConfiguration> wheels = GetWheelOfFortuneConfigs();
    DeviceWheel host;
    WheelOfFortune engine;
    Ref<WoFWheelView> wheel;
    Ref<Text> owned, won, spinLabel;
    Ref<Button> spinButton, claimButton;
};
REGISTER_COMPONENT(GalleryWheel);

} // namespace Kwy
