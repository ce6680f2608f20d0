#include "QuietHub.h"
#include "app/startup/LoginScreen.h"
#include "app/startup/StartPopups.h"
#include "backend/model/Profile.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/DownloadAssetsModalController.h"
#include "online/MergeModal.h"
#include "online/OrbituneManager.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

// The first start of a new player, and all that can stop him before the hub. This part is first,
// while nothing has been loaded yet.

using namespace Kwy;

TOUR_STEP("start-question", -20) {
    Phone::Current().preferences->DeleteAll(); // with --only the game has started before
    co_await tour.Scene("StartScene");
}

TOUR_STEP("start-loading", -19) {
    co_await tour.Tap("declineButton");
    co_await WaitForBackend([] {
        const Slider* bar = App::Current().Find<Slider>();
        return !bar || bar->value >= 0.4f;
    });
}

TOUR_STEP("start-hub", -18) {
    co_await WaitForBackend([] { return App::Current().ActiveScene() == "MainMenu"; });
    co_await tour.Frames(240); // the riders are half-way then
}

TOUR_STEP("team-name-free", -17) {
    co_await tour.Scene("Login");
    co_await tour.Frames(60);
}

TOUR_STEP("team-name-taken", -16) {
    LoginScreen& screen = Need(App::Current().Find<LoginScreen>());
    Need(App::Current().Find<InputField>()).text = "LITTLE HERONS"; // who race in the leagues
    screen.ValidateTeamName();
    co_await WaitForBackend([&] { return Need(screen.object->ById("RedTick")).IsActive(); });
}

namespace {

// Popups of the start, over a scene that waits for its first answer.
Task Prepare(Tour& tour) {
    if (App::Current().ActiveScene() != "StartScene") {
        Phone::Current().preferences->Delete("KWY_GDPR_MAIN_HANDLED_KEY_V9"); // asks again
        co_await tour.Scene("StartScene");
    }
    for (AbstractModalController* popup : App::Current().FindAll<AbstractModalController>())
        popup->Disable();
}

Task Show(Tour& tour, std::string name, std::string text) {
    co_await Prepare(tour);
    const auto popup = ModalManager::Find<AbstractModalController>(name);
    popup->SetBodyText(text);
    popup->Open();
    co_await tour.Frames(30);
}

std::string TextOf(const char* id) {
    return App::Current().TextOf(id);
}

} // namespace

TOUR_STEP("maintenance", -15) {
    co_await Show(tour, "MaintenancePopupModal",
                  Format(TextOf("ID_SHORT_MAINTENANCE_BODY"), {"12"}));
}

TOUR_STEP("maintenance-soon", -14) {
    co_await Show(
        tour, "MaintenanceSoonPopupModal",
        Format(TextOf("ID_MAINTENANCE_SOON_BODY"), {"2026-06-18, 08:00", "2026-06-18, 11:30"}));
}

TOUR_STEP("update-required", -13) {
    co_await Show(tour, "UpdateRequiredPopupModal", "");
}

TOUR_STEP("no-connection", -12) {
    co_await Prepare(tour);
    StartPopups::ShowConnectionLost(true);
    co_await tour.Frames(30);
}

TOUR_STEP("server-error", -11) {
    co_await Prepare(tour);
    StartPopups::ShowError("error: request too big", {});
    co_await tour.Frames(30);
}

TOUR_STEP("disk-full", -10) {
    co_await Prepare(tour);
    ModalManager::Find<NoSpaceAvailableModalController>()->Open(48'000'000, 3'500'000);
    co_await tour.Frames(30);
}

TOUR_STEP("two-teams", -9) {
    co_await Prepare(tour);
    const auto teamCalled = [](const char* name) {
        Larkvane::Orbitune::Entities::Profile profile;
        profile.Properties = Value::Object({{"UniqueTeamName", name}});
        return MergeModal::Profiles{profile};
    };
    ModalManager::Find<MergeModal>()->Open(teamCalled("THE TAILWINDS"),
                                           teamCalled("TEAM-2DB520663B86"));
    co_await tour.Frames(30);
}

namespace {

// A download that is half done.
struct HalfDownloaded : IOrbituneDownloader {
    float DownloadProgress() const override { return 0.4f; }
    std::int64_t DownloadSize() const override { return 12 << 20; }
    std::vector<std::string> FilesToLoad() const override { return {}; }
    void Abort() override {}
};

} // namespace

TOUR_STEP("start-files", -9) {
    co_await Prepare(tour);
    Object& panel = Need(App::Current().ById("downloadPanel"));
    panel.SetActive(true);
    panel.Get<DownloadAssetsModalController>()->SetDownloader(&panel.Add<HalfDownloaded>());
    co_await tour.Frames(30);
}

TOUR_STEP("menu-files", 50) {
    co_await tour.Scene("MainMenu");
    OrbituneManager::Instance().OnDownloadStarted(
        &KWYScreenManager::Instance()->object->Add<HalfDownloaded>());
    co_await tour.Frames(60);
}

TOUR_STEP("menu-all-files", 50) {
    ModalManager::Find<DownloadAssetsModalController>()->onConfirm();
    co_await tour.Frames(10);
}

TOUR_STEP("consents", -8) {
    co_await Show(tour, "GDPRProvidersPopupModal", "");
}
