#include "menu/ScreenEntry.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(ScreenEntry);

void ScreenEntry::Wire(Wiring& w) {
    WIRE(screen);
    WIRE_OPTIONAL(badge, badgeLabel);
}

bool ScreenEntry::LeadsSomewhere() const {
    const Ref<ScreenManager> manager = ScreenManager::Instance();
    return manager && manager->HasScreen(screen);
}

void ScreenEntry::ShowBadge() {
    if (!LeadsSomewhere()) // the backend may have closed the screen meanwhile
        object->SetActive(false);
    if (!badge || !badgeLabel)
        return;
    const int waiting = Hub::CountBehind(screen);
    badge->SetActive(waiting > 0);
    badgeLabel->text = std::to_string(waiting);
}

void ScreenEntry::OnCreate() {
    if (!LeadsSomewhere())
        object->SetActive(false);
}

} // namespace Kwy
