#pragma once

#include "backend/TestClient.h"
#include "base/Log.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"

#include <memory>

namespace Kwy {

// A phone that runs src/player, with a backend in this process. It may die at any moment and start
// again; only what was on its disk by then is still there.
class PlayerPhone {
public:
    static constexpr int LEVELS = 12, REFILL_CASH = 3;

    PlayerPhone(LocalBackend::TestBackend& backend, const LocalBackend::Player& account);
    // `backend` may do something to the requests before it answers them.
    PlayerPhone(DirectHttp::Backend backend, const LocalBackend::Player& account,
                std::function<DateTime()> clock);
    ~PlayerPhone();

    void Start(); // logs in and loads the player, as each start of the game does
    void SwitchOn();
    void Begin(); // Start() without waiting for its end; loading may also fail
    bool IsOn() const { return client != nullptr; }
    bool IsStarting() const { return start.IsRunning(); }
    bool IsLoaded() const { return isLoaded; }
    void Die();
    void Frames(double seconds); // also moves the clock of its TestBackend, if it has one

    // The phone's run: hold it for a block to use its singletons.
    RunScope Scope() { return RunScope(client->run); }
    PlayerProfile& Profile() { return PlayerProfile::Instance(); }
    Player::PlayerStateData& State() { return Profile().PlayerStateData(); }
    TestClient& Client() { return *client; }
    SilentPhone& Phone() { return *phone; }

private:
    Task Load();

    DirectHttp::Backend backend;
    LocalBackend::Player account;
    std::function<DateTime()> clock;
    LocalBackend::TestBackend* own = nullptr;
    std::shared_ptr<SilentPhone> phone = std::make_shared<SilentPhone>();
    std::unique_ptr<TestClient> client;
    TaskHandle start;
    bool isLoaded = false;
    // The small catalogue causes many warnings, which are not shown.
    const Log::Place logBefore = Log::SetPlace([](LogLevel, const std::string&) {});
};

} // namespace Kwy
