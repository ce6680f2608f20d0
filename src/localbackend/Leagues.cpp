#include "localbackend/Leagues.h"

#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Operations.h"

// Leagues place players by their rating, and divide each league into groups that compete for the
// rewards of a season.
namespace Kwy::LocalBackend {

namespace {

constexpr int SEASON_DAYS = 7;
constexpr DateFields FIRST_SEASON{2018, 8, 13}; // a Monday

struct Season {
    std::int64_t number;
    DateTime end;
};

Season CurrentSeason(const Call& call) {
    const DateTime first = DateTime::From(FIRST_SEASON, DateKind::UTC);
    const TimeSpan length = TimeSpan::FromDays(SEASON_DAYS);
    const std::int64_t number = (call.now - first).ticks / length.ticks;
    return {number, first + TimeSpan{(number + 1) * length.ticks}};
}

const Value& Configuration(const Call& call) {
    return call.catalogue.Content("LeaguesConfiguration", "LeaguesConfiguration");
}

// The highest league that the rating reaches; none for a player without rating.
const Value* LeagueOf(const Call& call, const std::string& profile) {
    const Value& rules = Configuration(call);
    Rows rating = call.db.Read("SELECT value ->> '$' FROM properties WHERE owner = ? AND name = ?",
                               {profile, rules["rating_property_name"].TextOr("LeagueLevel")});
    if (!rating.Next() || rules["leagues"].Empty())
        return nullptr;
    const Value* best = nullptr;
    for (const Value& league : rules["leagues"].Items())
        if (league["min_rating"].ToInt() <= rating.Number(0) &&
            (!best || league["min_rating"].ToInt() > (*best)["min_rating"].ToInt()))
            best = &league;
    return best;
}

struct Place {
    std::string league, group;
};

// Where the player stands this season. The first question of a season places him: into the newest
// group of his league while it has room.
Place FindPlace(Call& call, const std::string& profile) {
    const Season season = CurrentSeason(call);
    Rows row = call.db.Read("SELECT league, league_group FROM league_players "
                            "WHERE profile = ? AND season = ?",
                            {profile, season.number});
    if (row.Next())
        return {row.Text(0), row.Text(1)};

    const Value* league = LeagueOf(call, profile);
    if (!league)
        throw Refusal(NOT_QUALIFIED, "The player has no league yet");
    const std::string& name = (*league)["name"].Text();
    Rows open =
        call.db.Read("SELECT league_group FROM league_players WHERE season = ? AND league = ? "
                     "GROUP BY league_group HAVING count(*) < ? LIMIT 1",
                     {season.number, name, (*league)["size"].ToInt()});
    const std::string group = open.Next() ? open.Text(0) : call.NewId();
    call.db.Change("INSERT OR REPLACE INTO league_players (profile, season, league, league_group) "
                   "VALUES (?, ?, ?, ?)",
                   {profile, season.number, name, group});
    PutScore(call, group, profile,
             call.db.Number(
                 "SELECT value ->> '$' FROM properties WHERE owner = ? AND name = ?",
                 {profile, Configuration(call)["rating_property_name"].TextOr("LeagueLevel")}));
    return {name, group};
}

} // namespace

void SetLeagueScore(Call& call, const std::string& profile, std::int64_t score) {
    call.db.Change("UPDATE scores SET value = ?1, worth = -?1 WHERE profile = ?2 AND board = "
                   "(SELECT league_group FROM league_players WHERE profile = ?2)",
                   {score, profile});
}

DateTime SeasonEnd(const Call& call) {
    return CurrentSeason(call).end;
}

std::string ShowLeague(Call& call) {
    const Place place = FindPlace(call, call.Path("profile"));
    ListText leagues;
    for (Value league : Configuration(call)["leagues"].Items())
        if (league["name"].Text() == place.league) {
            league.Set("season_end_date", WireDate(SeasonEnd(call)));
            leagues.Add(WriteJson(league));
        }
    return leagues.Text();
}

std::string ChangeLeagueScore(Call& call) {
    const std::string group = FindPlace(call, call.profile).group;
    const std::int64_t before = call.db.Number(
        "SELECT value FROM scores WHERE board = ? AND profile = ?", {group, call.profile});
    PutScore(call, group, call.profile, before + call.body.At("value").ToInt());
    const std::string list = Standing(call, group, call.profile);
    return list.substr(1, list.size() - 2);
}

std::string ListGroup(Call& call) {
    return Ranking(call, FindPlace(call, call.Path("profile")).group);
}

} // namespace Kwy::LocalBackend
