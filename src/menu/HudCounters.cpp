#include "menu/HudCounters.h"

#include "base/Numbers.h"
#include "data/DecimalText.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>

namespace Kwy {

REGISTER_COMPONENT(CurrencyController);
REGISTER_COMPONENT(LevelXpController);
REGISTER_COMPONENT(StaminaController);

// The bar's right anchor sets its length.
static void ShowShare(const Ref<Image>& bar, float share) {
    if (!bar)
        return;
    bar->visible = share > 0; // an empty bar would still show its round ends
    bar->object->SetAnchors(bar->object->GetPlace().anchorMin, {share, 1});
    bar->object->SetPosition({});
}

// --- Coins and cash

void CurrencyController::Wire(Wiring& w) {
    WIRE_OPTIONAL(hardCurrencyLabel, softCurrencyLabel);
}

// Rounded down, so that a player never believes that he can pay what he can't.
std::string CurrencyController::GetShorterNumberString(std::string_view digits) {
    const std::size_t length = digits.size(), whole = length % 3;
    std::string shorter(digits.substr(0, 3));
    if (whole > 0)
        shorter.insert(whole, ".");
    return DecimalText(shorter) + (length <= 6 ? " K" : length <= 9 ? " M" : " B");
}

std::string CurrencyController::GetStringValueWithShortcut(int value) {
    const std::int64_t amount = std::abs(std::int64_t(value));
    const std::string digits = std::to_string(amount);
    return (value < 0 ? "-" : "") + (amount > 9999 ? GetShorterNumberString(digits) : digits);
}

static bool AreCoinsOwed() {
    const auto& owed = PlayerState().Owed.entries;
    return std::ranges::any_of(
        owed, [](const Player::OwedReward& reward) { return reward.items.Has(Globals::SOFT_KEY); });
}

void CurrencyController::SetLabelWithShortcut(const Ref<Text>& label, int value) {
    if (label)
        label->text = GetStringValueWithShortcut(value);
}

void CurrencyController::RefreshCurrency() {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        animateTime = animateTimer = 0;
    SetLabelWithShortcut(hardCurrencyLabel, PlayerInventory::Instance().HardCurrencyAmount());
    if (IsCounting())
        return; // the counting goes on
    if (IsLessonsPrice() ? !RunningLesson::IsMandatoryTutorialInProgress() : !AreCoinsOwed())
        animateByAmount = 0; // all coins have arrived
    SetLabelWithShortcut(softCurrencyLabel, CoinsWithCounted());
}

// The counted coins stay on display until the payment has arrived. The player may spend others
// meanwhile.
int CurrencyController::CoinsWithCounted() {
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    if (IsLessonsPrice() ? coins < cache : coins > cache)
        animateByAmount = 0;
    cache = coins;
    return coins + animateByAmount;
}

void CurrencyController::AnimateBy(int amount, float time, float delay) {
    animateByAmount = amount;
    animateTime = time;
    animateTimer = time + delay;
    cache = PlayerInventory::Instance().SoftCurrencyAmount();
}

void CurrencyController::OnUpdate() {
    // During a lesson the lesson itself changes the numbers.
    if (!IsCounting() && TimeIsUp(timer, 1) && PlayerProfile::Instance().IsLoaded() &&
        !RunningLesson::IsMandatoryTutorialInProgress())
        RefreshCurrency();
    if (!IsCounting() || !softCurrencyLabel)
        return;
    animateTimer -= RealFrameSeconds();
    if (animateTimer > 0 && animateTimer < animateTime)
        softCurrencyLabel->text =
            GroupedText(cache + int((1 - animateTimer / animateTime) * float(animateByAmount)));
    else if (animateTimer <= 0) {
        animateTime = 0;
        timer = 1; // the coins that were counted may not have arrived yet
        softCurrencyLabel->text = GroupedText(CoinsWithCounted());
    }
}

// --- The level

void LevelXpController::Wire(Wiring& w) {
    WIRE_OPTIONAL(levelLabel, levelProgressNumbersLabel, levelProgressBar);
}

void LevelXpController::Refresh() {
    const Player::PlayerStateData& player = PlayerState();
    const int before = player.Level() > 1 ? player.XPNeededForPreviousLevel() : 0;
    const int next = player.XPNeededForNextLevel();
    if (levelLabel)
        levelLabel->text = std::to_string(player.Level());
    if (levelProgressNumbersLabel) // beyond the last level it shows the total
        levelProgressNumbersLabel->text =
            before < next ? fmt::format("{}/{}", player.XP() - before, next - before)
                          : std::to_string(player.XP());
    ShowShare(levelProgressBar, player.LevelProgress());
}

// --- Stamina

void StaminaController::Wire(Wiring& w) {
    WIRE_OPTIONAL(labelCounter, labelTimer, progressBarImage, timerPlate);
}

void StaminaController::OnUpdate() {
    if (TimeIsUp(timer, 1))
        UpdateStaminaCounter();
}

void StaminaController::UpdateStaminaCounter() {
    if (!PlayerProfile::Instance().IsLoaded())
        return;
    Player::PlayerStateData& player = PlayerState();
    player.CheckTourTicketRefill(); // on every page, since races check what has come back
    const int tickets = player.TourTickets();
    const int maximum = GameDataManager::Instance().TourTicketStaticData.MaxTickets;
    const bool isFull = player.IsTickesFull();
    if (labelCounter)
        labelCounter->text = fmt::format("{}/{}", tickets, maximum);
    if (labelTimer)
        labelTimer->text =
            isFull ? Localized("ID_FULL")
                   : Localized("ID_RESTORE_IN") + " " + player.GetTimeLeftForNextTourTicket();
    if (timerPlate)
        timerPlate->SetActive(!isFull);
    // Without a maximum nothing holds the player back, so the bar is full.
    ShowShare(progressBarImage, maximum < 1 ? 1 : std::min(1.0f, float(tickets) / float(maximum)));
}

} // namespace Kwy
