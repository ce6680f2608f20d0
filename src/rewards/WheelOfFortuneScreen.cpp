#include "rewards/WheelOfFortuneScreen.h"

#include "base/Numbers.h"
#include "data/DecimalText.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/DailyTasks.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/SpinTokens.h"
#include "rewards/WheelOfFortune.h"
#include "rewards/WoFWheelView.h"
#include "runtime/Controller.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/purchases/IAPManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(WheelOfFortuneScreen);

HUB_BADGE(WheelOfFortuneScreen) { // a free spin, or an unclaimed prize
    const WoFConfiguration* const wheel = Wheel::Current();
    return int((wheel && Wheel::IsFree(*wheel)) || Wheel::PendingPrize());
}

namespace {

constexpr const char* TICKING = "WOF_SOUND_LOOP";
constexpr float TICKS_AT_FULL_SPEED = 800; // degrees a second
constexpr double SECONDS_OF_DOUBLE_TAP = 1;

// The scale of the SPIN button.
constexpr float MIN_BUTTON_SIZE = 0.93f, MAX_BUTTON_SIZE = 1.02f, PRESSED_BUTTON_SIZE = 0.9f;
constexpr float MAX_CLAIM_SIZE = 1.04f, DIMMEST_GLOW = 0.5f;
constexpr double ANIMATION_SPEED = 2, ANIMATION_OFFSET = 0.5; // of the beat

// The colours of the confetti.
const std::vector<Color> FREE_COLORS = {{0, 0, 0.85f},     {0.33f, 0.75f, 1}, {0.22f, 0.36f, 0.6f},
                                        {0, 1, 1},         {0.2f, 0.4f, 1},   {0, 0.4f, 1},
                                        {0.4f, 0.6f, 0.9f}};
const std::vector<Color> PREMIUM_COLORS = {{1, 0.92f, 0.02f},    {1, 0, 0},       {1, 0.75f, 0},
                                           {1, 0.8f, 0.2f},      {1, 0.9f, 0.2f}, {1, 0.5f, 0.5f},
                                           {0.93f, 0.22f, 0.55f}};

auto FindPack(const WoFReward& reward) {
    return ItemDatabase::Instance().FindShopPack(reward.Name);
}

} // namespace

void WheelOfFortuneScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(WheelView, Title, Message, SpinTokenPrice, token, prizeImage, BgGlow, Glow,
         FreeGlowParticles, PaidGlowParticles, ClaimRewardButton, ClaimRewardLoader, party,
         probabilitiesButton, probabilitiesParent, probabilityExplanationNameLabels,
         probabilityExplanationTapLabels, SpinButton, freeToken, premiumToken, messageColor,
         wonColor);
    WIRE_OPTIONAL(spinAnimationLength, minNumberOfTurnsAfterSpin, maxNumberOfTurnsAfterSpin);
    w.Action("Spin", &WheelOfFortuneScreen::OnSpinButtonPressed);
    w.Action("Claim", &WheelOfFortuneScreen::OnClaimRewardPressed);
    w.Action("OpenChances", &WheelOfFortuneScreen::OpenChances);
    w.Action("CloseChances", &WheelOfFortuneScreen::CloseChances);
    w.Action("ExplainChances", &WheelOfFortuneScreen::ExplainChances);
}

void WheelOfFortuneScreen::OnCreate() {
    WheelOfFortune& engine = Wheel::Engine();
    engine.spinAnimationLength = spinAnimationLength;
    engine.minNumberOfTurnsAfterSpin = minNumberOfTurnsAfterSpin;
    engine.maxNumberOfTurnsAfterSpin = maxNumberOfTurnsAfterSpin;
}

// When the player comes back, the wheel shows his prize, or is ready for a spin.
void WheelOfFortuneScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    IAPManager::Instance().InitializePurchasing();
    if (state != State::STARTING && state != State::CLAIMING)
        Refresh();
}

