#include "DrawnFrames.h"
#include "Figure.h"
#include "app/startup/BackendPlace.h"
#include "app/startup/OrbituneSDK.h"
#include "backend/TestClient.h"
#include "base/Clock.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Window.h"
#include "localbackend/TestBackend.h"
#include "player/PlayerInventory.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"
#include "team/BikeManager.h"
#include "team/RiderSelectionFilters.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

namespace Kwy {
namespace {

// A player who has just come to the hub, in a window.
class HubWindow {
public:
    HubWindow() {
        auto phone = std::make_shared<SilentPhone>();
        phone->http = std::make_shared<DirectHttp>(
            [this](const LocalBackend::Request& request) { return backend->Handle(request); });
        phone->preferences->SetNumber("KWY_GDPR_MAIN_HANDLED_KEY_V9", 2); // has answered
        app = std::make_unique<App>(
            App::Options{window.PictureSize(), window.Painter(), std::move(phone), 1});
        scope = std::make_unique<RunScope>(app->OwnRun());
        *OrbituneSDK::FindBackend = [](BackendPlace& found) -> Task {
            const auto cache = std::filesystem::temp_directory_path() / "kwy-bench-cache";
            std::filesystem::create_directories(cache);
            found = {"http://127.0.0.1:80", LocalBackend::APPLICATION, "", cache.string()};
            co_return;
        };
        Controller::Instance();
        app->LoadScene(Globals::START_SCENE_NAME);
        while (app->ActiveScene() != Globals::OUTGAME_SCENE_NAME) {
            Frame();
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    }

    void Frame() { window.Frame(*app, 1.0 / 60); }
    // The longest of the two seconds after a tap, which is answered inside the first.
    double LongestFrameAfter(const std::function<void()>& tap) {
        return LongestFrame(window, *app, 120, tap);
    }
    double OpenTeam() {
        return LongestFrameAfter([] { ScreenManager::Instance()->GoTo("TeamManagment"); });
    }
    App& Game() { return *app; }

private:
    Window window{{"Team", {2048, 1536}, false}};
    std::shared_ptr<LocalBackend::Backend> backend = std::make_shared<LocalBackend::Backend>(
        LocalBackend::TestOptions(HomeBackend::ShippedContent()));
    std::unique_ptr<App> app;
    std::unique_ptr<RunScope> scope;
};

FIGURE("longest frame, TeamManagment", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.OpenTeam();
}

FIGURE("200 riders and 200 bikes in order", "ms") {
    HubWindow hub;
    hub.OpenTeam();
    ItemsCollection riders;
    std::vector<BikePtr> bikes;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        riders["I_Cyclist_" + std::to_string(rider->CyclistId)] = 1;
    const auto& rows = GameDataManager::Instance().BikesStaticDataList;
    for (int i = 0; i < 200; ++i)
        bikes.push_back(rows[std::size_t(i) % rows.size()]);
    bool given = false;
    PlayerInventory::Instance().AddItems(riders,
                                         hub.Game().Runner().Bind([&](bool) { given = true; }));
    while (!given)
        hub.Frame();
    BikeManager::Instance().CreateNewBikesData(bikes, {}, {});
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        const double begin = MeasuredSeconds();
        for (RiderSelectionFilters* list : hub.Game().FindAll<RiderSelectionFilters>(true))
            list->ResetData();
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(times);
}

} // namespace
} // namespace Kwy
