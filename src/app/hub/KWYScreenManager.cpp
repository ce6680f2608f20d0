#include "app/hub/KWYScreenManager.h"

#include "app/hub/MainHUD.h"
#include "engine/Wiring.h"
#include "tutorial/TutorialController.h"

namespace Kwy {

REGISTER_COMPONENT(KWYScreenManager);

Ref<KWYScreenManager> KWYScreenManager::Instance() {
    return dynamic_cast<KWYScreenManager*>(ScreenManager::Instance().Get());
}

void KWYScreenManager::Wire(Wiring& w) {
    ScreenManager::Wire(w);
    w.Optional("topUI", topUI);
}

bool KWYScreenManager::ArePopupsAllowed() {
    return !TutorialController::IsMandatoryTutorialInProgress();
}

void KWYScreenManager::refreshUI() {
    if (topUI)
        topUI->refresh();
}

void KWYScreenManager::updateUI() {
    if (topUI)
        topUI->updateHUD(currentScreen);
}

void KWYScreenManager::ToTeam(int) {
    GoTo(TeamManagment);
}

void KWYScreenManager::ReloadMain() {}

void KWYScreenManager::GoToTeamNameChangeScreen() {}

void KWYScreenManager::ShowServerErrorPopup(const std::string&) {}

void KWYScreenManager::CheckOrbituneMaintenance() {}

} // namespace Kwy
