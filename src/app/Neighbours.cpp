#include "integration/Neighbours.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "integration/OrbituneManager.h"
#include "integration/PlayerSide.h"
#include "runtime/Helpers.h"
#include "tutorial/TutorialController.h"
#include "ui/Neighbours.h"

#include <map>

// Answers for features that are not built yet. Each moves to its feature when that comes.
namespace Kwy {

namespace PlayerSide {

static const PerRun<std::map<std::string, std::string>> relations;

std::string ProfileId() {
    return "";
}
void SetStepDone(const std::string&) {}
std::string GetRelationId(const std::string& relationTypeName) {
    return (*relations)[relationTypeName];
}
void SetRelationId(const std::string& relationTypeName, const std::string& relationId,
                   Callback<> onSuccess, ErrorCallback) {
    (*relations)[relationTypeName] = relationId;
    onSuccess();
}

} // namespace PlayerSide

namespace Neighbours {

void WriteServerLog(const std::string& text) {
    Log::Warning(text);
}
void CheckMaintenanceInMenu() {}
void ShowServerErrorInMenu() {}

bool IsMandatoryTutorialInProgress() {
    return TutorialController::IsMandatoryTutorialInProgress();
}
void CheckForPromotionsAtExit(const std::string&) {}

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