void WheelOfFortuneScreen::TransitionOut(UIManager::IInteractiveElement* next,
                                         const Callbacks& callbacks) {
    if (state == State::TURNING)
        SoundManager::Instance().StopSound(TICKING);
    AbstractScreen::TransitionOut(next, callbacks);
}

void WheelOfFortuneScreen::Refresh() {
    WheelOfFortune& engine = Wheel::Engine();
    prize = engine.RestorePendingReward() ? Wheel::PendingPrize() : std::nullopt;
    if (prize)
        shownWheel = prize->wheel;
    else if (const WoFConfiguration* current = Wheel::Current())
        shownWheel = *current; // otherwise the last one stays
    if (shownWheel) {
        WheelView->SetData(*shownWheel);
        ShowKind();
    }
    if (prize) {
        WheelView->SetRotationInDegrees(engine.GetRotationInDegrees());
        WheelView->SetCurrentProgress(1);
        ShowPrize(false);
    } else {
        SetState(State::READY);
    }
}

void WheelOfFortuneScreen::SetState(State newState) {
    state = newState;
    const bool isWon = state == State::WON || state == State::CLAIMING;
    const WoFConfiguration* const current = Wheel::Current();
    const bool canSpin = Wheel::CanSpin(current);
    const std::string price =
        canSpin || IsSpinning() ? "" : Wheel::GetIAPPriceString(Wheel::GetSingleTokenIAP());
    SpinButton->interactable = state == State::READY && current && (canSpin || !price.empty());
    SpinTokenPrice->text = Localized("ID_WOF_SPIN_BUTTON") + (price.empty() ? "" : "\n" + price);
    SpinButton->object->SetActive(!isWon);
    ClaimRewardButton->SetActive(state == State::WON);
    ClaimRewardLoader->SetActive(state == State::CLAIMING);
    token->object->SetActive(!isWon);
    token->sprite = shownWheel && !Wheel::IsFree(*shownWheel) ? premiumToken : freeToken;
    prizeImage->object->SetActive(isWon);
    party->SetActive(false);
    probabilitiesButton->SetActive(state == State::READY && shownWheel);
    ShowChances(false);
    ShowMessage();
}

void WheelOfFortuneScreen::ShowMessage() {
    messageTimer = 1;
    const bool isWon = state == State::WON || state == State::CLAIMING;
    Message->color = isWon ? wonColor : messageColor;
    const WoFConfiguration* const current = Wheel::Current();
    const auto counted = [](const char* one, const char* many, int tokens) {
        return tokens < 2 ? Localized(one) : Localized(many, {std::to_string(tokens)});
    };
    if (IsSpinning()) // the message about the next spin can wait
        Message->text = "";
    else if (isWon)
        Message->text = Localized("ID_WOF_FOOTER_REWARD") + " " +
                        (prize->reward.IsPack ? prize->reward.LocalizedName
                                              : Helpers::WithAmount(prize->reward.quantity,
                                                                    prize->reward.LocalizedName));
    else if (!current)
        Message->text = Localized("ID_WOF_NONE");
    else if (Wheel::IsFree(*current))
        Message->text =
            counted("ID_WOF_FOOTER_FREE_SPIN", "ID_BLUE_SPIN_TOKEN_MORE", Wheel::BlueSpinTokens());
    else if (Wheel::SpinTokens() > 0)
        Message->text = counted("ID_WOF_FOOTER_PREMIUM_SPIN", "ID_PREMIUM_SPIN_TOKEN_MORE",
                                Wheel::SpinTokens());
    else
        Message->text =
            Localized("ID_WOF_NEXT_FREE",
                      {Helpers::GetTimeLeftString(PlayerDailyTasks::GetDailyTasksResetDate() -
                                                  ServerTime::Now())});
}

void WheelOfFortuneScreen::ShowKind() {
    const bool isFree = Wheel::IsFree(*shownWheel);
    FreeGlowParticles->SetActive(isFree);
    PaidGlowParticles->SetActive(!isFree);
    for (Particles* paper : party->FindAll<Particles>())
        paper->colors = isFree ? FREE_COLORS : PREMIUM_COLORS;
}

