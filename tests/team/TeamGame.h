#pragma once

#include "StartedGame.h"
#include "backend/model/ItemsCollection.h"
#include "localbackend/Backend.h"

#include <functional>
#include <optional>

namespace Kwy {

// A started game whose network the test can break. The test calls directly what the screens would
// call.
class TeamGame : public StartedGame {
public:
    TeamGame();
    explicit TeamGame(TeamGame& other); // the same player on another phone
    // Another player on the same backend.
    explicit TeamGame(const std::shared_ptr<LocalBackend::Backend>& backend);
    ~TeamGame();

    // While two phones are on, hold this to say whose singletons are meant.
    RunScope Scope() { return RunScope(TheApp().OwnRun()); }
    void Sleep(double seconds); // as if the phone lay in his pocket
    // The player touches this phone. For some seconds it then reads changes of other phones only
    // before a change that needs it.
    void TakeInHand();

    // Runs an operation until it calls back; false if it failed.
    bool Do(const std::function<void(Callback<>, ErrorCallback)>& operation);
    void Give(ItemsCollection items);
    void Wait(double seconds); // moves all clocks, without frames
    // Sets the phone's clock ahead of the backend's, as the player does outside the game.
    void SetPhoneAhead(double seconds);

    // From the request with this number on, counted from 0, all fail in this way. From then on the
    // game may log errors.
    void BreakNetwork(int request, LocalBackend::FaultKind kind);
    void MendNetwork() { brokenFrom.reset(); }

private:
    explicit TeamGame(std::shared_ptr<TimeSpan> ahead);

    std::shared_ptr<TimeSpan> ahead; // how far the phone's clock is ahead of the backend's
    std::optional<int> brokenFrom;
    std::optional<Log::Place> strictLog;
};

} // namespace Kwy
