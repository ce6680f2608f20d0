#include "localbackend/Clans.h"

#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/ClanLife.h"
#include "localbackend/ClanTalk.h"
#include "localbackend/Limits.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>

// Clans and who is in them. Each has a board for its members, under its own id.
namespace Kwy::LocalBackend {

static const Tables CLANS_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS clans (
    id TEXT PRIMARY KEY, name TEXT UNIQUE NOT NULL, tag TEXT NOT NULL, description TEXT,
    is_open INTEGER NOT NULL, members INTEGER NOT NULL, properties TEXT NOT NULL,
    moved INTEGER NOT NULL DEFAULT 0); -- when its computer players last did something
CREATE TABLE IF NOT EXISTS members (
    id TEXT NOT NULL, profile TEXT PRIMARY KEY, clan TEXT NOT NULL, role TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS members_of_clan ON members (clan);
)sql");

namespace {

const Listing CLANS{"clans",
                    "id, name, tag, description, is_open, members, properties",
                    {{"id", "id"},
                     {"name", "name"},
                     {"tag", "tag"},
                     {"description", "description"},
                     {"is_open", "is_open", FieldKind::FLAG},
                     {"members_count", "members", FieldKind::NUMBER}},
                    PROPERTY_IN_COLUMN};

const Listing MEMBERS{
    "members",
    "id, profile, clan, role",
    {{"id", "id"}, {"profile_id", "profile"}, {"clan_id", "clan"}, {"role", "role"}}};

std::string ClanText(const Call& call, const Rows& clan) {
    return ObjectText()
        .Add("id", clan.Text(0))
        .Add("name", clan.Text(1))
        .Add("tag", clan.Text(2))
        .Add("application_id", call.applicationKey)
        .Add("description", clan.Text(3))
        .AddStored("properties", clan.Text(6))
        .Add("is_open", clan.Number(4) != 0)
        .Add("members_count", clan.Number(5))
        .Text();
}

std::string FindClans(Call& call, std::string_view condition, const Cells& cells) {
    ListText clans;
    for (Rows clan = call.query.Find(call.db, CLANS, condition, cells); clan.Next();)
        clans.Add(ClanText(call, clan));
    return clans.Text();
}

// "owner", "maintainer", "member"; empty for somebody who is not in that clan.
std::string RoleIn(Call& call, const std::string& clan, const std::string& profile) {
    Rows member =
        call.db.Read("SELECT role FROM members WHERE profile = ? AND clan = ?", {profile, clan});
    return member.Next() ? member.Text(0) : "";
}

void RemoveMember(Call& call, const std::string& clan, const std::string& profile) {
    call.db.Change("DELETE FROM members WHERE profile = ?", {profile});
    call.db.Change("DELETE FROM scores WHERE board = ? AND profile = ?", {clan, profile});
    call.db.Change("UPDATE clans SET members = members - 1 WHERE id = ?", {clan});
    if (!call.db.Number("SELECT members FROM clans WHERE id = ?", {clan}))
        RemoveClan(call, clan);
}

} // namespace

void MakeClan(Call& call, const std::string& id, const ClanRecord& clan) {
    call.db.Change("INSERT INTO clans (id, name, tag, description, is_open, members, properties) "
                   "VALUES (?, ?, ?, ?, ?, 0, ?)",
                   {id, clan.name, clan.tag, clan.description, int(clan.open),
                    clan.properties.IsObject() ? WriteJson(clan.properties) : "{}"});
    AddBoard(call, id, id, "clan", true, false);
}

void RemoveClan(Call& call, const std::string& clan) {
    call.db.Change("DELETE FROM members WHERE clan = ?", {clan});
    call.db.Change("DELETE FROM scores WHERE board = ?", {clan});
    call.db.Change("DELETE FROM boards WHERE id = ?", {clan});
    call.db.Change("DELETE FROM messages WHERE destination = ?", {clan});
    call.db.Change("DELETE FROM clans WHERE id = ?", {clan});
}

void Enter(Call& call, const std::string& clan, const std::string& profile, const char* role) {
    call.db.Change("INSERT INTO members (id, profile, clan, role) VALUES (?, ?, ?, ?)",
                   {call.NewId(), profile, clan, role});
    call.db.Change("UPDATE clans SET members = members + 1 WHERE id = ?", {clan});
}

std::string ClanOf(Call& call, const std::string& profile) {
    Rows member = call.db.Read("SELECT clan FROM members WHERE profile = ?", {profile});
    return member.Next() ? member.Text(0) : "";
}

static std::string FoundClan(Call& call) {
    const std::string &name = call.Text("name"), &tag = call.Text("tag"),
                      description = call.body["description"].TextOr("");
    const Value& properties = call.body["properties"];
    if (name.size() > LONGEST_CLAN_NAME || tag.size() > LONGEST_CLAN_NAME ||
        description.size() + WriteJson(properties).size() > LONGEST_MESSAGE)
        throw Refusal(INVALID_ARGUMENT, "The clan says too much about itself");
    Rows same = call.db.Read("SELECT id, tag FROM clans WHERE name = ? COLLATE NOCASE", {name});
    const bool taken = same.Next();
    std::string id = taken ? same.Text(0) : call.NewId();
    // Each new clan gets a new tag. The same name and tag mean that the client repeats a request
    // whose answer was lost.
    const bool repeated = taken && same.Text(1) == tag && RoleIn(call, id, call.profile) == "owner";
    if (taken && !repeated) // the game compares these words to tell the player
        throw Refusal({400, "/invalid-argument", "name"}, "Clan with provided name already exists");
    if (!repeated) {
        if (!ClanOf(call, call.profile).empty())
            throw Refusal(ALREADY_IN_CLAN, "The player is in a clan already");
        MakeClan(call, id,
                 {name, tag, description, call.body["is_open"].BoolOr(false), properties});
        Enter(call, id, call.profile, "owner");
    }
    return ElementOf(FindClans(call, "id = ?", {id}));
}

static std::string ShowClanOf(Call& call) {
    return FindClans(call, "id = ?", {ClanOf(call, call.Path("profile"))});
}

static std::string ListClans(Call& call) {
    return FindClans(call, "1", {});
}

static std::string ListMembers(Call& call) {
    ListText members;
    for (Rows member = call.query.Find(call.db, MEMBERS, "clan = ?", {call.Path("clan")});
         member.Next();)
        members.Add(ObjectText()
                        .Add("id", member.Text(0))
                        .Add("application_id", call.applicationKey)
                        .Add("profile_id", member.Text(1))
                        .Add("clan_id", member.Text(2))
                        .Add("role", member.Text(3))
                        .Text());
    return members.Text();
}

static std::string JoinClan(Call& call) {
    const std::string& clan = call.Path("clan");
    const std::string current = ClanOf(call, call.profile);
    if (current == clan)
        return YES;
    if (!current.empty())
        throw Refusal(ALREADY_IN_CLAN, "The player is in another clan");
    Rows row = call.db.Read(
        "SELECT is_open, members, properties ->> '$.RequiredTrophies' FROM clans WHERE id = ?",
        {clan});
    if (!row.Next())
        throw Refusal(NOT_FOUND, "There is no such clan");
    if (!row.Number(0))
        throw Refusal(NOT_ALLOWED, "The clan is closed");
    if (row.Number(1) >= MOST_MEMBERS)
        throw Refusal(LIMIT_REACHED, "The clan is full");
    if (row.Number(2) > call.db.Number("SELECT value ->> '$' FROM properties WHERE owner = ? AND "
                                       "name = 'LeagueLevel'",
                                       {call.profile}))
        throw Refusal(NOT_ALLOWED, "The clan asks for more trophies");
    Enter(call, clan, call.profile, "member");
    GreetMember(call, clan, call.profile);
    return YES;
}

// Members leave by themselves; the clan's owner and maintainers remove others.
static std::string LeaveClan(Call& call) {
    const std::string &clan = call.Path("clan"), &profile = call.Path("profile");
    const std::string role = RoleIn(call, clan, profile);
    const bool himself = profile == call.profile;
    if (!himself) {
        const std::string caller = RoleIn(call, clan, call.profile);
        if (caller.empty())
            throw Refusal(NOT_YOURS, "This is another clan");
        if (caller == "member" || role == "owner")
            throw Refusal(NOT_ALLOWED, "Only the owner and maintainers remove others");
    }
    if (role.empty()) // gone already
        return YES;
    if (role == "owner" && call.db.Number("SELECT members FROM clans WHERE id = ?", {clan}) > 1)
        throw Refusal(OWNER_STAYS, "The owner must hand over the clan first");
    RemoveMember(call, clan, profile);
    return YES;
}

static std::string HandOverClan(Call& call) {
    const std::string &clan = call.Path("clan"), &heir = call.Text("new_owner_id");
    const std::string caller = RoleIn(call, clan, call.profile), role = RoleIn(call, clan, heir);
    if (caller.empty())
        throw Refusal(NOT_YOURS, "This is another clan");
    if (role == "owner") // handed over already
        return YES;
    if (caller != "owner")
        throw Refusal(NOT_ALLOWED, "Only the owner hands over the clan");
    if (role.empty())
        throw Refusal(NOT_ALLOWED, "Only a member can become the owner");
    call.db.Change("UPDATE members SET role = 'member' WHERE profile = ?", {call.profile});
    call.db.Change("UPDATE members SET role = 'owner' WHERE profile = ?", {heir});
    return YES;
}

static std::string ListClanScores(Call& call) {
    if (call.query.Offset() == 0)
        MoveScores(call);
    // A clan counts as much as its members together, unless the settings say its best one.
    const Value& rules =
        call.catalogue.Content("Setting", "CLAN_LEADERBOARDS_CONFIGURATION")["data"];
    const bool best = rules["cvc_score_calculation_method"].TextOr("") == "best";
    const std::string value = best ? "max(s.value)" : "sum(s.value)";
    ListText scores;
    std::int64_t rank = call.query.Offset();
    for (Rows row = call.db.Read("SELECT c.id, ifnull(" + value +
                                     ", 0) AS total FROM clans c "
                                     "LEFT JOIN scores s ON s.board = c.id GROUP BY c.id "
                                     "ORDER BY total DESC, c.rowid LIMIT ? OFFSET ?",
                                 {call.query.Limit(), call.query.Offset()});
         row.Next();) {
        ObjectText score;
        score.Add("id", row.Text(0))
            .Add("clan_id", row.Text(0))
            .Add("rank", ++rank)
            .Add("value", ScoreWithin(row.Number(1)));
        if (call.query.Join("clans")) {
            Rows clan = Query().Find(call.db, CLANS, "id = ?", {row.Text(0)});
            clan.Next();
            score.AddJson("clan", ClanText(call, clan));
        }
        scores.Add(score.Text());
    }
    return scores.Text();
}

static const Routes CLANS_ROUTES{
    {"POST", "/clans", "profile_id", CREATED, FoundClan},
    {"GET", "/clans/{application}/cvc", EVERY_SESSION, SHOWN, ListClanScores},
    {"GET", "/clans/{application}/{profile}", EVERY_SESSION, SHOWN, ShowClanOf},
    {"GET", "/clans/{application}", EVERY_SESSION, SHOWN, ListClans},
    {"GET", "/clans/{application}/{clan}/members", EVERY_SESSION, SHOWN, ListMembers},
    {"POST", "/clans/{application}/{clan}/members", "profile_id", DONE, JoinClan},
    {"DELETE", "/clans/{application}/{clan}/members/{profile}", EVERY_SESSION, DONE, LeaveClan},
    {"POST", "/clans/{clan}/change_owner", EVERY_SESSION, DONE, HandOverClan},
};

} // namespace Kwy::LocalBackend