void WheelOfFortuneScreen::Shine() {
    const float beat =
        float(std::abs(std::sin(App::Current().RealTime() * ANIMATION_SPEED + ANIMATION_OFFSET)));
    const Color lower = Mix(Color(), wonColor, beat);
    Title->corners = {lower, Color(), Color(), lower};
    const bool isInviting = SpinButton->interactable;
    SpinButton->object->SetScale(isInviting ? Mix(MIN_BUTTON_SIZE, MAX_BUTTON_SIZE, beat)
                                            : PRESSED_BUTTON_SIZE);
    Glow->SetScale(SpinButton->object->Scale());
    Glow->SetActive(isInviting);
    Glow->opacity = beat;
    ClaimRewardButton->SetScale(Mix(1, MAX_CLAIM_SIZE, beat));
    BgGlow->opacity = state == State::READY ? Mix(DIMMEST_GLOW, 1, beat) : 1;
}

void WheelOfFortuneScreen::OnUpdate() {
    Shine();
    if (state == State::TURNING)
        return Turn();
    messageTimer -= RealFrameSeconds();
    if (state != State::READY || messageTimer > 0)
        return;
    // The day may change, the store may tell a price, a token may arrive. Only what has changed is
    // updated.
    const WoFConfiguration* const current = Wheel::Current();
    if (current && shownWheel && current->Id != shownWheel->Id)
        Refresh();
    const bool canBuy = !Wheel::GetIAPPriceString(Wheel::GetSingleTokenIAP()).empty();
    if (SpinButton->interactable != (current && (Wheel::CanSpin(current) || canBuy)))
        SetState(State::READY);
    ShowMessage();
}

// --- The spin

void WheelOfFortuneScreen::OnSpinButtonPressed() {
    const bool canSpin = Wheel::CanSpin(Wheel::Current());
    // CLAIM stood here a moment ago: a second tap on it must not buy a token.
    if (state != State::READY ||
        (!canSpin && App::Current().RealTime() < claimedAt + SECONDS_OF_DOUBLE_TAP))
        return;
    SoundManager::Instance().PlaySound("MENU_POPUP");
    if (!canSpin)
        return BuyToken();
    SetState(State::STARTING);
    Helpers::ShowWaitingPopup(true);
    PlayerProfile::Instance().SetStepDone("WoFUsed");
    DailyTasks::Count(DailyTaskType::SPIN_WHEEL_OF_FORTUNE);
    Wheel::Spin(Bind([this](bool hasStarted) { SpinEnded(hasStarted); }));
}

void WheelOfFortuneScreen::SpinEnded(bool hasStarted) {
    Helpers::ShowWaitingPopup(false);
    prize = hasStarted ? Wheel::PendingPrize() : std::nullopt;
    if (!prize)
        return Refresh(); // another phone may have won a prize
    SetState(State::TURNING);
    if (object->IsActive())
        SoundManager::Instance().PlaySound(TICKING, true);
}

void WheelOfFortuneScreen::Turn() {
    WheelOfFortune& engine = Wheel::Engine();
    engine.AnimateTheWheel(FrameSeconds());
    const float before = WheelView->GetRotationInDegrees();
    WheelView->SetRotationInDegrees(engine.GetRotationInDegrees());
    WheelView->SetCurrentProgress(engine.GetRotationProgress());
    const auto& loops = SoundManager::Instance().PlayingMusics();
    if (const auto ticking = loops.find(TICKING); ticking != loops.end()) // none if he has left
        ticking->second->pitch =
            std::max(0.05f, (WheelView->GetRotationInDegrees() - before) /
                                std::max(FrameSeconds(), 0.001f) / TICKS_AT_FULL_SPEED);
    if (engine.IsRotationFinished())
        OnSpinFinished();
}

