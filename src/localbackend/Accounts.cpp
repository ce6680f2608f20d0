#include "localbackend/Accounts.h"

#include "localbackend/Call.h"
#include "localbackend/Routes.h"
#include "localbackend/Secrets.h"
#include "localbackend/Tables.h"

// Accounts, the identities of social networks that lead to them, and sessions.
namespace Kwy::LocalBackend {

static const Tables ACCOUNTS_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS accounts (
    id TEXT PRIMARY KEY, email TEXT UNIQUE, password TEXT, salt TEXT, rounds INTEGER,
    fullname TEXT, role TEXT NOT NULL, created INTEGER NOT NULL, properties TEXT);

-- Accounts of social networks that log in to one of ours.
CREATE TABLE IF NOT EXISTS links (
    id TEXT NOT NULL, provider TEXT, user TEXT, account TEXT NOT NULL, created INTEGER NOT NULL,
    PRIMARY KEY (provider, user));
CREATE INDEX IF NOT EXISTS links_of_account ON links (account);

CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, used INTEGER NOT NULL, properties TEXT NOT NULL)
    WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS sessions_by_use ON sessions (used);
)sql");

namespace {

constexpr int SESSION_HOURS = 24; // after the last use

std::string NewAccount(Call& call) {
    const std::string id = call.NewId();
    call.db.Change("INSERT INTO accounts (id, role, created) VALUES (?, 'player', ?)",
                   {id, call.now});
    return id;
}

void SetPassword(Call& call, const std::string& account, const std::string& password) {
    const std::string salt = NewSecret(16);
    call.db.Change(
        "UPDATE accounts SET password = ?, salt = ?, rounds = ? WHERE id = ?",
        {HashPassword(password, salt, call.passwordRounds), salt, call.passwordRounds, account});
}

// Every wrong login gets the same answer, so that it does not show which accounts exist.
[[noreturn]] void RefuseLogin() {
    throw Refusal(NOT_FOUND, "No account fits this login");
}

std::string FindByPassword(Call& call) {
    Rows account = call.db.Read("SELECT id, password, salt, rounds FROM accounts WHERE email = ?",
                                {call.Text("email_address")});
    const bool known = account.Next() && account.Has(1);
    // An unknown address takes as long as a known one, so that the time does not show which
    // accounts exist.
    const std::string hash = HashPassword(call.Text("password"), known ? account.Text(2) : "",
                                          known ? int(account.Number(3)) : call.passwordRounds);
    if (!known || !SameSecret(hash, account.Text(1)))
        RefuseLogin();
    return account.Text(0);
}

// Checks the social network's signature, which proves who the user is.
void CheckIdentity(Call& call) {
    const std::string user = call.Text("provider_name") + "/" + call.Text("user_id");
    if (!SameSecret(call.signer.Sign(user), call.Text("access_token")))
        RefuseLogin();
}

std::string FindLinked(Call& call) {
    Rows link = call.db.Read("SELECT account FROM links WHERE provider = ? AND user = ?",
                             {call.Text("provider_name"), call.Text("user_id")});
    return link.Next() ? link.Text(0) : "";
}

void Link(Call& call, const std::string& account) {
    call.db.Change(
        "INSERT INTO links (id, provider, user, account, created) VALUES (?, ?, ?, ?, ?)",
        {call.NewId(), call.Text("provider_name"), call.Text("user_id"), account, call.now});
}

std::string FindByIdentity(Call& call) {
    CheckIdentity(call);
    std::string account = FindLinked(call);
    if (account.empty()) {
        if (!call.body["auto_create_account"].BoolOr(true))
            RefuseLogin();
        account = NewAccount(call);
        Link(call, account);
    }
    return account;
}

std::string SessionText(const Call& call, const std::string& id, const std::string& account,
                        std::string_view properties) {
    return ObjectText()
        .Add("id", id)
        .Add("application_id", call.applicationKey)
        .Add("account_id", account)
        .AddJson("properties", properties)
        .Text();
}

std::string LinkText(const Call& call, const Rows& link) {
    return ObjectText()
        .Add("id", link.Text(0))
        .Add("application_id", call.applicationKey)
        .Add("provider_name", link.Text(1))
        .Add("user_id", link.Text(2))
        .Add("account_id", link.Text(3))
        .AddDate("created", link.Date(4))
        .Text();
}

const Listing LINKS{"links",
                    "id, provider, user, account, created",
                    {{"id", "id"},
                     {"provider_name", "provider"},
                     {"user_id", "user"},
                     {"account_id", "account"},
                     {"created", "created", FieldKind::DATE}}};

} // namespace

static std::string CreateGuest(Call& call) {
    const std::string id = NewAccount(call), password = NewSecret(16);
    const std::string email = id + "@guests.invalid";
    call.db.Change("UPDATE accounts SET email = ? WHERE id = ?", {email, id});
    SetPassword(call, id, password);
    return ObjectText()
        .Add("id", id)
        .AddDate("created", call.now)
        .Add("email_address", email)
        .Add("password", password)
        .Add("is_active", true)
        .Add("role", "player")
        .Text();
}

