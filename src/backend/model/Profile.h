#pragma once

#include "backend/model/Entity.h"

namespace Larkvane::Orbitune::Entities {

// A player in this game. Most of what is saved of one is in the properties, each feature under
// names of its own.
struct Profile : Entity {
    OptionalText Name;
    std::optional<std::int32_t> Ord;
    std::optional<::Kwy::DateTime> Created, Updated;
    std::optional<bool> IsActive;
    OptionalText AccountId, ApplicationId;
    std::optional<Value> Properties;
    OptionalText TemplateLabel; // what a new profile begins with; never read back

    void Members(Fields& f) override;
};

namespace ProfileFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER}, Name{"name", F::ALL},
    Ord{"ord", F::FILTER | F::ORDER}, Created{"created", F::FILTER | F::ORDER},
    Updated{"updated", F::FILTER | F::ORDER}, IsActive{"is_active", F::FILTER | F::ORDER},
    AccountId{"account_id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, Properties{"properties", F::NOTHING},
    TemplateLabel{"profile_template", F::NOTHING};
} // namespace ProfileFields

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using ProfileFactory = LenientEntityFactory<Entities::Profile>;
}
