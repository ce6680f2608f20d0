#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "team/UpgradeSlots.h"

#include <functional>

namespace Kwy {

// An upgrade of any kind, as a slot shows it.
struct RunningUpgrade {
    std::string title, shortTitle; // the second is used if the first is too long
    std::function<void(Ref<Image>)> showIcon;
    std::function<int()> secondsLeft, speedUpPrice; // cash; 0 is free
    std::function<void()> open;                     // called by a tap on the slot
};

// All running upgrades that need a slot of this kind. Later folders add theirs with
// ProvideRunningUpgrades().
std::vector<RunningUpgrade> RunningUpgrades(UpgradeSlotType slotType);
bool ProvideRunningUpgrades(UpgradeSlotType slotType, std::vector<RunningUpgrade> (*provide)());

// One of the slots in which upgrades run. It is free, busy, for sale, or locked until the slot
// before it is bought.
class UpgradeSlot : public Component {
public:
    void Setup(Callback<void(int index)> tapped, UpgradeSlotType slotType, int slotNumber);
    void Refresh(std::optional<RunningUpgrade> upgrade);

    int GetIndex() const { return slotNumber - 1; }
    bool CanBeBought() const;
    bool IsSomethingUpgrading() const { return upgrade.has_value(); }
    bool IsDone() const { return isDone; }
    // Shows that the upgrade can be claimed. `isNextStep` marks the one that the player should
    // claim first.
    void ShowClaim(bool isNextStep);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void SlotTapped();
    void ShowPanel(const Ref<Object>& panel);
    void CountDown();

    Ref<Text> title, countdownLabel, priceLabel, slotNumberLabel, slotPriceLabel, freeSentence;
    Color runningColor, doneColor; // of the countdown
    Ref<Image> icon;
    Ref<Object> freePanel, busyPanel, toUnlockPanel, lockedPanel;
    bool isDone = false;
    Ref<Object> claimButton, laterClaimButton, speedUpButton, price, freeLabel, notificationGlow;

    Callback<void(int)> slotTapped;
    UpgradeSlotType slotType = UpgradeSlotType::TRAINING;
    int slotNumber = 1;
    std::optional<RunningUpgrade> upgrade;
    float timer = 0; // seconds until the next look
};

} // namespace Kwy
