#include "team/RelationEntries.h"

#include "backend/model/Relation.h"
#include "online/OrbituneManager.h"
#include "online/OrbituneRelationRequests.h"
#include "runtime/Answer.h"

#include <fmt/format.h>

namespace Kwy {

Task RelationEntries::Load() {
    const int load = ++loadsStarted, before = changes;
    Answer<std::shared_ptr<Entities::Relation>> answer;
    OrbituneManager::Instance().GetSingleElementRelation(relationTypeName, answer, answer);
    const std::shared_ptr<Entities::Relation> found = co_await answer;
    if (changes != before) { // the answer may lack changes that were made since
        co_await Load();
        co_return;
    }
    if (load < loadReceived)
        co_return; // a newer answer has come already
    loadReceived = load;
    element = found;
    if (!element->Properties || !element->Properties->IsObject())
        element->Properties = Value::Object();
}

void RelationEntries::Forget() {
    element.reset();
    ++changes;
}

// The game may restart while a change is on its way. Then `element` may belong to another player.
Task RelationEntries::Write(Value entries) {
    CheckLoaded("SendRelationUpdate");
    if (entries.Empty())
        co_return;
    const std::string id = ElementId();
    Answer<bool> written;
    OrbituneRelationRequests::UpdateRelationElement(element->RelationId.value_or(""), id, entries,
                                                    written, written);
    co_await written;
    ++changes;
    if (ElementId() == id)
        for (const auto& [key, entry] : entries.Pairs())
            element->Properties->Set(key, entry);
}

Task RelationEntries::Remove(std::vector<std::string> keys) {
    CheckLoaded("Remove");
    const std::string id = ElementId();
    Answer<bool> removed;
    OrbituneRelationRequests::RemoveRelationElementProperties(element->RelationId.value_or(""), id,
                                                              keys, removed, removed);
    co_await removed;
    ++changes;
    if (ElementId() == id)
        for (const std::string& key : keys)
            element->Properties->Remove(key);
}

std::vector<std::pair<std::string, Value>> RelationEntries::All() const {
    std::vector<std::pair<std::string, Value>> entries;
    if (element)
        for (const auto& [key, entry] : element->Properties->Pairs())
            if (entry.IsObject()) // the element also holds its owner's id, as a text
                entries.emplace_back(key, entry);
    return entries;
}

const Value& RelationEntries::Find(const std::string& key) const {
    static const Value none;
    return element ? (*element->Properties)[key] : none;
}

std::string RelationEntries::ElementId() const {
    return element ? element->ElementId.value_or("") : "";
}

void RelationEntries::CheckLoaded(const char* operation) const {
    if (element)
        return;
    const auto error = std::make_shared<Error>(
        fmt::format("{}::{} - relationElementReference is null!", owner, operation));
    OrbituneManager::Instance().HandleErrors(error, {});
    throw FailedAnswer{error};
}

} // namespace Kwy
