#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <string_view>

// The counters of the top bar. Each shows what the player has, on the labels that its scene gives
// it.
namespace Kwy {

// Coins and cash in short numbers. Coins that fly in are counted up in full. The counter looks once
// a second, since payments may arrive at any time.
class CurrencyController : public Component {
public:
    void RefreshCurrency(); // also ends a count, but not in the lessons of the first start
    void AnimateBy(int amount, float time, float delay);

    static std::string GetStringValueWithShortcut(int value); // "12.3 K"
    static std::string GetShorterNumberString(std::string_view digits);
    static void SetLabelWithShortcut(const Ref<Text>& label, int value); // `label` may be none

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    bool IsCounting() const { return animateTime > 0; }
    // Only a lesson counts coins down, and it does so before the price is paid.
    bool IsLessonsPrice() const { return animateByAmount < 0; }
    int CoinsWithCounted();

    Ref<Text> hardCurrencyLabel, softCurrencyLabel;
    float animateTime = 0, animateTimer = 0; // seconds
    int animateByAmount = 0;
    int cache = 0;   // the coins at the last look
    float timer = 0; // seconds until the next look
};

// The player's level, and how far the next one is.
class LevelXpController : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> levelLabel, levelProgressNumbersLabel;
    Ref<Image> levelProgressBar;
};

// Stamina and the time to the next ticket. It looks once a second, so whatever spends or grants
// tickets need not know about it.
class StaminaController : public Component {
public:
    void UpdateStaminaCounter();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> labelCounter, labelTimer;
    Ref<Image> progressBarImage;
    Ref<Object> timerPlate; // hidden while the stamina is full
    float timer = 0;        // seconds until the next look
};

} // namespace Kwy
