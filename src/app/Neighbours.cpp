#include "integration/Neighbours.h"

#include "app/hub/KWYScreenManager.h"
#include "base/Log.h"
#include "integration/OrbituneManager.h"
#include "player/Neighbours.h"
#include "runtime/Helpers.h"
#include "tutorial/TutorialController.h"
#include "ui/Neighbours.h"

// Answers for features that are not built yet. Each moves to its feature when that comes.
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
void CheckForPromotionsAtExit(const std::string&) {}

void ReportAchievement(std::string_view) {}
void AddFansToCurrentClanGoal(int) {}
void StaminaSpent(int) {}
float CampInfluence(std::string_view, float otherwise) {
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
void ShowNotEnoughFundsPopup(const std::string& itemLabel) {
    if (itemLabel != "C_SOFT" && itemLabel != "C_HARD")
        Log::Error("Not enough funds popup not defined for: " + itemLabel);
}

} // namespace Helpers

} // namespace Kwy
