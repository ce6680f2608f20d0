#include "localbackend/Computers.h"

#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Limits.h"
#include "localbackend/Profiles.h"

#include <algorithm>

namespace Kwy::LocalBackend {

namespace {

constexpr int AWAKE = 8;                                  // enough to choose a rival from
constexpr int QUICKEST_ANSWER = 40, SLOWEST_ANSWER = 240; // seconds
constexpr int GAMES_IN_A_DUEL = 6;
constexpr double COMPUTER_WINS = 0.45;

// Each game moves fans from the loser to the winner, more of them in higher leagues.
int FansAtStake(Call& call, const std::string& computer) {
    const auto table = call.catalogue.Download("tables/kwy2016_static_leaguesLevelUpRewards.json");
    Rows league = call.db.Read("SELECT value ->> '$' FROM properties WHERE owner = ? AND name = "
                               "'LeagueInternalName'",
                               {computer});
    if (!table || !league.Next())
        return 0;
    const Value rows = ParseJson(*table);
    for (const Value& row : rows.Items())
        if (row["league"].Text() == league.Text(0))
            return row["head_to_head_match_fans_reward"].ToInt();
    return 0;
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
        "UPDATE profiles SET updated = ? WHERE id IN (SELECT id FROM profiles "
        "WHERE computer = 1 AND (? = '' OR ? = (SELECT value ->> '$' FROM "
        "properties WHERE owner = id AND name = 'LeagueInternalName')) "
        "ORDER BY (rowid * ?) % 1009 LIMIT ?)";
    call.db.Change(played, {call.now, league, league, call.random.Between(1, 1008), AWAKE});
}

void AnswerDuel(Call& call, const std::string& computer, const std::string& state) {
    Value duel = ParseJson(state);
    const auto number = [&](const char* key) { return std::int64_t(duel[key].ToInt()); };
    const auto set = [&](const char* key, std::int64_t value) {
        duel.Set(key, NumberText(ScoreWithin(value)));
    };
    const std::int64_t playerTurns = number("PSPlayed"), computerTurns = number("PCPlayed");
    const double delay = call.random.Between(QUICKEST_ANSWER, SLOWEST_ANSWER);
    const DateTime answered = call.now + TimeSpan::FromSeconds(delay);
    // Only the player starts duels, so the computer is always the challenged one.
    if (duel["PCId"].Text() != computer || computerTurns >= playerTurns ||
        playerTurns + computerTurns >= GAMES_IN_A_DUEL ||
        ParseDate(duel["Expire"].Text()) < answered)
        return;

    const bool won = call.random.Chance(COMPUTER_WINS);
    const int fans = FansAtStake(call, computer) * (won ? 1 : -1);
    set("PCPlayed", computerTurns + 1);
    set(won ? "PCWon" : "PSWon", number(won ? "PCWon" : "PSWon") + 1);
    set("LastWonByPS", !won);
    set("PCFans", number("PCFans") + fans);
    set("PSFans", number("PSFans") - fans);
    set("NotFinished", 0);
    set("Claimed", 0);
    duel.Set("LastTurn", DateText(answered));
    call.db.Change("INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
                   "created, properties) VALUES (?, ?, ?, ?, 'new', 'message', ?, ?)",
                   {call.NewId(), computer, call.profile, WriteJson(duel), answered,
                    R"({"me_type":"head_to_head"})"});
}

} // namespace Kwy::LocalBackend
