#pragma once

#include "backend/model/Entity.h"

namespace Larkvane::Orbitune::Entities {

// One element of a list that belongs to a player, for data too large for the profile.
struct Relation : Entity {
    OptionalText RelationId, ElementId, RelationType, AuthorAccountId, ApplicationId;
    std::optional<std::int32_t> Ord;
    std::optional<::Kwy::DateTime> Created;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

// A constant of its own, so that requests can name a relation's element by any of its fields.
class RelationField : public EntityField {
public:
    using EntityField::EntityField;
};

namespace RelationFields {
using F = RelationField;
inline constexpr F Id{"id", F::FILTER | F::ORDER}, RelationId{"relation_id", F::FILTER | F::ORDER},
    ElementId{"element_id", F::FILTER | F::ORDER},
    AuthorAccountId{"account_id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, RelationType{"relation_type", F::ALL},
    Ord{"ord", F::FILTER | F::ORDER}, Created{"creation_time", F::FILTER | F::ORDER},
    Properties{"properties", F::NOTHING};
} // namespace RelationFields

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using RelationFactory = EntityFactory<Entities::Relation>;
}
