#pragma once

#include "backend/model/Boards.h"

// Tournaments and boards on a schedule. Nothing in the game uses them yet.
namespace Larkvane::Orbitune::Entities {

struct TournamentConfig : League {};

struct TournamentsConfiguration : BaseResource {
    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<TournamentConfig>> Tournaments;
        OptionalText TournamentOverMessage;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    TournamentsConfiguration() { Type = "TournamentsConfiguration"; }
    void Members(Fields& f) override;
};

struct TournamentInfo : Entity {
    OptionalText Name;
    ::Kwy::DateTime SeasonEndDate;
    void Members(Fields& f) override;
};

struct TournamentLeaderboard : BaseLeaderboard {
    std::optional<::Kwy::DateTime> Expires; // read only
    TournamentLeaderboard() { Type = "tournament"; }
    void Members(Fields& f) override;
};

struct ScheduledLeaderboard : BaseLeaderboard {
    struct Configuration : WithMembers<Configuration> {
        std::int32_t IntervalDays = 0; // required
        std::optional<std::vector<RewardConfiguration>> IndividualRewardTiers, FriendsRewardTiers;
        void Members(Fields& f);
    };
    std::optional<::Kwy::DateTime> Expires;
    std::optional<Configuration> Properties;

    ScheduledLeaderboard() { Type = "scheduled"; }
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using TournamentsConfigurationFactory = EntityFactory<Entities::TournamentsConfiguration>;
using TournamentInfoFactory = EntityFactory<Entities::TournamentInfo>;
using TournamentLeaderboardFactory = EntityFactory<Entities::TournamentLeaderboard>;
using ScheduledLeaderboardFactory = EntityFactory<Entities::ScheduledLeaderboard>;
} // namespace Larkvane::Orbitune::EntityFactories
