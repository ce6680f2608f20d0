#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/InventoryItem.h"
#include "engine/Task.h"

#include <memory>
#include <optional>
#include <vector>

namespace Kwy {

// The kinds of upgrades, each with slots of its own. The pages of team management have the same
// numbers.
enum class UpgradeSlotType { TRAINING, BIKE, ACTION, TECH };

// A slot that the catalogue sells.
struct UpgradeSlotItem {
    std::shared_ptr<const InventoryItem> Item;
    UpgradeSlotType SlotType = UpgradeSlotType::TRAINING;
    int SlotNumber = 0; // 1 to 5

    explicit UpgradeSlotItem(std::shared_ptr<const InventoryItem> item);
    std::optional<Price> SlotPrice() const;
    int HardCurrencyPrice() const;
};

// How many upgrades of a kind may run at once, and how many do. A finished upgrade holds its slot
// until it is claimed.
class UpgradeSlotsService {
public:
    static int GetAmountOfUnlockedSlots(UpgradeSlotType slotType);
    static int GetAmountOfOngoingUpgrades(UpgradeSlotType slotType);
    // Whether another upgrade of that kind may start.
    static bool HasFreeSlot(UpgradeSlotType slotType);
    static std::optional<UpgradeSlotItem> GetUpgradeSlot(UpgradeSlotType slotType, int slotNumber);
    static void UnlockWithHardCurrency(const UpgradeSlotItem& slot, Callback<> callback,
                                       ErrorCallback errorCallback);
};

// Opens the popup which says that all slots of this kind are busy and sells the next one.
void ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType slotType);

} // namespace Kwy
