#include "backend/model/Tournaments.h"

namespace Larkvane::Orbitune::Entities {

void TournamentsConfiguration::Configuration::Members(Fields& f) {
    f.LenientText("tournament_over_message", TournamentOverMessage);
    const Value* tournaments = f.Find("tournaments");
    if (f.IsReading() && (!tournaments || !tournaments->IsList()))
        return;
    if (tournaments)
        for (const Value& tournament : tournaments->Items())
            if (!tournament.IsObject())
                throw ::Kwy::ArgumentError("Malformed tournament structure");
    f.List("tournaments", Tournaments);
}

void TournamentsConfiguration::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
}

void TournamentInfo::Members(Fields& f) {
    if (!f.IsReading())
        return Entity::Members(f);
    f.LenientText("name", Name);
    f.Date("season_end_date", SeasonEndDate);
}

void TournamentLeaderboard::Members(Fields& f) {
    BaseLeaderboard::Members(f);
    if (f.IsReading())
        f.Date("expires", Expires);
}

void ScheduledLeaderboard::Configuration::Members(Fields& f) {
    f.Require("interval_days");
    f.Number("interval_days", IntervalDays);
    f.List("rewards", IndividualRewardTiers);
    f.List("friends_rewards", FriendsRewardTiers);
}

void ScheduledLeaderboard::Members(Fields& f) {
    BaseLeaderboard::Members(f);
    f.DateOrNull("expires", Expires);
    f.Object("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities
