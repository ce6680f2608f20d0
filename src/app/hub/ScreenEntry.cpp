#include "app/hub/ScreenEntry.h"

#include "engine/Object.h"
#include "engine/Wiring.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(ScreenEntry);

void ScreenEntry::Wire(Wiring& w) {
    w("screen", screen);
}

bool ScreenEntry::LeadsSomewhere() const {
    const Ref<ScreenManager> manager = ScreenManager::Instance();
    return manager && manager->HasScreen(screen);
}

void ScreenEntry::OnCreate() {
    if (!LeadsSomewhere())
        object->SetActive(false);
}

} // namespace Kwy
