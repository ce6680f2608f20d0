#pragma once

#include "backend/TestClient.h"
#include "base/Log.h"
#include "base/Value.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// The game as a player has it on some day: everything that it is shipped with, brought from the
// local backend by the real client and read by the real loaders. Its run is the current one while
// it lives.
class ShippedGame {
public:
    explicit ShippedGame(std::string_view date);
    ~ShippedGame();

    void Load(); // what has been brought, into the lists of the game

    std::map<std::string, std::string> files; // the bytes of each table, by its label
    std::map<std::string, Value> tables;      // and their rows
    std::vector<std::string> complaints;      // warnings and errors of the game itself

private:
    LocalBackend::Response Answer(const LocalBackend::Request& request);

    DateTime now;
    Log::Place logBefore;
    std::unique_ptr<LocalBackend::Backend> backend;
    TestClient client;
    RunScope scope;
};

} // namespace Kwy
