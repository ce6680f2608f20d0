#include "localbackend/Computers.h"

#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Limits.h"
#include "localbackend/Profiles.h"
#include "localbackend/Tables.h"

#include <algorithm>
#include <cmath>

namespace Kwy::LocalBackend {

static const Tables COMPUTERS_TABLES(R"sql(
-- Who has ridden a duel: when he was last challenged by a computer, and the state of a duel of his.
CREATE TABLE IF NOT EXISTS duelists (
    profile TEXT PRIMARY KEY, challenged INTEGER NOT NULL, duel TEXT NOT NULL) WITHOUT ROWID;
-- Games that computers have answered: the player's message may come twice.
CREATE TABLE IF NOT EXISTS answered_games (
    profile TEXT, duel TEXT, games INTEGER, ends INTEGER NOT NULL,
    PRIMARY KEY (profile, duel, games)) WITHOUT ROWID;
)sql");

namespace {

constexpr int AWAKE = 8, NEAREST = 24;                    // enough to choose a rival from
constexpr int QUICKEST_ANSWER = 40, SLOWEST_ANSWER = 240; // seconds
constexpr int GAMES_IN_A_DUEL = 6;
constexpr std::int64_t LEAST_FANS = 200;
constexpr int HOURS_BETWEEN_CHALLENGES = 20, HOURS_OF_A_CHALLENGE = 24; // so two at most are open
constexpr double NEAR_RATING = 0.25;

std::string PropertyOf(Call& call, const std::string& profile, const char* name) {
    Rows row = call.db.Read("SELECT value ->> '$' FROM properties WHERE owner = ? AND name = ?",
                            {profile, name});
    return row.Next() ? row.Text(0) : "";
}

std::int64_t StrengthOf(Call& call, const std::string& profile) {
    return call.db.Number("SELECT team_rating FROM profiles WHERE id = ?", {profile});
}

// Each game moves fans, more of them in higher leagues; nobody falls below the floor.
std::int64_t FansMoved(Call& call, const std::string& profile, bool won) {
    std::int64_t stake = 0;
    const auto table = call.catalogue.Download("tables/kwy2016_static_leaguesLevelUpRewards.json");
    const std::string league = PropertyOf(call, profile, "LeagueInternalName");
    const Value rows = ParseJson(table.value_or("[]"));
    if (!rows.Empty())
        for (const Value& row : rows.Items())
            if (row["league"].Text() == league)
                stake = row["head_to_head_match_fans_reward"].ToInt();
    const std::int64_t fans = call.db.Number(
        "SELECT value ->> '$' FROM properties WHERE owner = ? AND name = 'LeagueLevel'", {profile});
    return won ? stake : -std::min(stake, std::max<std::int64_t>(0, fans - LEAST_FANS));
}

// As `./bench rivals` measures it: a fifth more strength wins three races of five.
double ChanceToWin(std::int64_t rating, std::int64_t otherRating) {
    constexpr double SLOPE = 2.2;
    if (rating <= 0 || otherRating <= 0)
        return 0.5;
    return 1 / (1 + std::pow(double(otherRating) / double(rating), SLOPE));
}

// The computer rides its turn of a duel, and the player hears of it then.
void RideTurn(Call& call, const std::string& computer, Value duel, DateTime when) {
    const bool isStarter = duel["PSId"].Text() == computer;
    const std::string own = isStarter ? "PS" : "PC", other = isStarter ? "PC" : "PS";
    const auto add = [&duel](const std::string& key, std::int64_t change) {
        duel.Set(key, NumberText(ScoreWithin(std::int64_t(duel[key].IntOr(0)) + change)));
    };
    const bool won =
        call.random.Chance(ChanceToWin(StrengthOf(call, computer), StrengthOf(call, call.profile)));
    add(own + "Played", 1);
    add((won ? own : other) + "Won", 1);
    add(own + "Fans", FansMoved(call, computer, won));
    add(other + "Fans", FansMoved(call, call.profile, !won));
    duel.Set("LastWonByPS", NumberText(won == isStarter));
    duel.Set("NotFinished", "0");
    duel.Set("Claimed", "0");
    duel.Set("LastTurn", DateText(when));
    call.db.Change("INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
                   "created, properties) VALUES (?, ?, ?, ?, 'new', 'message', ?, ?)",
                   {call.NewId(), computer, call.profile, WriteJson(duel), when,
                    R"({"me_type":"head_to_head"})"});
}

} // namespace

void SettleComputers(Call& call) {
    const Value& players = call.catalogue.Players();
    const std::string version = Md5(WriteJson(players));
    if (!players.IsList() ||
        !call.db.Change("UPDATE backend SET players = ?1 WHERE players <> ?1", {version}))
        return;
    for (const Value& properties : players.Items()) {
        const std::string& name = properties["UniqueTeamName"].Text();
        const std::string id = Md5("computer/" + name);
        call.db.Change(
            "INSERT OR IGNORE INTO profiles (id, account, name, created, updated, computer) "
            "VALUES (?1, ?1, ?2, ?3, ?3, 1)",
            {id, name, call.now});
        SaveProperties(call, id, properties);
    }
    call.db.Change("UPDATE profiles SET updated = ? WHERE computer = 1", // nobody plays yet
                   {call.now - TimeSpan::FromDays(1)});
}

bool IsComputer(Call& call, const std::string& profile) {
    return call.db.Number("SELECT computer FROM profiles WHERE id = ?", {profile}) != 0;
}

std::vector<std::string> ComputersOn(Call& call, const std::string& board) {
    return call.db.Texts("SELECT s.profile FROM scores s JOIN profiles p ON p.id = s.profile "
                         "WHERE s.board = ? AND p.computer = 1",
                         {board});
}

double Talent(const std::string& contest, const std::string& computer) {
    return std::stoi(Md5(contest + computer).substr(0, 4), nullptr, 16) / 65535.0;
}

void WakeComputers(Call& call, const std::string& league) {
    const std::string played =
        "UPDATE profiles SET updated = ?1 WHERE id IN (SELECT id FROM (SELECT id, rowid AS place "
        "FROM profiles p WHERE computer = 1 AND (?2 = '' OR ?2 = (SELECT value ->> '$' FROM "
        "properties WHERE owner = p.id AND name = 'LeagueInternalName')) "
        "AND NOT EXISTS (SELECT 1 FROM messages WHERE sender = p.id AND destination = ?3) "
        "ORDER BY abs(team_rating - ?4) LIMIT ?5) ORDER BY (place * ?6) % 1009 LIMIT ?7)";
    call.db.Change(played, {call.now, league, call.profile, StrengthOf(call, call.profile), NEAREST,
                            call.random.Between(1, 1008), AWAKE});
}

void AnswerDuel(Call& call, const std::string& computer, const std::string& state) {
    const Value duel = ParseJson(state);
    const bool isStarter = duel["PSId"].Text() == computer;
    const int byStarter = duel["PSPlayed"].ToInt(), byOther = duel["PCPlayed"].ToInt();
    const DateTime ends = ParseDate(duel["Expire"].Text());
    const DateTime answered =
        call.now + TimeSpan::FromSeconds(call.random.Between(QUICKEST_ANSWER, SLOWEST_ANSWER));
    if ((!isStarter && duel["PCId"].Text() != computer) ||
        (isStarter ? byStarter > byOther : byOther >= byStarter) ||
        byStarter + byOther >= GAMES_IN_A_DUEL || ends < answered)
        return;
    call.db.Change("DELETE FROM answered_games WHERE ends < ?", {call.now});
    if (!call.db.Change(
            "INSERT OR IGNORE INTO answered_games (profile, duel, games, ends) "
            "VALUES (?, ?, ?, ?)",
            {call.profile, computer + duel["ID"].TextOr(""), byStarter + byOther, ends}))
        return;
    // A player who has ridden a duel may be challenged to one, on roads like those he knows.
    call.db.Change("INSERT INTO duelists (profile, challenged, duel) VALUES (?1, ?2, ?3) "
                   "ON CONFLICT (profile) DO UPDATE SET duel = ?3",
                   {call.profile, call.now, state});
    RideTurn(call, computer, duel, answered);
}

void ChallengePlayer(Call& call) {
    Rows duelist =
        call.db.Read("SELECT duel FROM duelists WHERE profile = ? AND challenged < ?",
                     {call.profile, call.now - TimeSpan::FromHours(HOURS_BETWEEN_CHALLENGES)});
    if (!duelist.Next())
        return;
    Value duel = ParseJson(duelist.Text(0));
    const std::int64_t rating = StrengthOf(call, call.profile);
    Rows rival = call.db.Read(
        "SELECT id FROM profiles p WHERE computer = 1 AND abs(team_rating - ?1) <= ?1 * ?2 AND "
        "?3 = (SELECT value ->> '$' FROM properties WHERE owner = p.id AND name = "
        "'LeagueInternalName') AND NOT EXISTS (SELECT 1 FROM messages WHERE sender = p.id AND "
        "destination = ?4) ORDER BY (rowid * ?5) % 1009 LIMIT 1",
        {rating, NEAR_RATING, PropertyOf(call, call.profile, "LeagueInternalName"), call.profile,
         call.random.Between(1, 1008)});
    if (!rival.Next())
        return;
    call.db.Change("UPDATE duelists SET challenged = ? WHERE profile = ?",
                   {call.now, call.profile});
    constexpr int LAST_NUMBER = 36699999;
    duel.Set("ID", NumberText(call.random.Between(100000, LAST_NUMBER)));
    duel.Set("PSId", rival.Text(0));
    duel.Set("PCId", call.profile);
    for (const char* key : {"PSPlayed", "PCPlayed", "PSWon", "PCWon", "PSFans", "PCFans"})
        duel.Set(key, "0");
    duel.Set("ExpireShown", "0");
    duel.Set("Expire", DateText(call.now + TimeSpan::FromHours(HOURS_OF_A_CHALLENGE)));
    RideTurn(call, rival.Text(0), duel, call.now);
}

} // namespace Kwy::LocalBackend
