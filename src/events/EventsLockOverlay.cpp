#include "events/EventsLockOverlay.h"

#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"

namespace Kwy {

REGISTER_COMPONENT(EventsLockOverlay);

constexpr float REFRESH_SECONDS = 3;

void EventsLockOverlay::Wire(Wiring& w) {
    WIRE(lockLabel);
}

void EventsLockOverlay::OnUpdate() {
    if (!TimeIsUp(lockUpdateTimer, REFRESH_SECONDS))
        return;
    const PlayerInventory& inventory = PlayerInventory::Instance();
    lockLabel->text = Localized(
        "ID_XP_LEVEL_REQUIRED",
        {"<color=sun>" + std::to_string(inventory.RequiredXPLevelForEvents()) + "</color>"});
    lockLabel->object->Parent()->SetActive(!inventory.AreEventsAvailable());
}

} // namespace Kwy
