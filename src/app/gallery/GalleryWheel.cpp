#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "rewards/Wheel.h"
#include "rewards/WoFWheelView.h"
#include "ui/AbstractScreen.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

// What the demonstration keeps on the device.
constexpr const char *TOKENS = "ID_SPIN_TOKEN", *COINS = "C_SOFT", *CASH = "C_HARD",
                     *STAMINA = "ID_STAMINA", *LAST_SPIN = "wofLastSpinDate",
                     *PENDING_WHEEL = "WoFPendingConfig", *PENDING_ORDER = "WoFPendingReward";
constexpr const char* ALL[] = {TOKENS,    COINS,         CASH,         STAMINA,
                               LAST_SPIN, PENDING_WHEEL, PENDING_ORDER};

WoFConfiguration MakeWheel(int id, int price,
                           const std::vector<std::pair<const char*, int>>& prizes) {
    std::vector<WoFRewardKwy> segments;
    for (const auto& [name, amount] : prizes)
        segments.emplace_back(int(segments.size()) + 1, name, amount, 100.0f / float(prizes.size()),
                              true);
    return WoFConfiguration(id, std::move(segments), price, id, 1, 1);
}

Preferences& Kept() {
    return *Phone::Current().preferences;
}

int Today() {
    return int(DeviceClock::LocalNow().ticks / TimeSpan::FromDays(1).ticks);
}

} // namespace

// The wheel of fortune without player or backend. The first spin of a day is free, others take a
// token; a prize that was not claimed is still there after a restart.
class GalleryWheel : public AbstractScreen {
public:
    void TransitionIn() override {
        AbstractScreen::TransitionIn();
        isTurning = false;
        Show();
    }

protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        w("wheel", wheel);
        w("owned", owned);
        w("won", won);
        w("spinLabel", spinLabel);
        w("spinButton", spinButton);
        w("claimButton", claimButton);
        w("secondsToTurn", secondsToTurn);
        w("turns", turns);
        w.Action("Spin", &GalleryWheel::Spin);
        w.Action("Claim", &GalleryWheel::Claim);
        w.Action("BuyToken", &GalleryWheel::BuyToken);
        w.Action("Clear", &GalleryWheel::Clear);
    }

    void OnUpdate() override {
        if (!isTurning)
            return;
        turnedFor += FrameSeconds();
        const float share = std::min(1.0f, turnedFor / secondsToTurn);
        const float progress = Curve::EaseInOut().At(share);
        wheel->SetRotationInDegrees(progress *
                                    Wheel::TargetRotation(Current(), Pending()->Order, turns));
        wheel->SetCurrentProgress(progress);
        if (share < 1)
            return;
        isTurning = false;
        ShowTexts();
        wheel->GreyOutRewards(Pending()->Order);
    }

private:
    // The one that a prize was won on, or else that is next.
    const WoFConfiguration& Current() const {
        const bool isFree = Pending() ? Kept().Number(PENDING_WHEEL) == freeWheel.Id
                                      : Kept().Number(LAST_SPIN) != Today();
        return isFree ? freeWheel : paidWheel;
    }
    const WoFRewardKwy* Pending() const {
        const int order = Kept().Number(PENDING_ORDER);
        const auto& prizes =
            (Kept().Number(PENDING_WHEEL) == freeWheel.Id ? freeWheel : paidWheel).RewardsList;
        return order >= 1 && order <= int(prizes.size()) ? &prizes[std::size_t(order) - 1]
                                                         : nullptr;
    }

    void Show() {
        wheel->SetData(Current());
        if (const WoFRewardKwy* prize = Pending()) {
            wheel->SetRotationInDegrees(Wheel::TargetRotation(Current(), prize->Order, 1));
            wheel->SetCurrentProgress(1);
            wheel->GreyOutRewards(prize->Order);
        }
        ShowTexts();
    }

    void ShowTexts() {
        const int price = Current().PriceInTokens;
        owned->text =
            fmt::format("{} tokens\n{} coins\n{} cash\n{} stamina", Kept().Number(TOKENS),
                        Kept().Number(COINS), Kept().Number(CASH), Kept().Number(STAMINA));
        spinLabel->text = price == 0 ? "SPIN FOR FREE" : fmt::format("SPIN FOR {} TOKEN", price);
        const WoFRewardKwy* prize = isTurning ? nullptr : Pending();
        won->text = prize ? fmt::format("{} {}", prize->quantity, prize->LocalizedName) : "";
        spinButton->interactable = !Pending() && Kept().Number(TOKENS) >= price;
        claimButton->interactable = prize != nullptr;
    }

    void Add(const char* what, int amount) { Kept().SetNumber(what, Kept().Number(what) + amount); }

    void Spin() {
        const WoFConfiguration& next = Current();
        Random random;
        const std::size_t segment = Wheel::SelectTheReward(next, random.Between(0.0f, 100.0f));
        Add(TOKENS, -next.PriceInTokens);
        Kept().SetNumber(LAST_SPIN, Today());
        Kept().SetNumber(PENDING_WHEEL, next.Id);
        Kept().SetNumber(PENDING_ORDER, next.RewardsList[segment].Order);
        Kept().Save();
        isTurning = true;
        turnedFor = 0;
        ShowTexts();
    }
    void Claim() {
        const WoFRewardKwy& prize = *Pending();
        Add(prize.Name.c_str(), prize.quantity);
        Kept().Delete(PENDING_ORDER);
        Kept().Save();
        Show();
    }
    void BuyToken() {
        Add(TOKENS, 1);
        Kept().Save();
        ShowTexts();
    }
    void Clear() {
        for (const char* key : ALL)
            Kept().Delete(key);
        Kept().Save();
        isTurning = false;
        Show();
    }

    const WoFConfiguration freeWheel = MakeWheel(1, 0,
                                                 {{TOKENS, 1},
                                                  {COINS, 100},
                                                  {CASH, 10},
                                                  {STAMINA, 2},
                                                  {TOKENS, 1},
                                                  {COINS, 300},
                                                  {CASH, 15},
                                                  {STAMINA, 1},
                                                  {COINS, 200}});
    const WoFConfiguration paidWheel = MakeWheel(2, 1,
                                                 {{TOKENS, 2},
                                                  {COINS, 10000},
                                                  {CASH, 100},
                                                  {STAMINA, 5},
                                                  {TOKENS, 2},
                                                  {COINS, 30000},
                                                  {CASH, 150},
                                                  {STAMINA, 5},
                                                  {COINS, 20000}});
    Ref<WoFWheelView> wheel;
    Ref<Text> owned, won, spinLabel;
    Ref<Button> spinButton, claimButton;
    float secondsToTurn = 0, turnedFor = 0;
    int turns = 0;
    bool isTurning = false;
};
REGISTER_COMPONENT(GalleryWheel);

} // namespace Kwy
