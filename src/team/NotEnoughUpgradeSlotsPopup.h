#pragma once

#include "team/UpgradeSlots.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

class PriceLabel;

// The popup that opens when all slots of a kind are busy. It sells the next one, if there is one.
class NotEnoughUpgradeSlotsPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "NotEnoughSlotsInfoPopupModal";
    void Setup(UpgradeSlotType slotType, std::optional<UpgradeSlotItem> slot);

protected:
    void Wire(Wiring& w) override;

private:
    void UnlockWithHardCurrencyTapped();
    void SlotGiven();

    Ref<Text> titleLabel, descriptionLabel, noMoreSlotsLabel;
    Ref<PriceLabel> hardCurrencyLabel;
    Ref<Object> nextSlotPanel, allSlotsUsedPanel;
    std::vector<Ref<Object>> slotMarkers; // five, lit for each slot that he has
    std::optional<UpgradeSlotItem> slot;
};

} // namespace Kwy
