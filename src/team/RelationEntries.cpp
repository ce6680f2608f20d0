#include "team/RelationEntries.h"

#include "backend/model/Relation.h"
#include "integration/OrbituneManager.h"
#include "integration/OrbituneRelationRequests.h"
#include "runtime/Answer.h"

#include <fmt/format.h>

namespace Kwy {

Task RelationEntries::Load() {
    const int load = ++loadsStarted;
    Answer<std::shared_ptr<Entities::Relation>> answer;
    OrbituneManager::Instance().GetSingleElementRelation(relationTypeName, answer, answer);
    const std::shared_ptr<Entities::Relation> found = co_await answer;
    if (load < loadReceived)
        co_return; // an answer that was overtaken is an old one
    loadReceived = load;
    element = found;
    if (!element->Properties || !element->Properties->IsObject())
        element->Properties = Value::Object();
}

Task RelationEntries::Write(Value entries) {
    CheckLoaded("SendRelationUpdate");
    if (entries.Empty())
        co_return;
    Answer<bool> written;
    OrbituneRelationRequests::UpdateRelationElement(element->RelationId.value_or(""),
                                                    element->ElementId.value_or(""), entries,
                                                    written, written);
    co_await written;
    for (const auto& [key, entry] : entries.Pairs())
        element->Properties->Set(key, entry);
}

Task RelationEntries::Remove(std::vector<std::string> keys) {
    CheckLoaded("Remove");
    Answer<bool> removed;
    OrbituneRelationRequests::RemoveRelationElementProperties(
        element->RelationId.value_or(""), element->ElementId.value_or(""), keys, removed, removed);
    co_await removed;
    for (const std::string& key : keys)
        element->Properties->Remove(key);
}

std::vector<std::pair<std::string, Value>> RelationEntries::All() const {
    std::vector<std::pair<std::string, Value>> entries;
    if (element)
        for (const auto& [key, entry] : element->Properties->Pairs())
            if (entry.IsObject()) // the owner's id is a text among them
                entries.emplace_back(key, entry);
    return entries;
}

const Value& RelationEntries::Find(const std::string& key) const {
    static const Value none;
    return element ? (*element->Properties)[key] : none;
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
