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

// All shipped content, as a player has it on some day: fetched from the local backend by the real
// client, and read by the real loaders. While this lives, its run is the current one.
class ShippedGame {
public:
    explicit ShippedGame(std::string_view date);
    ~ShippedGame();

    void Load(); // reads what was fetched into the game's lists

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
