#include "localbackend/Boards.h"

#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/ClanLife.h"
#include "localbackend/Clans.h"
#include "localbackend/Contests.h"
#include "localbackend/Leagues.h"
#include "localbackend/Limits.h"
#include "localbackend/Profiles.h"
#include "localbackend/Relations.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

// Leaderboards and the scores on them.
namespace Kwy::LocalBackend {

static const Tables BOARDS_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS boards (
    id TEXT PRIMARY KEY, name TEXT UNIQUE NOT NULL, type TEXT NOT NULL,
    worse_accepted INTEGER NOT NULL, ascending INTEGER NOT NULL, created INTEGER NOT NULL,
    updated INTEGER NOT NULL, expires INTEGER);
-- The lower the worth, the better: the value itself, or its opposite where high values win.
CREATE TABLE IF NOT EXISTS scores (
    id TEXT NOT NULL, board TEXT, profile TEXT, value INTEGER NOT NULL, worth INTEGER NOT NULL,
    submitted INTEGER NOT NULL, PRIMARY KEY (board, profile)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS scores_by_worth ON scores (board, worth, submitted, profile);
)sql");

namespace {

const Listing BOARDS{"boards",
                     "id, name, type, worse_accepted, ascending, created, updated, expires",
                     {{"id", "id"},
                      {"name", "name"},
                      {"type", "type"},
                      {"is_worse_score_accepted", "worse_accepted", FieldKind::FLAG},
                      {"is_order_ascending", "ascending", FieldKind::FLAG},
                      {"created", "created", FieldKind::DATE},
                      {"updated", "updated", FieldKind::DATE},
                      {"expires", "expires", FieldKind::DATE}}};

std::string ScoreText(Call& call, const Rows& score, std::int64_t rank) {
    ObjectText text;
    text.Add("id", score.Text(0))
        .Add("rank", rank)
        .Add("value", score.Number(2))
        .Add("profile_id", score.Text(1));
    if (const auto* names = call.query.Join("profiles"))
        text.AddJson("profile", JoinedProfile(call, score.Text(1), *names));
    return text.Text();
}

std::int64_t RankOf(Call& call, const std::string& board, const std::string& profile) {
    return 1 + call.db.Number("SELECT count(*) FROM scores s, scores own "
                              "WHERE own.board = ?1 AND own.profile = ?2 AND s.board = ?1 AND "
                              "(s.worth, s.submitted, s.profile) < "
                              "(own.worth, own.submitted, own.profile)",
                              {board, profile});
}

} // namespace

bool AddBoard(Call& call, const std::string& id, const std::string& name, std::string_view type,
              bool worseAccepted, bool ascending) {
    return call.db.Change(
        "INSERT OR IGNORE INTO boards (id, name, type, worse_accepted, ascending, "
        "created, updated) VALUES (?, ?, ?, ?, ?, ?, ?)",
        {id, name, type, int(worseAccepted), int(ascending), call.now, call.now});
}

void PrepareBoards(Call& call) {
    if (!call.catalogue.Boards().IsList())
        return;
    for (const Value& board : call.catalogue.Boards().Items()) {
        const std::string id = call.NewId();
        if (AddBoard(call, id, board.At("name").Text(), board["type"].TextOr("standard"),
                     board["is_worse_score_accepted"].BoolOr(false),
                     board["is_order_ascending"].BoolOr(false)) &&
            board["best_players"].BoolOr(false))
            FillBestPlayers(call, id);
    }
}

std::string Ranking(Call& call, const std::string& board) {
    std::string condition = "board = ?";
    Cells cells{board};
    const std::vector<std::string> profiles = call.query.Wanted("profile_id");
    for (const std::string& profile : profiles) {
        condition += cells.size() == 1 ? " AND profile IN (?" : ", ?";
        cells.emplace_back(profile);
    }
    condition += profiles.empty() ? "" : ")";
    const std::vector<std::string> relation = call.query.Wanted("relation_id");
    if (!relation.empty()) {
        CheckRelation(call, relation.front());
        condition += " AND profile IN (SELECT element FROM relations WHERE relation = ?)";
        cells.emplace_back(relation.front());
    }
    cells.emplace_back(call.query.Limit());
    cells.emplace_back(call.query.Offset());

    ListText scores;
    std::int64_t place = call.query.Offset();
    for (Rows score = call.db.Read("SELECT id, profile, value FROM scores WHERE " + condition +
                                       " ORDER BY worth, submitted, profile LIMIT ? OFFSET ?",
                                   cells);
         score.Next();) {
        const bool complete = profiles.empty() && relation.empty();
        scores.Add(ScoreText(call, score, complete ? ++place : RankOf(call, board, score.Text(1))));
    }
    return scores.Text();
}

std::string Standing(Call& call, const std::string& board, const std::string& profile) {
    ListText scores;
    Rows score = call.db.Read(
        "SELECT id, profile, value FROM scores WHERE board = ? AND profile = ?", {board, profile});
    if (score.Next())
        scores.Add(ScoreText(call, score, RankOf(call, board, profile)));
    return scores.Text();
}

void PutScore(Call& call, const std::string& board, const std::string& profile, std::int64_t value,
              bool ascending) {
    value = ScoreWithin(value);
    call.db.Change("INSERT INTO scores (id, board, profile, value, worth, submitted) "
                   "VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value, "
                   "worth = excluded.worth, submitted = excluded.submitted "
                   "WHERE value <> excluded.value",
                   {call.NewId(), board, profile, value, ascending ? value : -value, call.now});
}

static std::string ListBoards(Call& call) {
    for (const std::string& name : call.query.Wanted("name"))
        if (name.starts_with(CONTEST))
            call.query.Replace("name", OpenContest(call, name));
    ListText boards;
    for (Rows board = call.query.Find(call.db, BOARDS); board.Next();) {
        ObjectText text;
        text.Add("id", board.Text(0))
            .Add("application_id", call.applicationKey)
            .Add("name", board.Text(1))
            .Add("type", board.Text(2))
            .Add("is_worse_score_accepted", board.Number(3) != 0)
            .Add("is_order_ascending", board.Number(4) != 0)
            .AddDate("created", board.Date(5))
            .AddDate("updated", board.Date(6));
        if (board.Text(2) == "league") // ends with each season and begins again
            text.AddDate("expires", SeasonEnd(call));
        else if (board.Has(7))
            text.AddDate("expires", board.Date(7));
        boards.Add(text.Text());
    }
    return boards.Text();
}

static std::string SubmitScore(Call& call) {
    const std::string& board = call.Text("leaderboard_id");
    const std::int64_t value = call.body.At("value").ToInt();
    Rows rule = call.db.Read(
        "SELECT worse_accepted, ascending, type, expires FROM boards WHERE id = ?", {board});
    if (!rule.Next())
        throw Refusal(NOT_FOUND, "There is no such leaderboard");
    if (rule.Has(3) && rule.Date(3) <= call.now)
        throw Refusal(TOO_LATE, "The event is over");
    // A player who was just removed from a clan may not know it yet, so this is no 403.
    if (rule.Text(2) == "clan" &&
        !call.db.Number("SELECT count(*) FROM members WHERE profile = ? AND clan = ?",
                        {call.profile, board}))
        throw Refusal(NOT_ALLOWED, "Only members score for a clan");
    const bool ascending = rule.Number(1) != 0;
    const std::int64_t worth = ascending ? value : -value;
    if (rule.Number(0) != 0 ||
        !call.db.Number(
            "SELECT count(*) FROM scores WHERE board = ? AND profile = ? AND worth <= ?",
            {board, call.profile, worth}))
        PutScore(call, board, call.profile, value, ascending);
    return ElementOf(Standing(call, board, call.profile));
}

static std::string ShowScore(Call& call) {
    AdvanceContest(call, call.Path("board"));
    return Standing(call, call.Path("board"), call.Path("profile"));
}

static std::string ListScores(Call& call) {
    AdvanceContest(call, call.Path("board"));
    if (ClanOf(call, call.profile) == call.Path("board"))
        AdvanceClan(call, call.Path("board"));
    return Ranking(call, call.Path("board"));
}

static const Routes BOARDS_ROUTES{
    {"GET", "/leaderboards/{application}", EVERY_SESSION, SHOWN, ListBoards},
    {"POST", "/scores", "profile_id", CREATED, SubmitScore},
    {"GET", "/scores/{application}/{board}/{profile}", EVERY_SESSION, SHOWN, ShowScore},
    {"GET", "/scores/{application}/{board}", EVERY_SESSION, SHOWN, ListScores},
};

} // namespace Kwy::LocalBackend
