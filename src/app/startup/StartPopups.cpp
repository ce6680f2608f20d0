#include "app/startup/StartPopups.h"

#include "engine/App.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

namespace Kwy::StartPopups {

bool ShowError(const std::string& reason, Callback<> tryAgain) {
    const auto popup = ModalManager::Find<GenericInformationPopup>("ServerErrorPopupModal");
    if (!popup)
        return false;
    const App& app = App::Current();
    popup->SetAdditionalTextLabel(reason);
    popup->Setup(app.TextOf("ID_SERVER_ERROR_POPUP_HEADER"),
                 app.TextOf("ID_SERVER_ERROR_POPUP_DESCRIPTION"), app.TextOf("ID_RETRY"),
                 std::move(tryAgain));
    return true;
}

void ShowConnectionLost(bool isLost) {
    const auto popup = ModalManager::Find<AbstractModalController>("NoInternetModal");
    if (popup && isLost)
        popup->Open();
    else if (popup)
        popup->Disable();
}

} // namespace Kwy::StartPopups
