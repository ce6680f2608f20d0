#include "backend/model/Relation.h"

namespace Larkvane::Orbitune::Entities {

void Relation::Members(Fields& f) {
    Entity::Members(f);
    f.Text("relation_id", RelationId);
    f.Text("element_id", ElementId);
    f.Text("relation_type", RelationType);
    f.Text("account_id", AuthorAccountId);
    f.Text("application_id", ApplicationId);
    f.Number("ord", Ord);
    f.Date("creation_time", Created);
    f.Map("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities
