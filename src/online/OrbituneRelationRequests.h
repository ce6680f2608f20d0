#pragma once

#include "base/Value.h"
#include "engine/Ref.h"

#include <memory>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {
class Criteria;
namespace Entities {
struct Relation;
}
} // namespace Larkvane::Orbitune

namespace Kwy {

// Reads and changes the lists in which the backend keeps the player's larger records. Each request
// outlives the screen that asked. Its errors pass OrbituneManager::HandleErrors first.
class OrbituneRelationRequests {
public:
    using Relation = Larkvane::Orbitune::Entities::Relation;

    static void
    GetRelationElements(const std::string& relationId,
                        Callback<void(std::vector<Relation>)> callback, ErrorCallback errorCallback,
                        std::shared_ptr<Larkvane::Orbitune::Criteria> criteria = nullptr);
    // A new relation with its first element. Without properties it holds its owner's profile id.
    static void CreateRelation(const std::string& profileId, const std::string& elementId,
                               const std::string& relationType, Callback<void(Relation)> callback,
                               ErrorCallback errorCallback, Value properties = {});
    static void AddRelationElement(const std::string& relationId, const std::string& profileId,
                                   const std::string& elementId, const std::string& relationType,
                                   Callback<void(Relation)> callback, ErrorCallback errorCallback,
                                   Value properties = {});
    // The properties that are not named stay.
    static void UpdateRelationElement(const std::string& relationId, const std::string& elementId,
                                      Value properties, Callback<void(bool)> callback,
                                      ErrorCallback errorCallback);
    static void RemoveRelationElementProperties(const std::string& relationId,
                                                const std::string& elementId,
                                                const std::vector<std::string>& keys,
                                                Callback<void(bool)> callback,
                                                ErrorCallback errorCallback);
    static void DeleteRelationElement(const std::string& relationId, const std::string& elementId,
                                      Callback<void(bool)> callback, ErrorCallback errorCallback);
};

} // namespace Kwy
