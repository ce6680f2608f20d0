#pragma once

#include "backend/model/Boards.h"
#include "backend/model/Resources.h"

namespace Larkvane::Orbitune::Entities {

struct Clan : Entity {
    OptionalText ApplicationId, Name, Tag, Description;
    std::optional<Value> Properties;
    bool IsOpen = false;
    std::uint32_t MembersCount = 0;
    void Members(Fields& f) override;
};

namespace ClanFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER}, Name{"name", F::ALL}, Tag{"tag", F::ALL},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, Description{"description", F::ALL},
    Properties{"properties", F::NOTHING}, IsOpen{"is_open", F::FILTER},
    MembersCount{"members_count", F::FILTER | F::ORDER};
} // namespace ClanFields

class ClanRole : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace ClanRoles {
inline constexpr ClanRole Owner{"owner"}, Member{"member"}, Maintainer{"maintainer"};
const ClanRole* FromString(const OptionalText& text); // ProtocolBrokenException if unknown
} // namespace ClanRoles

struct ClanMember : Entity {
    OptionalText ApplicationId, ProfileId, ClanId;
    const ClanRole* Role = nullptr;
    void Members(Fields& f) override;
};

namespace ClanMemberFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER},
    ProfileId{"profile_id", F::FILTER | F::ORDER}, ClanId{"clan_id", F::FILTER | F::ORDER},
    Role{"role", F::FILTER | F::ORDER};
} // namespace ClanMemberFields

// A clan's place among all clans.
struct ClanScore : BaseScore {
    OptionalText ClanId;
    std::optional<Entities::Clan> Clan; // when the request joins it
    void Members(Fields& f) override;
};

class ClanScoreCalculationMethod : public EnumValue {
public:
    using EnumValue::EnumValue;
    static const ClanScoreCalculationMethod* FromString(const OptionalText& text); // never fails
};
namespace ClanScoreCalculationMethods {
inline constexpr ClanScoreCalculationMethod BestMember{"best"}, Sum{"sum"},
    ReservedUnknown{"reserved for future methods"};
}

struct ClanLeaderboardRewardConfiguration {
    std::int32_t RequiredScore = 0;
    std::optional<ItemsCollection> Reward;
    void Members(Fields& f);
};

// The rules by which clans are ranked.
struct ClanLeaderboardsConfiguration {
    bool IsWorseScoreAccepted = false, IsOrderAscending = false, IsEnabled = false;
    const ClanScoreCalculationMethod* ScoreCalculationMethod = nullptr;
    bool IsScheduled = false;
    std::optional<::Kwy::DateTime> Expires;
    std::optional<std::int32_t> IntervalDays;
    std::optional<std::vector<ClanLeaderboardRewardConfiguration>> Rewards;

    static ClanLeaderboardsConfiguration FromSetting(const Setting& setting);
    void Members(Fields& f);
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using ClanFactory = EntityFactory<Entities::Clan>;
using ClanMemberFactory = EntityFactory<Entities::ClanMember>;
using ClanScoreFactory = EntityFactory<Entities::ClanScore>;
} // namespace Larkvane::Orbitune::EntityFactories
