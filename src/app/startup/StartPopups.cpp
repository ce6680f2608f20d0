#include "app/startup/StartPopups.h"

#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

namespace Kwy::StartPopups {

constexpr std::int64_t LEAST_ROOM = 20'000'000; // bytes that a start may need

bool ShowError(const std::string& reason, Callback<> tryAgain) {
    if (const auto left = Phone::Current().device->FreeBytes(); left && *left < LEAST_ROOM)
        return ShowFullPhone(LEAST_ROOM, std::uint64_t(*left), std::move(tryAgain));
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

bool ShowFullPhone(std::uint64_t needed, std::uint64_t left, Callback<> tryAgain) {
    const auto popup = ModalManager::Find<NoSpaceAvailableModalController>();
    if (!popup)
        return false;
    // The popup's only button tries again, after the player has made room.
    popup->buttonClose->object->Find<Text>()->text = App::Current().TextOf("ID_RETRY");
    popup->buttonClose->clicked = App::Current().Runner().Bind([popup, tryAgain] {
        popup->Close();
        tryAgain();
    });
    popup->Open(needed, left);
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
