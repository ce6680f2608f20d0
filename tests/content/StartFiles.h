#pragma once

#include "base/Errors.h"
#include "base/Value.h"
#include "engine/Task.h"

#include <string>
#include <vector>

// Reads the files of a start straight from the backend, for tests that look at all of them.
namespace Kwy {

// Reads the catalogue of the start-up pack into the facade of the backend.
Task ReadStartUpPack(ErrorPtr& failure);

// Brings the tables of the game's design, its texts and the networks of computer leaders from the
// backend into their store. The backend keeps a list of them, so a new table needs no change here.
class TableDownload {
public:
    ~TableDownload();
    Task Run(); // afterwards there is an error, or all tables are stored
    const ErrorPtr& Failure() const { return failure; }

private:
    TaskOf<Value> Bring(std::string label);
    Task BringNext();
    Task BringNetwork(std::string label);
    TaskOf<std::string> Download(std::string label);

    std::vector<TaskHandle> lanes;
    std::vector<std::string> labels; // still to come
    ErrorPtr failure;
};

} // namespace Kwy
