#pragma once

#include "backend/model/Entity.h"
#include "backend/model/ItemsCollection.h"
#include "backend/model/Profile.h"

// Rankings: leaderboards with their scores, and the leagues that players rise through.
namespace Larkvane::Orbitune::Entities {

// The reward of some ranks.
struct RewardConfiguration : WithMembers<RewardConfiguration> {
    std::uint32_t RankRangeStart = 0, RankRangeEnd = 0;
    std::optional<ItemsCollection> Rewards;
    void Members(Fields& f);
};

struct BaseLeaderboard : Entity {
    OptionalText ApplicationId, Name, Type;
    std::optional<bool> IsWorseScoreAccepted, IsOrderAscending;
    std::optional<::Kwy::DateTime> Created, Updated;
    void Members(Fields& f) override;
};

struct Leaderboard : BaseLeaderboard {
    static constexpr const char* TYPE_IDENTIFIER = "standard";
    std::optional<Value> Properties;

    Leaderboard() { Type = TYPE_IDENTIFIER; }
    void Members(Fields& f) override;
};

// The board of a league season, which ends when it expires.
struct LeagueLeaderboard : BaseLeaderboard {
    static constexpr const char* TypeIdentifier = "league";
    std::optional<::Kwy::DateTime> Expires; // read only

    LeagueLeaderboard() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

namespace LeaderboardFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, Name{"name", F::ALL},
    Type{"type", F::ALL}, IsWorseScoreAccepted{"is_worse_score_accepted", F::ALL},
    IsOrderAscending{"is_order_ascending", F::ALL}, Created{"created", F::FILTER | F::ORDER},
    Updated{"updated", F::FILTER | F::ORDER}, Expires{"expires", F::FILTER | F::ORDER},
    Properties{"properties", F::NOTHING};
} // namespace LeaderboardFields

struct BaseScore : Entity {
    std::optional<std::int32_t> Rank, Value;
    void Members(Fields& f) override; // never sent back, so only the id is written
};

struct Score : BaseScore {
    OptionalText ProfileId;
    std::optional<Entities::Profile> Profile; // when the request joins it
    void Members(Fields& f) override;
};

struct League : Entity {
    std::int32_t Size = 0; // players in a group
    OptionalText Name;
    std::int32_t MinRating = 0, MaxRating = 0;
    std::optional<std::vector<RewardConfiguration>> Rewards;
    void Members(Fields& f) override;
};

struct PlayerLeagueInfo : League {
    ::Kwy::DateTime SeasonEndDate; // read only
    void Members(Fields& f) override;
};

struct LeaguesConfiguration : BaseResource {
    static constexpr const char* TypeIdentifier = "LeaguesConfiguration";

    struct Configuration : WithMembers<Configuration> {
        OptionalText RatingPropertyName; // the profile property that places a player
        std::optional<std::vector<League>> Leagues;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    LeaguesConfiguration() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using LeaderboardFactory = EntityFactory<Entities::Leaderboard>;
using LeagueLeaderboardFactory = EntityFactory<Entities::LeagueLeaderboard>;
using ScoreFactory = EntityFactory<Entities::Score>;
using PlayerLeagueInfoFactory = EntityFactory<Entities::PlayerLeagueInfo>;
using LeaguesConfigurationFactory = EntityFactory<Entities::LeaguesConfiguration>;
} // namespace Larkvane::Orbitune::EntityFactories
