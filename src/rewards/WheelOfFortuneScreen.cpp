#include "rewards/WheelOfFortuneScreen.h"

#include "backend/model/Resources.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Texts.h"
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
#include "rewards/AdsManager.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/WoFWheelView.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "shop/purchases/IAPManager.h"
#include "shop/purchases/ShopManager.h"
#include "shop/ui/BuyShopPackModalController.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(WheelOfFortuneScreen);

HUB_BADGE(WheelOfFortuneScreen) { // a free spin
    const WoFConfiguration* const wheel = Wheel::Current();
    return int(wheel && Wheel::IsFree(*wheel));
}

namespace {

constexpr const char* ONE_TOKEN = "IAP_Spin_Token-1";
constexpr const char* TICKING = "WOF_SOUND_LOOP";
constexpr float TICKS_AT_FULL_SPEED = 800; // degrees a second
constexpr double SECONDS_OF_DOUBLE_TAP = 1;

// None while the store does not sell it.
Shop::IAPPackagePtr TokenPackage() {
    return ItemDatabase::Instance().IsIAPExists(ONE_TOKEN)
               ? ItemDatabase::Instance().GetIAP(ONE_TOKEN)
               : nullptr;
}

std::string PriceOf(const Shop::IAPPackagePtr& package) {
    const StoreProduct* product =
        package && package->Content
            ? IAPManager::Instance().GetStoreProduct(package->Content->StoreId.value_or(""))
            : nullptr;
    return product ? product->priceText : "";
}

auto FindPack(const WoFReward& reward) {
    return ItemDatabase::Instance().FindShopPack(reward.Name);
}

} // namespace

void WheelOfFortuneScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    w("WheelView", WheelView);
    w("Message", Message);
    w("SpinTokenPrice", SpinTokenPrice);
    w("token", token);
    w("prizeImage", prizeImage);
    w("BgGlow", BgGlow);
    w("ClaimRewardButton", ClaimRewardButton);
    w("ClaimRewardLoader", ClaimRewardLoader);
    w("party", party);
    w("probabilitiesButton", probabilitiesButton);
    w("probabilitiesParent", probabilitiesParent);
    w("probabilityExplanationNameLabels", probabilityExplanationNameLabels);
    w("probabilityExplanationTapLabels", probabilityExplanationTapLabels);
    w("SpinButton", SpinButton);
    w("freeToken", freeToken);
    w("premiumToken", premiumToken);
    w("messageColor", messageColor);
    w("wonColor", wonColor);
    w.Optional("spinAnimationLength", spinAnimationLength);
    w.Optional("minNumberOfTurnsAfterSpin", minNumberOfTurnsAfterSpin);
    w.Optional("maxNumberOfTurnsAfterSpin", maxNumberOfTurnsAfterSpin);
    w.Action("Spin", &WheelOfFortuneScreen::OnSpinButtonPressed);
    w.Action("Claim", &WheelOfFortuneScreen::OnClaimRewardPressed);
    w.Action("OpenChances", &WheelOfFortuneScreen::OpenChances);
    w.Action("CloseChances", &WheelOfFortuneScreen::CloseChances);
    w.Action("ExplainChances", &WheelOfFortuneScreen::ExplainChances);
}

// Who returns finds the wheel on what he has won, or ready.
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
    prize = Wheel::PendingPrize();
    if (prize)
        shownWheel = prize->wheel;
    else if (const WoFConfiguration* current = Wheel::Current())
        shownWheel = *current; // else the last one stays
    if (shownWheel)
        WheelView->SetData(*shownWheel);
    if (prize) {
        WheelView->SetRotationInDegrees(
            Wheel::TargetRotation(prize->wheel, prize->reward.Order, 1));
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
    const std::string price = canSpin || IsSpinning() ? "" : PriceOf(TokenPackage());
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
        return tokens < 2 ? Localized(one)
                          : ReplaceAll(Localized(many), "{1}", std::to_string(tokens));
    };
    if (IsSpinning()) // what comes next can wait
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
            ReplaceAll(Localized("ID_WOF_NEXT_FREE"), "{1}",
                       Helpers::GetTimeLeftString(PlayerDailyTasks::GetDailyTasksResetDate() -
                                                  ServerTime::Now()));
}

