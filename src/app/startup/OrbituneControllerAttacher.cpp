#include "app/startup/OrbituneControllerAttacher.h"

#include "app/startup/StartPopups.h"
#include "backend/client/Maintenance.h"
#include "backend/client/Registry.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/ConsentPopups.h"
#include "online/GDPRService.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(OrbituneControllerAttacher);

using Larkvane::Orbitune::Services::Registry;

namespace {

const PerRun<bool> orbituneControllerInstantiated{false};

constexpr double LONGEST_WAIT_FOR_TIME = 5; // seconds
const TimeSpan SHORT_BREAK = TimeSpan::FromHours(1);
const TimeSpan DEFAULT_BREAK = TimeSpan::FromMinutes(15);

std::string TextOf(const char* id) {
    return App::Current().TextOf(id);
}

// "2026-06-15, 19:30", in the player's time zone
std::string ShownDate(DateTime utc) {
    const DateFields date = DeviceClock::ToLocal(utc).Fields();
    return fmt::format("{:04}-{:02}-{:02}, {:02}:{:02}", date.year, date.month, date.day, date.hour,
                       date.minute);
}

} // namespace

void OrbituneControllerAttacher::Wire(Wiring& w) {
    WIRE(orbituneSDK, objectToEnable);
}

void OrbituneControllerAttacher::OnCreate() {
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.OnInternetConnectionLost = Bind([] { StartPopups::ShowConnectionLost(true); });
    backend.OnInternetConnectionRestored = Bind([] { StartPopups::ShowConnectionLost(false); });
    if (!std::exchange(*orbituneControllerInstantiated, true))
        orbituneSDK.Make(*object);
    ServiceLocator::Instance().GDPR->AskForTrackingIfNeeded();

    if (const auto popup = ModalManager::Find<GDPRPopup>()) {
        popup->answered = Bind([this] { GDPRAnswered(); });
        popup->Enable();
    } else {
        Log::Warning("There was not GDPR popup shown! Decline set automatically.");
        ServiceLocator::Instance().GDPR->SetAllDeclined();
        GDPRAnswered();
    }
}

void OrbituneControllerAttacher::GDPRAnswered() {
    ServiceLocator::Instance().GDPR->InitAfterFlagsSet();
    if (const auto popup = ModalManager::Find<DownloadInfoPopup>()) {
        popup->answered = Bind([this] { DownloadInfoAnswered(); });
        popup->Enable();
    } else {
        Log::Warning("There was not DownloadInfoPopup popup shown");
        DownloadInfoAnswered();
    }
}

void OrbituneControllerAttacher::DownloadInfoAnswered() {
    Start(CheckPlatform());
}

// Also reads the backend's time, which is needed for tables with dates.
Task OrbituneControllerAttacher::CheckPlatform() {
    co_await Until([] { return Registry::IsConfigured(); });
    ServerTime::Update();
    bool isInMaintenance = false;
    co_await OrbituneManager::Instance().GetOrbituneMaintenanceInfo(
        Bind([&](bool answer) { isInMaintenance = answer; }));
    const double latest = App::Current().RealTime() + LONGEST_WAIT_FOR_TIME;
    co_await Until([=] { return ServerTime::IsUpdated() || App::Current().RealTime() > latest; });
    OnPlatformAnswer(isInMaintenance);
}

void OrbituneControllerAttacher::OnPlatformAnswer(bool isInMaintenance) {
    if (isInMaintenance) {
        const auto& info = Registry::ServerMaintenance().Info();
        if (info)
            ShowMaintenance(info->EndTime, IsMaintenanceShort(info->StartTime, info->EndTime));
        else
            ShowMaintenance(ServerTime::UtcNow() + DEFAULT_BREAK, true);
        return;
    }
    OrbituneManager::Instance().GetGameMaintenanceInfo(
        Bind([this](bool isOngoing, bool needsUpdate, bool) {
            OnGameAnswer(isOngoing, needsUpdate);
        }),
        true);
}

