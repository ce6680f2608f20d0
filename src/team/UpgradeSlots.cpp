#include "team/UpgradeSlots.h"

#include "data/ItemDatabase.h"
#include "online/Neighbours.h"
#include "online/OrbituneManager.h"
#include "player/ICampHandlerService.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/Spending.h"
#include "team/TrainingManager.h"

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

// The highest slot counts, not the number of slots.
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
    default:
        return ServiceLocator::Instance().Camp
                   ? int(ServiceLocator::Instance().Camp->GetOngoingTechUpgrades().size())
                   : 0;
    }
}

bool UpgradeSlotsService::HasFreeSlot(UpgradeSlotType slotType) {
    return RunningLesson::IsMandatoryTutorialInProgress() ||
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

void UpgradeSlotsService::UnlockWithHardCurrency(const UpgradeSlotItem& slot, Callback<> callback,
                                                 ErrorCallback errorCallback) {
    const auto price = slot.SlotPrice();
    if (!price || !PlayerInventory::Instance().HasEnoughResourcesForPrice(*price)) {
        Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
        errorCallback(std::make_shared<Error>("Not enough funds"));
        return;
    }
    constexpr const char* NAMES[] = {"TRAINING", "BIKE", "ACTION", "TECH"};
    SoundManager::Instance().PlaySound("BUY");
    // Each slot is bought only once, so its order is named after it.
    const std::string label = slot.Item->Label();
    Player::Owe({label, {{label, 1}}, ItemsCollection::FromDictionary(price->ToDictionary())},
                OrbituneManager::Instance().Bind([=](Player::Payment payment) {
                    if (payment == Player::Payment::REFUSED || payment == Player::Payment::WAITS) {
                        Neighbours::ShowServerErrorInMenu();
                        errorCallback(std::make_shared<Error>("The slot was not paid yet"));
                        return;
                    }
                    ReportSpending(Globals::HARD_KEY, slot.HardCurrencyPrice(), "UpgradeSlot",
                                   std::string("Unlock") + NAMES[int(slot.SlotType)]);
                    callback();
                }));
}

} // namespace Kwy
