#pragma once

#include "StartedGame.h"
#include "backend/model/ItemsCollection.h"
#include "localbackend/Backend.h"

#include <functional>
#include <optional>

namespace Kwy {

// A started game in which a test calls what screens would call, over a network that it can break.
class TeamGame : public StartedGame {
public:
    TeamGame();
    explicit TeamGame(TeamGame& other); // the same player on another phone
    // Another player, on the backend of the first.
    explicit TeamGame(const std::shared_ptr<LocalBackend::Backend>& backend);
    ~TeamGame();

    // Whoever asks the game's singletons while two phones are on names the one that he means.
    RunScope Scope() { return RunScope(TheApp().OwnRun()); }
    void Sleep(double seconds); // in the player's pocket
    // Somebody plays on this phone, too. For some seconds it looks for others only where a deed
    // asks for it.
    void TakeInHand();

    // Runs something that calls back to its end. False: it failed.
    bool Do(const std::function<void(Callback<>, ErrorCallback)>& operation);
    void Give(ItemsCollection items);
    void Wait(double seconds); // on all clocks, without frames
    // The player has set his phone's clock, so he was away from the game. The backend's goes right.
    void SetPhoneAhead(double seconds);

    // From the request with this number on, counted from 0, all go wrong in this way. Errors that
    // the game logs are welcome from then on.
    void BreakNetwork(int request, LocalBackend::FaultKind kind);
    void MendNetwork() { brokenFrom.reset(); }

private:
    explicit TeamGame(std::shared_ptr<TimeSpan> ahead);

    std::shared_ptr<TimeSpan> ahead; // the phone's clock, of the backend's
    std::optional<int> brokenFrom;
    std::optional<Log::Place> strictLog;
};

} // namespace Kwy
