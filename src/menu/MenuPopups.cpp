#include "backend/client/Maintenance.h"
#include "backend/client/Registry.h"
#include "base/Clock.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/DownloadAssetsModalController.h"
#include "online/OrbituneManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "ui/GenericPopups.h"

#include <algorithm>
#include <cmath>
#include <utility>

// What the menu does when the backend, the connection or the device have news, whatever screen is
// open.
namespace Kwy {

constexpr std::int64_t BYTES_FOR_SAVES = 10 << 20;

static std::string Marked(const std::string& teamName) {
    return " <color=asphalt-6>" + EscapeMarkup(teamName) + "</color>";
}

Ref<AbstractModalController> KWYScreenManager::NoInternetModal() {
    return ModalManager::Find<AbstractModalController>("NoInternetModal");
}

Ref<AbstractModalController> KWYScreenManager::ServerErrorModal() {
    return ModalManager::Find<AbstractModalController>("ServerErrorModal");
}

Ref<AbstractModalController> KWYScreenManager::MaintenancePopup() {
    return ModalManager::Find<AbstractModalController>("MaintenancePopupModal");
}

void KWYScreenManager::InitializePopups() {
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.OnSessionExpiredException =
        Bind([] { App::Current().LoadScene(Globals::START_SCENE_NAME); });
    backend.OnInternetConnectionLost = Bind([this] { OnInternetConnection(false); });
    backend.OnInternetConnectionRestored = Bind([this] { OnInternetConnection(true); });
    backend.OnServerErrorException =
        Bind([this](std::optional<std::string> text) { OnServerError(text); });
    backend.OnServerBusyErrorException = Bind([this] { OnServerError("Server busy"); });
    backend.OnNoFreeSpaceOnDevice = Bind([this](std::uint64_t needed, std::uint64_t available) {
        ShowNoSpaceAvailablePopup(needed, available);
    });
    backend.OnDownloadStarted = Bind([this](Ref<IOrbituneDownloader> downloader) {
        if (const auto popup = DownloadAssetsModal()) {
            popup->SetDownloader(downloader);
            OpenInteractiveElement(popup);
        }
    });
    if (const auto report = std::exchange(*NoSpaceAvailableState, std::nullopt))
        ShowNoSpaceAvailablePopup(report->SpaceNeeded, report->SpaceAvailable);
    if (std::exchange(*MISSED_RACE, false))
        ShowServerErrorPopup();
}

void KWYScreenManager::OnInternetConnection(bool isThere) {
    const Ref<AbstractModalController> popup = NoInternetModal(), error = ServerErrorModal();
    if (!isThere && error && error->IsStillOpen())
        error->Close(); // the popup about the connection says more
    if (!isThere)
        OpenInteractiveElement(popup);
    else if (popup)
        popup->Close();
    if (isThere)
        Player::PayOwed();
    const auto download = DownloadAssetsModal();
    if (isThere && download && download->IsActive())
        download->RetryDownload();
}

void KWYScreenManager::ShowServerErrorPopup() {
    OnServerError(std::nullopt);
}

void KWYScreenManager::OnServerError(const std::optional<std::string>& additionalText) {
    const Ref<AbstractModalController> popup = ServerErrorModal();
    if (auto* const message = dynamic_cast<GenericInformationPopup*>(popup.Get())) {
        message->SetAdditionalTextLabel(additionalText ? "error: " + *additionalText : "");
        message->Setup(Localized("ID_SERVER_ERROR_POPUP_HEADER"),
                       Localized("ID_SERVER_ERROR_POPUP_DESCRIPTION") + "\n" +
                           Localized("ID_YOUR_ID") +
                           Marked(PlayerProfile::Instance().UniqueTeamName()),
                       Localized("ID_LOGIN_OK_BTN"), {});
    }
    OpenInteractiveElement(popup);
}

// Asked before some errors are shown, so that they open no second popup.
bool KWYScreenManager::ErrorPopupVisible() {
    const auto isOpen = [](const Ref<AbstractModalController>& popup) {
        return popup && popup->object->IsActive();
    };
    return isOpen(ServerErrorModal()) || isOpen(NoInternetModal());
}

void KWYScreenManager::ShowNoSpaceAvailablePopup(std::uint64_t bytesNeeded,
                                                 std::uint64_t bytesAvailable) {
    if (const auto popup = NoSpaceAvailableModal()) {
        popup->Init(bytesNeeded, bytesAvailable);
        OpenInteractiveElement(popup);
    }
}

// Once in each run: the disk has refused to save the player's progress, and will do so until he
// makes room.
void KWYScreenManager::WarnOfFullPhone() {
    static const PerRun<bool> wasWarned;
    if (*wasWarned || !PlayerProfile::Instance().IsDiskFull())
        return;
    *wasWarned = true;
    const std::optional<std::int64_t> left = Phone::Current().device->FreeBytes();
    if (left && *left < BYTES_FOR_SAVES) // otherwise saving fails for another reason
        OrbituneManager::Instance().OnNoFreeSpaceOnDevice(std::uint64_t(BYTES_FOR_SAVES),
                                                          std::uint64_t(*left));
}

// --- Maintenance and new versions

void KWYScreenManager::CheckOrbituneMaintenance() {
    if (!PlayerProfile::Instance().IsLoaded())
        return; // the game has not logged in to a backend
    OrbituneManager& backend = OrbituneManager::Instance();
    App::Current().Runner().Start(backend.GetOrbituneMaintenanceInfo(
        Bind([this](bool isInMaintenance) { ShowMaintenancePopup(isInMaintenance); })));
    backend.GetGameMaintenanceInfo(Bind([this](bool maintenance, bool update, bool reload) {
                                       ShowReloadGameNeededPopup(maintenance, update, reload);
                                   }),
                                   false);
}

// How long the maintenance will still last, rounded up to minutes or hours.
static std::string BreakText(TimeSpan left, bool isShort) {
    const double amount =
        isShort ? std::ceil(left.TotalMinutes()) : std::floor(left.TotalHours()) + 1;
    return Format(Localized(isShort ? "ID_SHORT_MAINTENANCE_BODY" : "ID_MAINTENANCE_BREAK_BODY"),
                  {std::to_string(std::max(1, int(amount)))});
}

// Without an address the button only closes the game, and its caption says so.
static std::string CaptionFor(const std::string& address, const char* caption) {
    return Localized(address.empty() ? "ID_CLOSE" : caption);
}

static void LeaveGameFor(const std::string& address) {
    if (!address.empty())
        Phone::Current().device->OpenAddress(address);
    App::Current().Quit();
}

void KWYScreenManager::ShowMaintenancePopup(bool isInMaintenance) {
    using Larkvane::Orbitune::Services::Registry;
    if (!isInMaintenance)
        return; // the usual case: the popup is not even created
    const Ref<AbstractModalController> popup = MaintenancePopup();
    if (!popup)
        return;
    DateTime end = ServerTime::Now() + TimeSpan::FromMinutes(15);
    if (const auto info = Registry::ServerMaintenance().Info())
        end = info->EndTime;
    const TimeSpan left = end - DeviceClock::UtcNow();
    popup->SetBodyText(BreakText(left, left < TimeSpan::FromHours(1)));
    popup->confirmButton->object->Find<Text>()->text =
        CaptionFor(Globals::FACEBOOK_LIKE_LINK(), "ID_MAINTENANCE_BREAK_BUTTON");
    popup->confirmCallback = Bind([] { LeaveGameFor(Globals::FACEBOOK_LIKE_LINK()); });
    popup->Open();
}

void KWYScreenManager::ShowReloadGameNeededPopup(bool isInMaintenance, bool updateRequired,
                                                 bool reloadNeeded) {
    if (!isInMaintenance && !updateRequired && !reloadNeeded)
        return;
    const Ref<GenericConfirmationPopup> popup = ConfirmModal();
    const auto show = [&](const char* title, const std::string& description,
                          const std::string& button, Callback<void(bool)> action) {
        popup->Setup(Localized(title), description, button, button, std::move(action),
                     {.showCancelButton = false});
    };
    if (!popup)
        return;
    if (updateRequired) {
        show("ID_UPDATE_REQUIRED_TITLE", Localized("ID_UPDATE_REQUIRED_BODY"),
             CaptionFor(Globals::RATE_APP_LINK(), "ID_UPDATE_REQUIRED_BUTTON"),
             Bind([] { LeaveGameFor(Globals::RATE_APP_LINK()); }));
    } else if (isInMaintenance) {
        const OrbituneManager& backend = OrbituneManager::Instance();
        const TimeSpan whole = backend.GameMaintenanceEndDate - backend.GameMaintenanceStartDate;
        show("ID_MAINTENANCE_BREAK_TITLE",
             BreakText(backend.GameMaintenanceEndDate - ServerTime::Now(),
                       whole < TimeSpan::FromHours(1)),
             CaptionFor(Globals::FACEBOOK_LIKE_LINK(), "ID_MAINTENANCE_BREAK_BUTTON"),
             Bind([] { LeaveGameFor(Globals::FACEBOOK_LIKE_LINK()); }));
    } else if (reloadNeeded) {
        show("ID_GAME_RELOAD_NEEDED_TITLE", Localized("ID_GAME_RELOAD_NEEDED_DESCRIPTION"),
             Localized("ID_GAME_RELOAD"), Bind([] {
                 GameDataManager::Instance().isStaticDataLoaded = false;
                 *SCREEN_TO_REDIRECT = ScreenToRedirectType::MAIN;
                 *OrbituneManager::ResourcesInitializer = nullptr;
                 *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA = true;
                 Preferences& preferences = *Phone::Current().preferences;
                 preferences.SetText(
                     Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY, "1");
                 preferences.Save();
                 App::Current().LoadScene(Globals::START_SCENE_NAME);
             }));
    }
}

} // namespace Kwy
