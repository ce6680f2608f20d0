#include "HubWindow.h"
#include "GiveItems.h"

#include "DrawnFrames.h"
#include "app/startup/BackendPlace.h"
#include "app/startup/OrbituneSDK.h"
#include "backend/TestClient.h"
#include "base/Clock.h"
#include "data/ItemDatabase.h"
#include "engine/phone/LocalSaves.h"
#include "localbackend/TestBackend.h"
#include "menu/HubFeatures.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"
#include "ui/ScreenManager.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include <unistd.h>

namespace Kwy {

HubWindow::HubWindow()
    : savesFile(std::filesystem::temp_directory_path() /
                ("kwy-bench-saves-" + std::to_string(getpid()) + ".db")),
      backend(std::make_shared<LocalBackend::Backend>(
          LocalBackend::TestOptions(HomeBackend::ShippedContent()))) {
    auto phone = std::make_shared<SilentPhone>();
    phone->saves = std::make_shared<LocalSaves>(savesFile);
    phone->http = std::make_shared<DirectHttp>([this](const LocalBackend::Request& request) {
        const double begin = MeasuredSeconds();
        LocalBackend::Response answer = backend->Handle(request);
        secondsElsewhere += MeasuredSeconds() - begin;
        return answer;
    });
    phone->preferences->SetNumber("KWY_GDPR_MAIN_HANDLED_KEY_V9", 2); // has answered
    app = std::make_unique<App>(
        App::Options{window.PictureSize(), window.Painter(), std::move(phone), 1});
    scope = std::make_unique<RunScope>(app->OwnRun());
    *Hub::IS_QUIET = true;
    *OrbituneSDK::FindBackend = []() -> TaskOf<BackendPlace> {
        const auto cache = std::filesystem::temp_directory_path() / "kwy-bench-cache";
        std::filesystem::create_directories(cache);
        co_return {"http://127.0.0.1:80", LocalBackend::APPLICATION, "", cache.string()};
    };
    *Hub::IS_QUIET = true; // no lessons and no greetings
    Controller::Instance();
    app->LoadScene(Globals::START_SCENE_NAME);
    while (app->ActiveScene() != Globals::OUTGAME_SCENE_NAME) {
        Frame();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    for (int frame = 0; frame < 60; ++frame) // a player looks first
        Frame();
}

HubWindow::~HubWindow() {
    scope.reset();
    app.reset();
    LocalBackend::DeleteDatabase(savesFile);
}

double HubWindow::LongestFrameAfter(const std::function<void()>& tap) {
    return LongestFrame(window, *app, 120, tap);
}

double HubWindow::LongestFrameTo(const std::string& screen) {
    return LongestFrameAfter([&screen] { ScreenManager::Instance()->GoTo(screen); });
}

void HubWindow::GiveAllRiders() {
    ItemsCollection riders;
    for (const auto& rider : ItemDatabase::Instance().GetCyclistsList())
        riders[rider->Label()] = 1;
    Give(std::move(riders));
}

void HubWindow::Give(ItemsCollection items) {
    bool given = false;
    GiveItems(std::move(items), app->Runner().Bind([&] { given = true; }));
    while (!given)
        Frame();
}

} // namespace Kwy
