#include "localbackend/Leagues.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Computers.h"
#include "localbackend/Messages.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>

// Leagues place players by their rating, and divide each league into groups that compete for the
// rewards of a season.
namespace Kwy::LocalBackend {

static const Tables LEAGUES_TABLES(R"sql(
-- Each season puts a player into a league, and there into a group. Its scores stand under its id.
CREATE TABLE IF NOT EXISTS league_players (
    profile TEXT PRIMARY KEY, season INTEGER NOT NULL, league TEXT NOT NULL,
    league_group TEXT NOT NULL) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS league_groups ON league_players (season, league, league_group);
)sql");

namespace {

constexpr int SEASON_DAYS = 7;
constexpr DateFields FIRST_SEASON{2018, 8, 13}; // a Monday

// The old season is over for a moment before the new one begins, so that every client notices.
constexpr double PAUSE_SECONDS = 5;
constexpr std::int64_t LEAST_RATING = 200; // where everybody begins

struct Season {
    std::int64_t number;
    DateTime end;
};

Season CurrentSeason(const Call& call) {
    const DateTime first = DateTime::From(FIRST_SEASON, DateKind::UTC);
    const TimeSpan length = TimeSpan::FromDays(SEASON_DAYS);
    const std::int64_t number =
        (call.now - first - TimeSpan::FromSeconds(PAUSE_SECONDS)).ticks / length.ticks;
    return {number, first + TimeSpan{(number + 1) * length.ticks}};
}

const Value& Configuration(const Call& call) {
    return call.catalogue.Content("LeaguesConfiguration", "LeaguesConfiguration");
}

std::string RatingName(const Call& call) {
    return Configuration(call)["rating_property_name"].TextOr("LeagueLevel");
}

} // namespace

std::int64_t RatingOf(Call& call, const std::string& profile) {
    return call.db.Number("SELECT value ->> '$' FROM properties WHERE owner = ? AND name = ?",
                          {profile, RatingName(call)});
}

std::int64_t SeasonRating(Call& call, const std::string& group, const std::string& computer) {
    constexpr int SPREAD = 400;
    const Season season = CurrentSeason(call);
    const double passed = 1 - (season.end - call.now).TotalDays() / SEASON_DAYS;
    const double gain = SPREAD * (Talent(group, computer) - 0.4) * passed;
    return std::max<std::int64_t>(LEAST_RATING, RatingOf(call, computer) + Nearest(gain));
}

namespace {

// The highest league that the rating reaches; none for a player without rating.
const Value* LeagueOf(Call& call, const std::string& profile) {
    const Value* best = nullptr;
    const std::int64_t rating = RatingOf(call, profile);
    if (rating == 0 || Configuration(call)["leagues"].Empty())
        return nullptr;
    for (const Value& league : Configuration(call)["leagues"].Items())
        if (league["min_rating"].ToInt() <= rating &&
            (!best || league["min_rating"].ToInt() > (*best)["min_rating"].ToInt()))
            best = &league;
    return best;
}

void AdvanceGroup(Call& call, const std::string& group) {
    for (const std::string& profile : ComputersOn(call, group))
        PutScore(call, group, profile, SeasonRating(call, group, profile));
}

// Fills a new group with computer players of the league, and leaves room for friends.
void FillGroup(Call& call, const std::string& group, const Value& league) {
    for (const std::string& profile : call.db.Texts(
             "SELECT p.id FROM profiles p JOIN properties r ON r.owner = p.id AND "
             "r.name = ? AND r.value ->> '$' BETWEEN ? AND ? WHERE p.computer = 1 "
             "ORDER BY (p.rowid * ?) % 1009 LIMIT ?",
             {RatingName(call), league["min_rating"].ToInt(), league["max_rating"].ToInt(),
              call.random.Between(1, 1008), league["size"].ToInt() * 4 / 5}))
        PutScore(call, group, profile, RatingOf(call, profile));
}

// What the end of a season brought: a message with the reward for the place in the group.
void SendReward(Call& call, const std::string& profile, const std::string& group,
                const std::string& league) {
    const Value standing = ParseJson(Standing(call, group, profile));
    if (standing.Empty())
        return;
    const int rank = standing[0]["rank"].ToInt();
    for (const Value& each : Configuration(call)["leagues"].Items()) {
        if (each["name"].Text() != league || each["rewards"].Empty())
            continue;
        for (const Value& reward : each["rewards"].Items())
            if (reward["rank_range_start"].ToInt() <= rank &&
                rank <= reward["rank_range_end"].ToInt())
                SendGift(call, profile,
                         Value::Object({{"type", "league_reward"},
                                        {"rank", rank},
                                        {"league", league}, // he may be in another one by now
                                        {"attachments", reward["items"]}}));
    }
}

struct Place {
    std::string league, group;
    std::int64_t season = -1;
};

Place LastPlace(Call& call, const std::string& profile) {
    Rows row = call.db.Read(
        "SELECT league, league_group, season FROM league_players WHERE profile = ?", {profile});
    return row.Next() ? Place{row.Text(0), row.Text(1), row.Number(2)} : Place{};
}

// A group of the league that has room this season; a new one when all are full.
std::string FindGroup(Call& call, const Value& league) {
    Rows open =
        call.db.Read("SELECT league_group FROM league_players l WHERE season = ? AND league = ? "
                     "GROUP BY league_group HAVING (SELECT count(*) FROM scores "
                     "WHERE board = l.league_group) < ? LIMIT 1",
                     {CurrentSeason(call).number, league["name"].Text(), league["size"].ToInt()});
    if (open.Next())
        return open.Text(0);
    const std::string group = call.NewId();
    FillGroup(call, group, league);
    return group;
}

// Where the player stands this season. His first question of a season closes the last one and puts
// him into the league that he has reached.
Place FindPlace(Call& call, const std::string& profile) {
    const Place last = LastPlace(call, profile);
    const std::int64_t season = CurrentSeason(call).number;
    if (last.season == season)
        return last;
    const Value* league = LeagueOf(call, profile);
    if (!league)
        throw Refusal(NOT_QUALIFIED, "The player has no league yet");
    if (!last.group.empty())
        SendReward(call, profile, last.group, last.league);

    const Place place{(*league)["name"].Text(), FindGroup(call, *league), season};
    call.db.Change("INSERT OR REPLACE INTO league_players (profile, season, league, league_group) "
                   "VALUES (?, ?, ?, ?)",
                   {profile, season, place.league, place.group});
    PutScore(call, place.group, profile, RatingOf(call, profile));
    // Once all its players have been rewarded, nobody asks for the old group any more.
    call.db.Change("DELETE FROM scores WHERE board = ?1 AND NOT EXISTS "
                   "(SELECT 1 FROM league_players WHERE league_group = ?1)",
                   {last.group});
    return place;
}

} // namespace

void SetLeagueScore(Call& call, const std::string& profile, std::int64_t score) {
    call.db.Change("UPDATE scores SET value = ?1, worth = -?1 WHERE profile = ?2 AND board = "
                   "(SELECT league_group FROM league_players WHERE profile = ?2 AND season = ?3)",
                   {score, profile, CurrentSeason(call).number});
}

DateTime SeasonEnd(const Call& call) {
    return CurrentSeason(call).end;
}

void FillBestPlayers(Call& call, const std::string& board) {
    constexpr int COUNT = 40;
    for (const std::string& profile :
         call.db.Texts("SELECT p.id FROM profiles p JOIN properties r ON r.owner = p.id "
                       "AND r.name = ? WHERE p.computer = 1 "
                       "ORDER BY r.value ->> '$' DESC LIMIT ?",
                       {RatingName(call), COUNT}))
        PutScore(call, board, profile, RatingOf(call, profile));
}

static std::string ShowLeague(Call& call) {
    const Place place = FindPlace(call, call.Path("profile"));
    ListText leagues;
    for (Value league : Configuration(call)["leagues"].Items())
        if (league["name"].Text() == place.league) {
            league.Set("season_end_date", WireDate(SeasonEnd(call)));
            leagues.Add(WriteJson(league));
        }
    return leagues.Text();
}

static std::string ChangeLeagueScore(Call& call) {
    const std::string group = FindPlace(call, call.profile).group;
    const std::int64_t before = call.db.Number(
        "SELECT value FROM scores WHERE board = ? AND profile = ?", {group, call.profile});
    PutScore(call, group, call.profile, before + call.body.At("value").ToInt());
    return ElementOf(Standing(call, group, call.profile));
}

static std::string ListGroup(Call& call) {
    const std::string group = FindPlace(call, call.Path("profile")).group;
    AdvanceGroup(call, group);
    return Ranking(call, group);
}

static const Routes LEAGUES_ROUTES{
    {"GET", "/leagues/{application}/{profile}/players_league", EVERY_SESSION, SHOWN, ShowLeague},
    {"POST", "/leagues", "profile_id", CREATED, ChangeLeagueScore},
    {"GET", "/leagues/{application}/{profile}", EVERY_SESSION, SHOWN, ListGroup},
};

} // namespace Kwy::LocalBackend
