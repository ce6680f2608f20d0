#include "backend/model/Profile.h"

namespace Larkvane::Orbitune::Entities {

void Profile::Members(Fields& f) {
    f.LenientText("id", Id);
    f.LenientText("name", Name);
    f.Number("ord", Ord);
    f.Date("created", Created);
    f.Date("updated", Updated);
    f.Flag("is_active", IsActive);
    f.LenientText("account_id", AccountId);
    f.LenientText("application_id", ApplicationId);
    f.LenientMap("properties", Properties);
    if (TemplateLabel)
        f.Write("profile_template", *TemplateLabel);
}

} // namespace Larkvane::Orbitune::Entities
