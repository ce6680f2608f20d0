#include "team/NotEnoughUpgradeSlotsPopup.h"

#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "team/PriceLabel.h"
#include "team/TeamManagmentScreen.h"
#include "ui/ModalManager.h"

namespace Kwy {

REGISTER_COMPONENT(NotEnoughUpgradeSlotsPopup);

namespace {

struct SlotTexts {
    const char *title, *description, *noMoreSlots;
};
constexpr SlotTexts TEXTS[] = {
    {"ID_YOUR_TRAINING_SLOTS", "ID_UPGRADE_SLOT_UNLOCK", "ID_NO_UPGRADE_SLOTS_AVAILABLE"},
    {"ID_YOUR_BIKE_SLOTS", "ID_BIKE_SLOT_UNLOCK", "ID_NO_BIKE_SLOTS_AVAILABLE"},
    {"ID_YOUR_ACTION_SLOTS", "ID_ACTION_SLOT_UNLOCK", "ID_NO_ACTION_SLOTS_AVAILABLE"},
    {"ID_YOUR_TECH_SLOTS", "ID_TECH_SLOT_UNLOCK", "ID_NO_TECH_SLOTS_AVAILABLE"}};
constexpr int ALL_SLOTS = Globals::MAX_UPGRADES_SLOTS_COUNT;

} // namespace

void ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType slotType) {
    const auto popup = ModalManager::Find<NotEnoughUpgradeSlotsPopup>();
    if (!popup)
        return;
    popup->Setup(slotType,
                 UpgradeSlotsService::GetUpgradeSlot(
                     slotType, UpgradeSlotsService::GetAmountOfUnlockedSlots(slotType) + 1));
    popup->Open();
}

void NotEnoughUpgradeSlotsPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, descriptionLabel, noMoreSlotsLabel, hardCurrencyLabel, nextSlotPanel,
         allSlotsUsedPanel, slotMarkers);
    w.Action("Unlock", &NotEnoughUpgradeSlotsPopup::UnlockWithHardCurrencyTapped);
}

void NotEnoughUpgradeSlotsPopup::Setup(UpgradeSlotType slotType,
                                       std::optional<UpgradeSlotItem> forSale) {
    slot = std::move(forSale);
    const SlotTexts& texts = TEXTS[int(slotType)];
    titleLabel->text = Localized(texts.title);
    descriptionLabel->text = Localized(texts.description);
    // The player may also buy a slot before he needs it.
    noMoreSlotsLabel->text =
        UpgradeSlotsService::HasFreeSlot(slotType) ? "" : Localized(texts.noMoreSlots);
    if (slot)
        hardCurrencyLabel->Show(slot->HardCurrencyPrice(),
                                PlayerInventory::Instance().HardCurrencyAmount() >=
                                    slot->HardCurrencyPrice());
    const int unlocked =
        slot ? UpgradeSlotsService::GetAmountOfUnlockedSlots(slot->SlotType) : ALL_SLOTS;
    nextSlotPanel->SetActive(unlocked < ALL_SLOTS);
    allSlotsUsedPanel->SetActive(unlocked >= ALL_SLOTS);
    for (std::size_t i = 0; i < slotMarkers.size(); ++i)
        slotMarkers[i]->SetActive(unlocked > int(i));
}

void NotEnoughUpgradeSlotsPopup::UnlockWithHardCurrencyTapped() {
    if (!slot)
        return;
    Helpers::ShowWaitingPopup(true);
    UpgradeSlotsService::UnlockWithHardCurrency(*slot, Bind([this] { SlotGiven(); }), Bind([this] {
        Helpers::ShowWaitingPopup(false);
        Close();
    }));
}

void NotEnoughUpgradeSlotsPopup::SlotGiven() {
    Helpers::ShowWaitingPopup(false);
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    if (const auto screen = TeamManagmentScreen::Made())
        screen->Refresh();
    Close();
}

} // namespace Kwy
