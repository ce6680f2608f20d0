#include "camp/BuildingInfo.h"

#include "base/Texts.h"
#include "camp/BuildingMaster.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(BuildingInfo);

constexpr float ABOVE_ROOF = 24, HIGHEST = 428;

void BuildingInfo::Wire(Wiring& w) {
    WIRE(selectedStateParent, nameLabel, levelLabel, upgradeButton, functionButton, functionImage,
         functionLabel, functionBadge, functionAmountLabel, xpLevelLockParent, opensLabel,
         xpLevelLockLabel);
    WIRE_OPTIONAL(hiddenMeanwhile);
    w.Action("DetailsOpen", &BuildingInfo::DetailsOpen);
    w.Action("Upgrade", &BuildingInfo::Upgrade);
    w.Action("BuildingRedirection", &BuildingInfo::BuildingRedirection);
}

void BuildingInfo::Show(BuildingMaster& tapped) {
    house = &tapped;
    object->SetActive(true);
    object->SetPosition(
        {object->Position().x,
         BuildingMaster::FEET + std::min(house->RoofHeight() + ABOVE_ROOF, HIGHEST)});
    Refresh();
    ShowOthers(false);
}

void BuildingInfo::Hide() {
    if (!house)
        return;
    house = nullptr;
    object->SetActive(false);
    ShowOthers(true);
}

// The hub's other elements only become invisible, so they go on working.
void BuildingInfo::ShowOthers(bool areShown) {
    for (const Ref<Object>& other : hiddenMeanwhile) {
        other->opacity = areShown;
        other->takesTouches = areShown;
    }
}

bool BuildingInfo::IsShowing(const BuildingMaster& asked) const {
    return house == &asked;
}

void BuildingInfo::Refresh() {
    if (!house)
        return;
    const UpgradableEntityHandler& entity = *house->GetDataHandler();
    const bool isLocked = house->IsLockedByLevel();
    nameLabel->text = Bridge().GetLocalizedString(entity.GetConfig()->NameLocId);
    levelLabel->object->SetActive(!isLocked);
    levelLabel->text =
        Bridge().GetLocalizedString("ID_LEVEL") + " " + std::to_string(entity.GetLevel());
    selectedStateParent->SetActive(!isLocked);
    xpLevelLockParent->SetActive(isLocked);
    opensLabel->text = Bridge().GetLocalizedString(entity.GetConfig()->UnlockFeature);
    xpLevelLockLabel->text = ReplaceAll(Bridge().GetLocalizedString("ID_LEVEL_REQUIRED"), "{1}",
                                        std::to_string(entity.GetConfig()->RequiredXPLevel));
    upgradeButton->look = entity.GetNextConfig() ? Tint::PLAIN : Tint::GREY;
    functionButton->SetActive(house->BuildingHasRedirection());
    functionImage->sprite = Picture::Named(house->FunctionIcon());
    functionLabel->text = Bridge().GetLocalizedString(house->FunctionCaption());
    const int news = house->GetAmountOfNotificationsOnBuilding() +
                     house->GetAmountOfNotificationsOnBuildingUnusedSlots();
    functionBadge->SetActive(news > 0);
    functionAmountLabel->text = std::to_string(news);
}

// The button waits until the building's last order has an answer.
void BuildingInfo::OnUpdate() {
    if (house)
        upgradeButton->interactable = !house->GetDataHandler()->IsWaitingForServerResponse();
}

void BuildingInfo::DetailsOpen() {
    if (house)
        house->DetailsOpen();
}
void BuildingInfo::Upgrade() {
    if (house)
        house->Upgrade();
}
void BuildingInfo::BuildingRedirection() {
    if (house)
        house->BuildingRedirection();
}

} // namespace Kwy::CampBuilder
