#pragma once

#include "base/Value.h"
#include "engine/Task.h"

#include <memory>
#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Relation;
}

namespace Kwy {

// The player's bikes and his trainings are on the backend in one element each, with an entry for
// every bike or rider. This is the copy that the phone has of one of them. Each task throws a
// FailedAnswer if the backend does not answer.
class RelationEntries {
public:
    RelationEntries(const char* relationTypeName, const char* owner)
        : relationTypeName(relationTypeName), owner(owner) {}

    Task Load();
    // For a restart of the game: answers to earlier requests are ignored from now on.
    void Forget();
    bool IsLoaded() const { return element != nullptr; }
    Task Write(Value entries); // by key; other entries stay as they are
    Task Remove(std::vector<std::string> keys);

    // All entries by key, without values that are no objects.
    std::vector<std::pair<std::string, Value>> All() const;
    const Value& Find(const std::string& key) const; // the none value if it is missing

private:
    void CheckLoaded(const char* operation) const;
    std::string ElementId() const; // "" before it was loaded

    const char* relationTypeName;
    const char* owner; // for logs
    int loadsStarted = 0, loadReceived = 0, changes = 0;
    std::shared_ptr<Larkvane::Orbitune::Entities::Relation> element;
};

} // namespace Kwy
