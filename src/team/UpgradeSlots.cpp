#include "team/UpgradeSlots.h"

#include "backend/model/Transactions.h"
#include "base/Numbers.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "integration/OrbituneItemsRequests.h"
#include "integration/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/Spending.h"
#include "team/TrainingManager.h"
#include "tutorial/TutorialController.h"

#include <algorithm>

namespace Kwy {

static UpgradeSlotType SlotTypeOf(const std::string& name) {
    return name == "tech"     ? UpgradeSlotType::TECH
           : name == "bike"   ? UpgradeSlotType::BIKE
           : name == "action" ? UpgradeSlotType::ACTION
                              : UpgradeSlotType::TRAINING;
}

UpgradeSlotItem::UpgradeSlotItem(std::shared_ptr<const InventoryItem> item)
    : Item(std::move(item)),
      SlotType(SlotTypeOf(Item->orbituneItem->GetValueFromProperties("type").TextOr(""))),
      SlotNumber(Item->orbituneItem->GetValueFromProperties("slot").IntOr(0)) {}

std::optional<Price> UpgradeSlotItem::SlotPrice() const {
    const std::vector<Price>* prices = Item->Prices();
    return prices && !prices->empty() ? std::optional(prices->front()) : std::nullopt;
}

int UpgradeSlotItem::HardCurrencyPrice() const {
    int amount = 0;
    if (const auto price = SlotPrice())
        for (const auto& [currency, due] : *price)
            amount = int(due);
    return amount;
}

// The highest number counts, not how many slots there are.
int UpgradeSlotsService::GetAmountOfUnlockedSlots(UpgradeSlotType slotType) {
    int unlocked = 0;
    for (const auto& item : PlayerInventory::Instance().GetUpgradeSlots()) {
        const UpgradeSlotItem slot(item);
        if (slot.SlotType == slotType)
            unlocked = std::max(unlocked, slot.SlotNumber);
    }
    return unlocked;
}

int UpgradeSlotsService::GetAmountOfOngoingUpgrades(UpgradeSlotType slotType) {
    switch (slotType) {
    case UpgradeSlotType::TRAINING:
        return TrainingManager::Instance().HowManyRidersUpgrading();
    case UpgradeSlotType::BIKE:
        return BikeManager::Instance().HowManyPlayerRidersBikesUpgrading();
    case UpgradeSlotType::ACTION:
        return ActionsLevelingManager::Instance().GetOngoingUpgradesCount();
    default: // the camp has no technologies yet
        return 0;
    }
}

bool UpgradeSlotsService::HasFreeSlot(UpgradeSlotType slotType) {
    return TutorialController::IsMandatoryTutorialInProgress() ||
           GetAmountOfOngoingUpgrades(slotType) < GetAmountOfUnlockedSlots(slotType);
}

std::optional<UpgradeSlotItem> UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType slotType,
                                                                   int slotNumber) {
    for (const auto& item : ItemDatabase::Instance().GetUpgradeSlotsList()) {
        UpgradeSlotItem slot(item);
        if (slot.SlotType == slotType && slot.SlotNumber == slotNumber)
            return slot;
    }
    return {};
}

static Task Unlock(UpgradeSlotItem slot, Callback<> callback, ErrorCallback errorCallback) {
    constexpr const char* NAMES[] = {"TRAINING", "BIKE", "ACTION", "TECH"};
    std::optional<FailedAnswer> failed;
    try {
        Answer<Entities::BuyTransaction> bought;
        OrbituneItemsRequests::BuyItemByLabel(slot.Item->Label(), *slot.SlotPrice(), bought,
                                              bought);
        co_await bought;
        ReportSpending(Globals::HARD_KEY, slot.HardCurrencyPrice(), "UpgradeSlot",
                       std::string("Unlock") + NAMES[int(slot.SlotType)]);
        Answer<> inventory;
        PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
        co_await inventory;
    } catch (const FailedAnswer& failure) {
        failed = failure;
    }
    if (failed)
        errorCallback(failed->error);
    else
        callback();
}

void UpgradeSlotsService::UnlockWithHardCurrency(const UpgradeSlotItem& slot, Callback<> callback,
                                                 ErrorCallback errorCallback) {
    const auto price = slot.SlotPrice();
    if (!price || !PlayerInventory::Instance().HasEnoughResourcesForPrice(*price))
        errorCallback(std::make_shared<Error>("Not enough funds"));
    else
        OrbituneManager::Instance().Start(
            Unlock(slot, std::move(callback), std::move(errorCallback)));
}

} // namespace Kwy
