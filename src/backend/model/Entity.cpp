#include "backend/model/Entity.h"

namespace Larkvane::Orbitune {

const Value& BaseResource::GetValueFromProperties(std::string_view key) const {
    static const Value NONE;
    return Properties ? (*Properties)[key] : NONE;
}

// Constructors set the type, so the base writes it and does not read it.
void BaseResource::Members(Fields& f) {
    Entity::Members(f);
    f.Text("description", Description);
    f.Text("label", Label);
    f.Date("creation_time", Created);
    f.DateOrNull("update_time", Updated);
    f.Text("created_by", AuthorAccountId);
    f.Text("application_id", ApplicationId);
    if (Type)
        f.Write("resource_type", *Type);
    f.Flag("is_public", IsPublic);
    f.Map("properties", Properties);
}

} // namespace Larkvane::Orbitune
