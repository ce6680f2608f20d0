#include "integration/Neighbours.h"

#include "app/hub/KWYScreenManager.h"
#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "integration/OrbituneManager.h"
#include "player/Neighbours.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "tutorial/TutorialController.h"
#include "ui/GenericPopups.h"
#include "ui/Neighbours.h"
#include "ui/ScreenManager.h"

// What lies above asks these of features below. A weak answer holds until a feature brings its own:
// that one counts by being there, in the feature's source.
#define UNTIL_THEN [[gnu::weak]]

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

bool IsMandatoryTutorialInProgress() {
    return TutorialController::IsMandatoryTutorialInProgress();
}

UNTIL_THEN void ReportAchievement(std::string_view) {}
UNTIL_THEN void AddFansToCurrentClanGoal(int) {}
UNTIL_THEN bool RidesForClan(int) {
    return false;
}
UNTIL_THEN void StaminaSpent(int) {}
UNTIL_THEN float CampInfluence(std::string_view, float otherwise) {
    return otherwise;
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
