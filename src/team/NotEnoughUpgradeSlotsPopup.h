#pragma once

#include "team/UpgradeSlots.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

class PriceLabel;

// All slots of a kind are busy: the next one is for sale, as long as there is one.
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
    std::vector<Ref<Object>> slotMarkers; // of the five, lit as far as they are unlocked
    std::optional<UpgradeSlotItem> slot;
};

} // namespace Kwy
