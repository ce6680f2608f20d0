#include "backend/model/Boards.h"

namespace Larkvane::Orbitune::Entities {

void RewardConfiguration::Members(Fields& f) {
    f.Number("rank_range_end", RankRangeEnd);
    f.Number("rank_range_start", RankRangeStart);
    f.Object("items", Rewards, "Can't convert to Items Collection");
    if (!Rewards)
        f.Write("items", Value());
}

void BaseLeaderboard::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("name", Name);
    f.Text("type", Type);
    f.JsonFlag("is_worse_score_accepted", IsWorseScoreAccepted);
    f.JsonFlag("is_order_ascending", IsOrderAscending);
    f.Date("created", Created);
    f.DateOrNull("updated", Updated);
}

void Leaderboard::Members(Fields& f) {
    BaseLeaderboard::Members(f);
    f.Map("properties", Properties);
}

void LeagueLeaderboard::Members(Fields& f) {
    BaseLeaderboard::Members(f);
    if (f.IsReading())
        f.Date("expires", Expires);
}

void BaseScore::Members(Fields& f) {
    Entity::Members(f);
    if (!f.IsReading())
        return;
    f.Number("rank", Rank);
    f.Number("value", Value);
}

void Score::Members(Fields& f) {
    BaseScore::Members(f);
    if (!f.IsReading())
        return;
    f.Text("profile_id", ProfileId);
    const Orbitune::Value* profile = f.Find("profile");
    if (profile && profile->IsNone())
        Profile.emplace();
    else
        f.Object("profile", Profile);
}

void League::Members(Fields& f) {
    if (!f.IsReading())
        Entity::Members(f);
    f.Number("size", Size);
    f.Text("name", Name);
    if (!Name)
        f.Write("name", Value());
    f.Number("min_rating", MinRating);
    f.Number("max_rating", MaxRating);
    f.List("rewards", Rewards);
}

void PlayerLeagueInfo::Members(Fields& f) {
    League::Members(f);
    f.Date("season_end_date", SeasonEndDate);
}

void LeaguesConfiguration::Configuration::Members(Fields& f) {
    f.LenientText("rating_property_name", RatingPropertyName);
    if (const Value* leagues = f.Find("leagues"); leagues && leagues->IsList())
        for (const Value& league : leagues->Items())
            if (!league.IsObject())
                throw ::Kwy::ArgumentError("Malformed leagues structure");
    f.List("leagues", Leagues);
}

void LeaguesConfiguration::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
}

} // namespace Larkvane::Orbitune::Entities
