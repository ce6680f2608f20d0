#pragma once

#include "backend/model/Entity.h"

namespace Larkvane::Orbitune::Entities {

// From a member of a clan to another player. Nothing in the game uses it yet.
struct ClanInvitation : Entity {
    OptionalText ApplicationId, ClanId, HostProfileId, InviteeProfileId;
    std::optional<::Kwy::DateTime> Created;

    void Members(Fields& f) override {
        Entity::Members(f);
        f.Text("application_id", ApplicationId);
        f.Text("clan_id", ClanId);
        f.Text("host_profile_id", HostProfileId);
        f.Text("invitee_profile_id", InviteeProfileId);
        f.Date("created", Created);
    }
};

class ClanInvitationField : public EntityField {
public:
    using EntityField::EntityField;
};

namespace ClanInvitationFields {
using F = ClanInvitationField;
inline constexpr F Id{"id", F::FILTER | F::ORDER}, ClanId{"clan_id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER},
    HostProfileId{"host_profile_id", F::FILTER | F::ORDER},
    InviteeProfileId{"invitee_profile_id", F::FILTER | F::ORDER}, Created{"created", F::ALL};
} // namespace ClanInvitationFields

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using ClanInvitationFactory = EntityFactory<Entities::ClanInvitation>;
}
