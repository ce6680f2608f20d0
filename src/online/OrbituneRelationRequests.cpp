#include "online/OrbituneRelationRequests.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Relation.h"
#include "base/Ids.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"

namespace Kwy {

using Larkvane::Orbitune::Services::IRelationRequestFactory;
using Larkvane::Orbitune::Services::Registry;
using Larkvane::Orbitune::Services::RelationCreation;
using Larkvane::Orbitune::Services::RelationUpdate;
using Relation = OrbituneRelationRequests::Relation;

static IRelationRequestFactory& Factory() {
    return Registry::RelationRequestFactory();
}

static void Create(const std::optional<std::string>& relationId, const std::string& profileId,
                   const std::string& elementId, const std::string& relationType,
                   Callback<void(Relation)> callback, ErrorCallback errorCallback,
                   Value properties) {
    RelationCreation creation;
    creation.RelationId = relationId;
    creation.ElementId = elementId;
    creation.RelationType = relationType;
    creation.Properties = properties.IsNone() ? Value::Object({{"owner_profile_id", profileId}})
                                              : std::move(properties);
    SendRequest<Relation>([&] { return Factory().PrepareCreateRelationRequest(creation); },
                          std::move(callback), std::move(errorCallback));
}

void OrbituneRelationRequests::GetRelationElements(
    const std::string& relationId, Callback<void(std::vector<Relation>)> callback,
    ErrorCallback errorCallback, std::shared_ptr<Larkvane::Orbitune::Criteria> criteria) {
    if (!criteria)
        criteria = std::make_shared<Larkvane::Orbitune::Criteria>();
    SendRequest<std::vector<Relation>>(
        [&] { return Factory().PrepareGetRelationRequest(relationId, criteria); },
        std::move(callback), std::move(errorCallback));
}

void OrbituneRelationRequests::CreateRelation(const std::string& profileId,
                                              const std::string& elementId,
                                              const std::string& relationType,
                                              Callback<void(Relation)> callback,
                                              ErrorCallback errorCallback, Value properties) {
    Create({}, profileId, elementId, relationType, std::move(callback), std::move(errorCallback),
           std::move(properties));
}

void OrbituneRelationRequests::AddRelationElement(const std::string& relationId,
                                                  const std::string& profileId,
                                                  const std::string& elementId,
                                                  const std::string& relationType,
                                                  Callback<void(Relation)> callback,
                                                  ErrorCallback errorCallback, Value properties) {
    Create(relationId, profileId, elementId, relationType, std::move(callback),
           std::move(errorCallback), std::move(properties));
}

void OrbituneRelationRequests::UpdateRelationElement(const std::string& relationId,
                                                     const std::string& elementId, Value properties,
                                                     Callback<void(bool)> callback,
                                                     ErrorCallback errorCallback) {
    RelationUpdate update;
    update.Properties = std::move(properties);
    SendSave(
        [=] {
            return Factory().PrepareUpdateRelationElementRequest(relationId, elementId, update);
        },
        std::move(callback), std::move(errorCallback));
}

void OrbituneRelationRequests::RemoveRelationElementProperties(const std::string& relationId,
                                                               const std::string& elementId,
                                                               const std::vector<std::string>& keys,
                                                               Callback<void(bool)> callback,
                                                               ErrorCallback errorCallback) {
    SendRequest<bool>(
        [&] {
            return Factory().PrepareUpdateRelationElementRequest(relationId, elementId,
                                                                 RelationUpdate(), keys);
        },
        std::move(callback), std::move(errorCallback));
}

void OrbituneRelationRequests::DeleteRelationElement(const std::string& relationId,
                                                     const std::string& elementId,
                                                     Callback<void(bool)> callback,
                                                     ErrorCallback errorCallback) {
    SendRequest<bool>(
        [&] { return Factory().PrepareDeleteRelationElementRequest(relationId, elementId); },
        std::move(callback), std::move(errorCallback));
}

void OrbituneManager::GetSingleElementRelation(std::string relationTypeName,
                                               Success<std::shared_ptr<Relation>> onSuccess,
                                               ErrorCallback onFail,
                                               bool onlyReadDontCreateRelation) {
    const std::string known = PlayerSide::GetRelationId(relationTypeName);
    if (!known.empty()) {
        OrbituneRelationRequests::GetRelationElements(
            known, Bind([onSuccess, onFail](std::vector<Relation> elements) {
                if (elements.size() == 1)
                    onSuccess(std::make_shared<Relation>(std::move(elements.front())));
                else
                    onFail(std::make_shared<Error>("OrbituneManager::RelationLoadedCallback - Got "
                                                   "more than one relation instead of one!"));
            }),
            onFail);
    } else if (onlyReadDontCreateRelation) {
        onSuccess(nullptr);
    } else {
        OrbituneRelationRequests::CreateRelation(
            PlayerSide::ProfileId(), IntToGuid(0), relationTypeName,
            Bind([this, relationTypeName, onSuccess, onFail](Relation element) {
                // Another request may have made one earlier. That one is used, since it has all
                // later data.
                if (!PlayerSide::GetRelationId(relationTypeName).empty())
                    return GetSingleElementRelation(relationTypeName, onSuccess, onFail);
                const std::string id = element.RelationId.value_or("");
                PlayerSide::SetRelationId(relationTypeName, id, onSuccess.Then([element] {
                    return std::make_shared<Relation>(element);
                }),
                                          onFail);
            }),
            onFail);
    }
}

} // namespace Kwy