static std::string ChangeAccount(Call& call) {
    if (call.Text("id") != call.account)
        throw Refusal(NOT_YOURS, "This is the account of somebody else");
    if (call.body.Has("email_address")) {
        const std::string& email = call.Text("email_address");
        if (call.db.Number("SELECT count(*) FROM accounts WHERE email = ? AND id <> ?",
                           {email, call.account}))
            throw Refusal(MERGE_REQUIRED, "The e-mail address belongs to another account");
        call.db.Change("UPDATE accounts SET email = ? WHERE id = ?", {email, call.account});
    }
    if (call.body.Has("fullname"))
        call.db.Change("UPDATE accounts SET fullname = ? WHERE id = ?",
                       {call.body["fullname"].Text(), call.account});
    if (call.body.Has("password"))
        SetPassword(call, call.account, call.Text("password"));
    return YES;
}

static std::string LogIn(Call& call) {
    if (call.body["application_id"].TextOr("") != call.applicationKey)
        RefuseLogin();
    const bool social = call.body.Has("provider_name");
    const std::string account = social ? FindByIdentity(call) : FindByPassword(call);
    // By these two the game recognises sessions of social networks.
    const std::string properties = social
                                       ? ObjectText()
                                             .Add("access_token", call.Text("access_token"))
                                             .Add("oauth_provider_name", call.Text("provider_name"))
                                             .Text()
                                       : "{}";
    const std::string id = NewSecret(16);
    call.db.Change("DELETE FROM sessions WHERE used < ?",
                   {call.now - TimeSpan::FromHours(SESSION_HOURS)});
    call.db.Change("INSERT INTO sessions (id, account, used, properties) VALUES (?, ?, ?, ?)",
                   {id, account, call.now, properties});
    return SessionText(call, id, account, properties);
}

void CheckSession(Call& call) {
    Rows session = call.db.Read("SELECT s.account, s.used, p.id FROM sessions s "
                                "LEFT JOIN profiles p ON p.account = s.account WHERE s.id = ?",
                                {call.session});
    if (!session.Next() || session.Date(1) + TimeSpan::FromHours(SESSION_HOURS) < call.now)
        throw Refusal(NO_SESSION, "The session is unknown or over");
    call.account = session.Text(0);
    call.profile = session.Text(2);
    // A read should not write: a minute more or less does not matter here.
    if (session.Date(1) + TimeSpan::FromMinutes(1) < call.now)
        call.db.Change("UPDATE sessions SET used = ? WHERE id = ?", {call.now, call.session});
}

static std::string ShowSession(Call& call) {
    ListText sessions;
    Rows session =
        call.db.Read("SELECT account, properties FROM sessions WHERE id = ?", {call.Path("id")});
    if (session.Next() && session.Text(0) == call.account)
        sessions.Add(SessionText(call, call.Path("id"), call.account, session.Text(1)));
    return sessions.Text();
}

// The account's own links. Only a client that names an identity learns whose it is: so a player who
// already has an account under it can change to that one.
static std::string ListLinks(Call& call) {
    const bool named =
        call.query.Wanted("user_id").size() == 1 && call.query.Wanted("provider_name").size() == 1;
    Rows link = named ? call.query.Find(call.db, LINKS)
                      : call.query.Find(call.db, LINKS, "account = ?", {call.account});
    ListText links;
    while (link.Next())
        links.Add(LinkText(call, link));
    return links.Text();
}

static std::string LinkIdentity(Call& call) {
    CheckIdentity(call);
    const std::string owner = FindLinked(call);
    if (owner.empty())
        Link(call, call.account);
    else if (owner != call.account)
        throw Refusal(MERGE_REQUIRED, "This identity leads to another account");
    Rows link = Query().Find(call.db, LINKS, "provider = ? AND user = ?",
                             {call.Text("provider_name"), call.Text("user_id")});
    link.Next();
    return LinkText(call, link);
}

static std::string UnlinkIdentity(Call& call) {
    call.db.Change("DELETE FROM links WHERE provider = ? AND account = ?",
                   {call.Path("provider"), call.account});
    return YES;
}

static const Routes ACCOUNTS_ROUTES{
    {"POST", "/accounts/tmp", EVERYBODY, CREATED, CreateGuest},
    {"PUT", "/accounts", EVERY_SESSION, DONE, ChangeAccount},
    {"GET", "/accounts/oauth", EVERY_SESSION, SHOWN, ListLinks},
    {"POST", "/accounts/oauth/mobile", EVERY_SESSION, CREATED, LinkIdentity},
    {"DELETE", "/accounts/oauth/{application}/{provider}", EVERY_SESSION, DONE, UnlinkIdentity},
    {"POST", "/sessions", EVERYBODY, CREATED, LogIn},
    {"GET", "/sessions/{application}/{id}", EVERY_SESSION, SHOWN, ShowSession},
};

} // namespace Kwy::LocalBackend
