#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "team/UpgradeSlots.h"

#include <functional>

namespace Kwy {

// An upgrade as a slot shows it, whatever is improved.
struct RunningUpgrade {
    std::string title, shortTitle; // the second where the first has no room
    std::function<void(Ref<Image>)> showIcon;
    std::function<int()> secondsLeft, speedUpPrice; // cash; 0 is free
    std::function<void()> open;                     // what a tap on the slot leads to
};

// All that runs now and needs a slot of this kind. Features below say what runs in theirs.
std::vector<RunningUpgrade> RunningUpgrades(UpgradeSlotType slotType);
bool ProvideRunningUpgrades(UpgradeSlotType slotType, std::vector<RunningUpgrade> (*provide)());

// One of the places in which upgrades run: free, busy, for sale, or locked behind the one that is.
class UpgradeSlot : public Component {
public:
    void Setup(Callback<void(int index)> tapped, UpgradeSlotType slotType, int slotNumber);
    void Refresh(std::optional<RunningUpgrade> upgrade);

    int GetIndex() const { return slotNumber - 1; }
    bool CanBeBought() const;
    bool IsSomethingUpgrading() const { return upgrade.has_value(); }
    bool IsDone() const { return isDone; }
    // Of several that are done, one is the next step.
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
