#include "backend/model/Parties.h"

#include "backend/model/Errors.h"

namespace Larkvane::Orbitune::Entities {

void Party::Members(Fields& f) {
    Entity::Members(f);
    f.Text("name", Name);
    f.Text("application_id", ApplicationId);
    f.Text("leader_id", LeaderId);
    f.Text("clan_id", ClanId);
    f.Text("multiplayer_room_id", MultiplayerRoomId);
    f.Text("game_type", GameType);
    f.Map("properties", Properties);
    f.Text("created_at", CreatedAt);
    f.Text("updated_at", UpdatedAt);
    f.Number("max_members", MaxMembers);
    f.Number("members_count", MembersCount);
    f.Flag("active", Active);
}

const PartyRole* PartyRoles::FromString(const OptionalText& text) {
    for (const PartyRole* role : {&Owner, &Member})
        if (text == role->Value())
            return role;
    throw ProtocolBrokenException("Unexpected role returned by server: " + text.value_or(""));
}

void PartyMember::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("profile_id", ProfileId);
    f.Text("account_id", AccountId);
    f.Text("party_id", PartyId);
    f.Text("multiplayer_room_id", MultiplayerRoomId);
    f.Text("status", Status);
    f.Text("member_name", MemberName);
    f.Constant("role", Role, PartyRoles::FromString);
}

void PartyConfiguration::Configuration::Members(Fields& f) {
    f.Text("party_over_message", PartyOverMessage);
    f.List("party", Party);
}

void PartyConfiguration::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
}

} // namespace Larkvane::Orbitune::Entities