void WheelOfFortuneScreen::OnUpdate() {
    if (state == State::TURNING)
        return Turn();
    messageTimer -= RealFrameSeconds();
    if (state != State::READY || messageTimer > 0)
        return;
    // Midnight, a price that the store has found, a token that arrived: only what changes is new.
    const WoFConfiguration* const current = Wheel::Current();
    if (current && shownWheel && current->Id != shownWheel->Id)
        Refresh();
    const bool canBuy = !PriceOf(TokenPackage()).empty();
    if (SpinButton->interactable != (current && (Wheel::CanSpin(current) || canBuy)))
        SetState(State::READY);
    ShowMessage();
}

// The spin

void WheelOfFortuneScreen::OnSpinButtonPressed() {
    const bool canSpin = Wheel::CanSpin(Wheel::Current());
    // CLAIM has just stood there, and nobody pays for having tapped it twice.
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
        return SetState(State::READY);
    SetState(State::TURNING);
    Random random;
    targetRotation =
        Wheel::TargetRotation(prize->wheel, prize->reward.Order,
                              random.Between(minNumberOfTurnsAfterSpin, maxNumberOfTurnsAfterSpin));
    animationTimer = 0;
    if (object->IsActive())
        SoundManager::Instance().PlaySound(TICKING, true);
}

void WheelOfFortuneScreen::Turn() {
    animationTimer += FrameSeconds();
    const float share = std::min(1.0f, animationTimer / spinAnimationLength);
    const float progress = Curve::EaseInOut().At(share);
    const float before = WheelView->GetRotationInDegrees();
    WheelView->SetRotationInDegrees(progress * targetRotation);
    WheelView->SetCurrentProgress(progress);
    if (const auto ticking = SoundManager::Instance().PlaySound(TICKING, true))
        ticking->pitch =
            std::max(0.05f, (WheelView->GetRotationInDegrees() - before) /
                                std::max(FrameSeconds(), 0.001f) / TICKS_AT_FULL_SPEED);
    if (share >= 1)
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
    party->SetActive(withParty);
    if (withParty)
        Tween::Punch(*prizeImage->object, 0.2f, 0.5f);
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

// The token that is missing

void WheelOfFortuneScreen::BuyToken() {
    const Shop::IAPPackagePtr package = TokenPackage();
    if (!package)
        return;
    const auto spin = Bind([this] {
        SetState(State::READY);
        if (Wheel::CanSpin(Wheel::Current())) // or he would be asked to pay once more
            OnSpinButtonPressed();
    });
    const auto goOn = Bind([this](ErrorPtr) { SetState(State::READY); });
    ShopManager::Instance().BuyIAPPackage(
        package, Bind([spin, goOn] {
            SoundManager::Instance().PlaySound("BUY");
            AdsManager::Instance().RefreshPlayerConfiguration();
            Phone::Current().analytics->Design("WoF:IAP:SingleTokenBought");
            PlayerInventory::Instance().LoadPlayerInventory(spin, goOn);
        }),
        Bind([this] { SetState(State::READY); }));
}

// The chances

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
        label->text = fmt::format("{}  <color=#FFCE4C>{}%</color>",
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
    void Wire(Wiring& w) override {
        w("iconActive", iconActive);
        w("iconDefault", iconDefault);
    }
    void OnEnable() override { updateTimer = 0; }
    void OnUpdate() override {
        updateTimer -= RealFrameSeconds();
        if (updateTimer > 0 || !PlayerInventory::Instance().IsLoaded())
            return;
        updateTimer += 2;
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
