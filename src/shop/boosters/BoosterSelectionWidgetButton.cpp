#include "shop/boosters/BoosterSelectionWidgetButton.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "player/PlayerProfile.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BoostersManager.h"

namespace Kwy {

REGISTER_COMPONENT(BoosterSelectionWidgetButton);

void BoosterSelectionWidgetButton::Wire(Wiring& w) {
    WIRE(iconList, slots, emptySigns);
    w.Action("ButtonTapped", &BoosterSelectionWidgetButton::ButtonTapped);
}

void BoosterSelectionWidgetButton::OnCreate() {
    BoostersManager::Instance().AddListener(Bind([this] { Setup(); }));
}

void BoosterSelectionWidgetButton::OnEnable() {
    Setup();
}

// Slots whose booster another phone has used up are shown empty.
void BoosterSelectionWidgetButton::Setup() {
    for (std::size_t slot = 0; slot < iconList.size(); ++slot) {
        const BoosterType type = PlayerProfile::Instance().GetSelectedBooster(int(slot) + 1);
        SetupBooster(BoostersManager::Instance().HowMany(type) > 0 ? type : BoosterType::NONE,
                     slot);
    }
}

void BoosterSelectionWidgetButton::SetupBooster(BoosterType type, std::size_t slot) {
    iconList[slot]->object->SetActive(type != BoosterType::NONE);
    emptySigns[slot]->SetActive(type == BoosterType::NONE);
    LoadCorrectIcon(iconList[slot], type);
}

void BoosterSelectionWidgetButton::ButtonTapped() {
    if (const auto panel = BoosterSelectionWidget::InScene())
        panel->OpenClicked();
}

} // namespace Kwy
