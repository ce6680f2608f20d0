#include "online/Neighbours.h"

#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "player/Neighbours.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {

namespace Neighbours {

void CheckMaintenanceInMenu() {
    if (const auto menu = KWYScreenManager::Instance())
        menu->CheckOrbituneMaintenance();
}
void ShowServerErrorInMenu() {
    if (const auto menu = KWYScreenManager::Instance(); menu && !menu->ErrorPopupVisible())
        menu->ShowServerErrorPopup();
}

void RefreshTopBar() {
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
}

} // namespace Neighbours

namespace Helpers {

void ShowWaitingPopup(bool show) {
    OrbituneManager::Instance().ShowWaitingPopup(show);
}
bool IsShowingWaitingPopup() {
    return OrbituneManager::Instance().IsShowingWaitingPopup();
}
} // namespace Helpers

} // namespace Kwy
