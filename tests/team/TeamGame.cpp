#include "team/TeamGame.h"

#include "app/startup/BackendPlace.h"
#include "backend/TestClient.h"
#include "base/Clock.h"
#include "player/PlayerInventory.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"

namespace Kwy {

static StartedGame::Options OnOneClock() {
    LocalBackend::Options backend = LocalBackend::TestOptions(HomeBackend::ShippedContent());
    backend.clock = [] { return DeviceClock::UtcNow(); };
    StartedGame::Options options;
    options.backend = std::make_shared<LocalBackend::Backend>(std::move(backend));
    return options;
}

TeamGame::TeamGame() : StartedGame(OnOneClock()) {
    ServerTime::GetNetworkTime();
    WaitUntil(
        [] { return ServerTime::IsUpdated() && !BikeManager::Instance().BikesDataList().empty(); });
}

TeamGame::~TeamGame() {
    if (strictLog)
        Log::SetPlace(*strictLog);
}

bool TeamGame::Do(const std::function<void(Callback<>, ErrorCallback)>& operation) {
    bool done = false, failed = false;
    Component& runner = TheApp().Runner();
    operation(runner.Bind([&done] { done = true; }), runner.Bind([&failed] { failed = true; }));
    for (int frames = 0; !done && !failed && frames < 4000; ++frames)
        Frame(frames < 100 ? 1.0 / 64 : 0.25); // tries again and again take minutes
    EXPECT_TRUE(done || failed) << "nobody was called back";
    return done;
}

void TeamGame::Give(ItemsCollection items) {
    Do([&items](const Callback<>& done, const ErrorCallback& failed) {
        PlayerInventory::Instance().AddItems(
            items, App::Current().Runner().Bind([done] { done(); }), failed);
    });
}

void TeamGame::Wait(double seconds) {
    SetDate(DeviceClock::UtcNow() + TimeSpan::FromSeconds(seconds));
}

void TeamGame::BreakNetwork(int request, LocalBackend::FaultKind kind) {
    brokenFrom = request;
    if (!strictLog)
        strictLog = Log::SetPlace([](LogLevel, const std::string&) {});
    Phone().http = std::make_shared<DirectHttp>([this, kind](const LocalBackend::Request& call) {
        if (brokenFrom && (*brokenFrom)-- <= 0)
            Backend()->AddFault({kind});
        return Backend()->Handle(call);
    });
}

} // namespace Kwy
