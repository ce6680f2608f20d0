#include "team/TeamRoom.h"

#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "team/ActionsLevelingManager.h"

namespace Kwy {

REGISTER_COMPONENT(TeamRoom);

void TeamRoom::Wire(Wiring& w) {
    WIRE(coinLabel, cashLabel);
}

void TeamRoom::OnUpdate() {
    // The race actions are loaded after the player's data.
    if (ActionsLevelingManager::Instance().ActionLevelingDataList.empty())
        return;
    const PlayerInventory& inventory = PlayerInventory::Instance();
    coinLabel->text = std::to_string(inventory.SoftCurrencyAmount());
    cashLabel->text = std::to_string(inventory.HardCurrencyAmount());
    if (!isOpen)
        ScreenManager::Instance()->GoTo(KWYScreenManager::TeamManagment);
    isOpen = true;
}

} // namespace Kwy
