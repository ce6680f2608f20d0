#pragma once

#include "app/startup/BackendPlace.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>
#include <string>

namespace Kwy {

// Everything that has to be there before the player can do more than look around: the backend, the
// account, the tables, the texts and the catalogue. It goes on while the first scene shows.
class GameStart {
public:
    // The folder holds what can be downloaded again. Without a database the backend that the game
    // brings along forgets everything when the game ends.
    GameStart(std::string database, std::string cacheFolder)
        : database(std::move(database)), cacheFolder(std::move(cacheFolder)) {}
    // With a backend that is known already, whatever the settings say.
    GameStart(BackendPlace place, std::string cacheFolder)
        : place(std::move(place)), cacheFolder(std::move(cacheFolder)) {}
    ~GameStart();

    Task Run();
    bool IsReady() const { return isReady; }
    const ErrorPtr& Failure() const { return failure; }

private:
    Task FindBackend();
    Task Load();
    Task LoadPlayer();

    BackendPlace place;
    std::string database, cacheFolder;
    std::unique_ptr<HomeBackend> home; // unless the settings name a backend
    ErrorPtr failure;
    bool isReady = false;
};

} // namespace Kwy
