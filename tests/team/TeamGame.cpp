#include "team/TeamGame.h"
#include "GiveItems.h"

#include "app/startup/BackendPlace.h"
#include "backend/TestClient.h"
#include "base/Clock.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"
#include "team/TeamFreshness.h"

#include <utility>

namespace Kwy {

static void WaitForTeam(StartedGame& game) {
    ServerTime::GetNetworkTime();
    game.WaitUntil(
        [] { return ServerTime::IsUpdated() && !BikeManager::Instance().BikesDataList().empty(); });
}

static StartedGame::Options OnOneClock(const std::shared_ptr<TimeSpan>& ahead) {
    LocalBackend::Options backend = LocalBackend::TestOptions(HomeBackend::ShippedContent());
    backend.clock = [ahead] { return DeviceClock::UtcNow() - *ahead; };
    StartedGame::Options options;
    options.backend = std::make_shared<LocalBackend::Backend>(std::move(backend));
    return options;
}

TeamGame::TeamGame() : TeamGame(std::make_shared<TimeSpan>()) {}

TeamGame::TeamGame(std::shared_ptr<TimeSpan> ahead)
    : StartedGame(OnOneClock(ahead)), ahead(std::move(ahead)) {
    WaitForTeam(*this);
}

static StartedGame::Options On(const std::shared_ptr<LocalBackend::Backend>& backend) {
    StartedGame::Options options;
    options.backend = backend;
    options.seed = 2; // or both phones would make the same ids
    return options;
}

TeamGame::TeamGame(TeamGame& other) : StartedGame(On(other.Backend())) {
    TakeAccountOf(other);
    WaitForTeam(*this);
}

TeamGame::TeamGame(const std::shared_ptr<LocalBackend::Backend>& backend)
    : StartedGame(On(backend)) {
    WaitForTeam(*this);
}

TeamGame::~TeamGame() {
    if (strictLog)
        Log::SetPlace(*strictLog);
}

bool TeamGame::Do(const std::function<void(Callback<>, ErrorCallback)>& operation) {
    const RunScope scope = Scope();
    bool done = false, failed = false;
    Component& runner = TheApp().Runner();
    operation(runner.Bind([&done] { done = true; }), runner.Bind([&failed] { failed = true; }));
    for (int frames = 0; !done && !failed && frames < 4000; ++frames)
        Frame(frames < 100 ? 1.0 / 64 : 0.25); // retries may take minutes
    EXPECT_TRUE(done || failed) << "nobody was called back";
    return done;
}

void TeamGame::Give(ItemsCollection items) {
    Do([&items](const Callback<>& done, const ErrorCallback&) {
        GiveItems(std::move(items), done);
    });
}

void TeamGame::Sleep(double seconds) {
    TheApp().Pause(true);
    Wait(seconds);
    TheApp().Pause(false);
}

void TeamGame::TakeInHand() {
    const RunScope scope = Scope();
    const bool isShared = std::exchange(*TeamFreshness::IS_BACKEND_SHARED, false);
    TheApp().Input().PointerPressed({});
    TheApp().Input().PointerReleased({});
    Frame(1.0 / 60);
    *TeamFreshness::IS_BACKEND_SHARED = isShared;
}

void TeamGame::Wait(double seconds) {
    const RunScope scope = Scope();
    SetDate(DeviceClock::UtcNow() + TimeSpan::FromSeconds(seconds));
}

void TeamGame::SetPhoneAhead(double seconds) {
    const RunScope scope = Scope();
    const TimeSpan wanted = TimeSpan::FromSeconds(seconds);
    TheApp().Pause(true);
    SetDate(DeviceClock::UtcNow() - *ahead + wanted);
    *ahead = wanted;
    TheApp().Pause(false);
    WaitForTeam(*this);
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