void WheelOfFortuneScreen::OnSpinFinished() {
    SoundManager& sounds = SoundManager::Instance();
    sounds.StopSound(TICKING);
    sounds.PlaySound("COLLECT_POINTS");
    sounds.PlaySound("PODIUM");
    WheelView->GreyOutRewards(prize->reward.Order);
    ShowPrize(true);
}

void WheelOfFortuneScreen::ShowPrize(bool withParty) {
    SetState(State::WON);
    WoFRewardEntry::LoadIcon(prizeImage, prize->reward, Wheel::IsFree(prize->wheel));
    party->SetActive(withParty && Controller::Instance().QualityHD());
    if (withParty)
        for (const Ref<Object>& shown : {Ref<Object>(prizeImage->object), BgGlow})
            Tween::Punch(*shown, 0.2f, 0.5f);
}

void WheelOfFortuneScreen::OnClaimRewardPressed() {
    if (state != State::WON || !prize)
        return;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    SetState(State::CLAIMING);
    Wheel::Claim(*prize, Bind([this](bool isPaid) {
        Helpers::ShowWaitingPopup(false);
        if (!isPaid)
            return SetState(State::WON);
        SoundManager::Instance().PlaySound("TRAINING_SPEEDUP");
        claimedAt = App::Current().RealTime();
        KWYScreenManager::Instance()->refreshUI();
        Refresh();
    }));
}

// --- Buying a token

void WheelOfFortuneScreen::BuyToken() {
    const Wheel::TokenPackage token = Wheel::GetSingleTokenIAP();
    if (!token)
        return;
    Wheel::BuySpinIAP(token, Bind([this] {
                          SoundManager::Instance().PlaySound("BUY");
                          SetState(State::READY);
                          if (Wheel::CanSpin(Wheel::Current())) // or he would be asked to pay again
                              OnSpinButtonPressed();
                          Phone::Current().analytics->Design("WoF:IAP:SingleTokenBought");
                      }),
                      Bind([this] { SetState(State::READY); }));
}

// --- The chances

void WheelOfFortuneScreen::ShowChances(bool shown) {
    probabilitiesParent->SetActive(shown && shownWheel);
    if (!shown || !shownWheel)
        return;
    for (std::size_t i = 0; i < probabilityExplanationNameLabels.size(); ++i) {
        const Ref<Text>& label = probabilityExplanationNameLabels[i];
        const bool isShown = i < shownWheel->RewardsList.size();
        label->object->Parent()->SetActive(isShown);
        if (!isShown)
            continue;
        const WoFRewardKwy& reward = shownWheel->RewardsList[i];
        const int quantity = Wheel::QuantityOf(reward);
        label->text = fmt::format("{}  <color=sun>{}%</color>",
                                  quantity > 1 ? Helpers::WithAmount(quantity, reward.LocalizedName)
                                               : reward.LocalizedName,
                                  DecimalText(reward.Probability, 1));
        probabilityExplanationTapLabels[i]->SetActive(reward.IsPack && FindPack(reward));
    }
}

void WheelOfFortuneScreen::ExplainChances(std::string segment) {
    const auto popup = screenManager->PackProbabilitiesPopupModal();
    const auto pack = FindPack(shownWheel->RewardsList.at(std::size_t(ParseInt(segment))));
    if (popup && pack)
        popup->Setup(pack);
}

// The tile on the hub shows a coloured wheel while a spin is free.
class WheelOfFortuneButton : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(iconActive, iconDefault); }
    void OnEnable() override { updateTimer = 0; }
    void OnUpdate() override {
        if (!PlayerInventory::Instance().IsLoaded() || !TimeIsUp(updateTimer, 2))
            return;
        const WoFConfiguration* const wheel = Wheel::Current();
        object->Children().front()->Get<Image>()->sprite =
            wheel && Wheel::IsFree(*wheel) ? iconActive : iconDefault;
    }

private:
    std::shared_ptr<const Picture> iconActive, iconDefault;
    float updateTimer = 0; // seconds
};
REGISTER_COMPONENT(WheelOfFortuneButton);

} // namespace Kwy
