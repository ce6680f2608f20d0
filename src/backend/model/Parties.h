#pragma once

#include "backend/model/Entity.h"

// Groups of players for a race together. Nothing in the game uses them yet.
namespace Larkvane::Orbitune::Entities {

struct Party : Entity {
    OptionalText ApplicationId, LeaderId, ClanId, MultiplayerRoomId, GameType, Name;
    OptionalText CreatedAt, UpdatedAt; // as the backend writes them
    std::uint32_t MembersCount = 0, MaxMembers = 0;
    bool Active = false;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

class PartyField : public EntityField {
public:
    using EntityField::EntityField;
};

namespace PartyFields {
using F = PartyField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    MultiplayerRoomId{"multiplayer_room_id", F::FILTER | F::ORDER},
    GameType{"game_type", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, LeaderId{"leader_id", F::ALL},
    ClanId{"clan_id", F::ALL}, MaxMembers{"max_members", F::FILTER | F::ORDER},
    MembersCount{"members_count", F::FILTER | F::ORDER}, CreatedAt{"created_at", F::ALL},
    UpdatedAt{"updated_at", F::ALL}, Name{"name", F::ALL}, Active{"active", F::ALL},
    Properties{"properties", F::NOTHING};
} // namespace PartyFields

class PartyRole : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace PartyRoles {
inline constexpr PartyRole Owner{"leader"}, Member{"member"};
const PartyRole* FromString(const OptionalText& text); // ProtocolBrokenException if unknown
} // namespace PartyRoles

struct PartyMember : Entity {
    OptionalText ApplicationId, ProfileId, AccountId, PartyId, MultiplayerRoomId, Status,
        MemberName;
    const PartyRole* Role = nullptr;
    void Members(Fields& f) override;
};

class PartyMemberField : public EntityField {
public:
    using EntityField::EntityField;
};

namespace PartyMemberFields {
using F = PartyMemberField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER},
    MultiplayerRoomId{"multiplayer_room_id", F::FILTER | F::ORDER},
    ProfileId{"profile_id", F::FILTER | F::ORDER}, AccountId{"account_id", F::FILTER | F::ORDER},
    PartyId{"party_id", F::FILTER | F::ORDER}, Role{"role", F::FILTER | F::ORDER},
    Status{"status", F::FILTER | F::ORDER}, MemberName{"member_name", F::FILTER | F::ORDER};
} // namespace PartyMemberFields

struct PartyConfiguration : BaseResource {
    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<Entities::Party>> Party;
        OptionalText PartyOverMessage;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    PartyConfiguration() { Type = "PartyConfiguration"; }
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using PartyFactory = EntityFactory<Entities::Party>;
using PartyMemberFactory = EntityFactory<Entities::PartyMember>;
using PartyConfigurationFactory = EntityFactory<Entities::PartyConfiguration>;
} // namespace Larkvane::Orbitune::EntityFactories