void OrbituneControllerAttacher::OnGameAnswer(bool gameMaintenanceOngoing, bool forceUpdateNeeded) {
    const OrbituneManager& backend = OrbituneManager::Instance();
    const DateTime now = ServerTime::UtcNow();
    if (gameMaintenanceOngoing ||
        (backend.GameMaintenanceStartDate < now && now < backend.GameMaintenanceEndDate)) {
        ShowMaintenance(backend.GameMaintenanceEndDate, IsGameMaintenanceShort());
    } else if (forceUpdateNeeded) {
        ShowUpdateRequired();
    } else {
        if (backend.GameMaintenanceStartDate > now)
            AnnounceMaintenance();
        if (objectToEnable)
            objectToEnable->SetActive(true);
    }
}

bool OrbituneControllerAttacher::IsMaintenanceShort(DateTime start, DateTime end) {
    return end - start < SHORT_BREAK;
}

bool OrbituneControllerAttacher::IsGameMaintenanceShort() {
    const OrbituneManager& backend = OrbituneManager::Instance();
    return IsMaintenanceShort(backend.GameMaintenanceStartDate, backend.GameMaintenanceEndDate);
}

// --- The popups. Two of them only allow to leave the game

void OrbituneControllerAttacher::OfferPageAndQuit(const std::string& name,
                                                  const std::string& address,
                                                  const std::string& caption) {
    const auto popup = ModalManager::Find<AbstractModalController>(name);
    if (!popup)
        return;
    if (popup->confirmButton)
        popup->confirmButton->object->Find<Text>()->text =
            address.empty() ? TextOf("ID_CLOSE") : caption;
    popup->confirmCallback = Bind([address] {
        if (!address.empty())
            Phone::Current().device->OpenAddress(address);
        App::Current().Quit();
    });
    popup->Open();
}

void OrbituneControllerAttacher::ShowMaintenance(DateTime end, bool isShort) {
    const TimeSpan left = end - DeviceClock::UtcNow();
    const int number = isShort ? int(left.TotalMinutes() + 1) : int(left.TotalHours()) + 1;
    if (const auto popup = ModalManager::Find<AbstractModalController>("MaintenancePopupModal"))
        popup->SetBodyText(
            Format(TextOf(isShort ? "ID_SHORT_MAINTENANCE_BODY" : "ID_MAINTENANCE_BREAK_BODY"),
                   {std::to_string(number)}));
    OfferPageAndQuit("MaintenancePopupModal", Globals::FACEBOOK_LIKE_LINK(),
                     TextOf("ID_MAINTENANCE_BREAK_BUTTON"));
}

void OrbituneControllerAttacher::ShowUpdateRequired() {
    OfferPageAndQuit("UpdateRequiredPopupModal", Globals::RATE_APP_LINK(),
                     TextOf("ID_UPDATE_REQUIRED_BUTTON"));
}

// Tells the player some days before a maintenance, until he has confirmed it. The start goes on
// meanwhile.
void OrbituneControllerAttacher::AnnounceMaintenance() {
    const OrbituneManager& backend = OrbituneManager::Instance();
    const DateTime start = backend.GameMaintenanceStartDate, end = backend.GameMaintenanceEndDate;
    const std::string token = Helpers::DateTimeToString(start, false);
    const bool isShort = IsGameMaintenanceShort();
    const auto popup = ModalManager::Find<AbstractModalController>("MaintenanceSoonPopupModal");
    if (!popup || start - TimeSpan::FromDays(isShort ? 1 : 3) >= ServerTime::UtcNow() ||
        Phone::Current().preferences->Text(MAINTENANCE_WARNING_KEY) == token)
        return;
    popup->SetBodyText(
        isShort ? Format(TextOf("ID_SHORT_MAINTENANCE_SOON_BODY"),
                         {ShownDate(start), std::to_string(int((end - start).TotalMinutes()))})
                : Format(TextOf("ID_MAINTENANCE_SOON_BODY"), {ShownDate(start), ShownDate(end)}));
    popup->confirmCallback = App::Current().Runner().Bind([token] {
        Phone::Current().preferences->SetText(MAINTENANCE_WARNING_KEY, token);
        Phone::Current().preferences->Save();
    });
    popup->Open();
}

} // namespace Kwy
