#include "localbackend/Core.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "localbackend/Accounts.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/ClanLife.h"
#include "localbackend/Computers.h"
#include "localbackend/Limits.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Kwy::LocalBackend {

static const Tables CORE_TABLES(R"sql(
-- One row: what belongs to this file as a whole.
CREATE TABLE IF NOT EXISTS backend (
    signing_key TEXT NOT NULL, players TEXT NOT NULL DEFAULT '' -- checksum of the computer players
);

-- The answers of changes that carried a request id.
CREATE TABLE IF NOT EXISTS request_ids (
    profile TEXT, id TEXT, used INTEGER NOT NULL, request TEXT NOT NULL, answer TEXT NOT NULL,
    PRIMARY KEY (profile, id));
CREATE INDEX IF NOT EXISTS answers_by_use ON request_ids (used) WHERE request <> '';
)sql");

namespace {

constexpr const char* REQUEST_ID = "Orbitune-Request-Id";
constexpr int REQUEST_ID_HOURS = 24;
constexpr std::string_view FILES = "/files/", PICTURES = "/pictures/",
                           MAINTENANCE = "/maintenance/";

std::string SigningKey(Database& db) {
    db.Change("INSERT INTO backend (signing_key) SELECT ? WHERE NOT EXISTS (SELECT 1 FROM backend)",
              {NewSecret(32)});
    Rows row = db.Read("SELECT signing_key FROM backend");
    row.Next();
    return row.Text(0);
}

std::string_view PathOf(const Request& request) {
    return std::string_view(request.target).substr(0, request.target.find('?'));
}

std::string_view QueryOf(const Request& request) {
    const std::string_view target = request.target;
    return target.substr(std::min(target.size(), PathOf(request).size() + 1));
}

int LevelsOf(const Value& value) {
    int deepest = 0;
    if (value.IsList())
        for (const Value& item : value.Items())
            deepest = std::max(deepest, LevelsOf(item));
    if (value.IsObject())
        for (const auto& [key, member] : value.Pairs())
            deepest = std::max(deepest, LevelsOf(member));
    return value.IsList() || value.IsObject() ? deepest + 1 : 0;
}

Value BodyOf(const Request& request) {
    if (request.body.empty())
        return {};
    try {
        if (Value body = ParseJson(request.body);
            body.IsObject() && LevelsOf(body) <= MOST_BODY_LEVELS)
            return body;
    } catch (const FormatError&) {
        // Its message is dropped: it may quote the body, and so a password.
    }
    throw Refusal(INVALID_ARGUMENT, "The body is no JSON object, or one of too many levels");
}

// Finds out who calls and whether he may.
void CheckCaller(const Route& route, Call& call) {
    if (route.who == EVERYBODY)
        return;
    CheckSession(call);
    if (route.who == EVERY_SESSION)
        return;
    const bool inPath = route.path.find("{" + std::string(route.who)) != std::string::npos;
    if (call.profile != (inPath ? call.Path(route.who) : call.Text(route.who)))
        throw Refusal(NOT_YOURS, "This is the profile of somebody else");
}

// Whether two requests ask for the same: method and path in the first line, and a body, however it
// is written.
bool IsSameRequest(const std::string& a, const std::string& b) {
    const std::size_t line = a.find('\n') + 1;
    return a == b || (a.compare(0, line, b, 0, line) == 0 &&
                      ParseJson(a.substr(line)) == ParseJson(b.substr(line)));
}

Response Bytes(std::optional<std::string> bytes) {
    if (!bytes)
        return Refuse(NOT_FOUND, "There is no such file");
    return {200, {{"Content-Type", "application/octet-stream"}}, std::move(*bytes)};
}

// The address under which the caller reaches this backend. It goes into texts of the catalogue, so
// a header that is no plain host counts as none.
std::string AddressOf(const Request& request) {
    constexpr std::string_view ALLOWED =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.:-[]";
    const std::string_view host = request.Header("Host");
    const bool plain = !host.empty() && host.find_first_not_of(ALLOWED) == std::string_view::npos;
    return "http://" + std::string(plain ? host : "127.0.0.1");
}

} // namespace

Response Json(int status, std::string body) {
    return {status, {{"Content-Type", "application/json"}}, std::move(body)};
}

Response Refuse(const Reason& reason, const std::string& details) {
    return Json(reason.status, ObjectText()
                                   .Add("type", reason.type)
                                   .Add("title", reason.title)
                                   .Add("status", reason.status)
                                   .Add("details", details)
                                   .Text());
}

Core::Core(Options given)
    : db(given.database, Tables::Form()), signer(SigningKey(db)),
      maintenanceBegin(DateTime::From({2020, 1, 1}, DateKind::UTC)),
      maintenanceEnd(DateTime::From({2020, 1, 1, 1}, DateKind::UTC)), options(std::move(given)),
      random(options.random ? options.random : std::make_shared<Random>()),
      catalogue(db, options.content, options.language), time(db) {
    if (!db.IsNew())
        db.KeepCopy();
    Call call = NewCall({});
    db.Begin();
    SettleComputers(call);
    SettleClans(call);
    PrepareBoards(call);
    db.Commit();
}

// Without this there would be no copy until the second start.
Core::~Core() {
    db.KeepCopy();
}

std::string Core::NewId() {
    return NewCall({}).NewId();
}

Call Core::NewCall(const Request& request) {
    return {db,
            catalogue,
            signer,
            *random,
            options.applicationKey,
            options.passwordRounds,
            time.Read(options.clock ? options.clock() : DeviceClock::UtcNow()),
            AddressOf(request)};
}

const Route* Core::RouteOf(const Request& request) const {
    PathNames names;
    return Routes::Find(request.method, PathOf(request), options.applicationKey, names);
}

Response Core::Answer(const Request& request) {
    const std::string_view path = PathOf(request);
    try {
        Call call = NewCall(request);
        if (path.starts_with("/resources/") || path.starts_with(FILES))
            catalogue.OpenDay(db, call.now, call.address);
        if (request.method == "GET" && path.starts_with(FILES))
            return Bytes(catalogue.Download(PercentDecode(path.substr(FILES.size()))));
        if (request.method == "GET" && path.starts_with(PICTURES))
            return Bytes(catalogue.Picture(PercentDecode(path.substr(PICTURES.size()))));
        if (request.method == "GET" && path.starts_with(MAINTENANCE))
            return Json(200, ObjectText()
                                 .AddDate("start", maintenanceBegin)
                                 .AddDate("end", maintenanceEnd)
                                 .Text());
        const Route* route = Routes::Find(request.method, path, options.applicationKey, call.path);
        if (!route)
            return Refuse(NOT_FOUND, "There is nothing under this address");
        return Perform(*route, call, request);
    } catch (const Killed&) {
        throw;
    } catch (const std::exception& error) {
        // The rest of a path may hold the id of a session.
        Log::Error("Core::Answer - " + request.method + " " +
                   std::string(path.substr(0, path.find('/', 1))) + ": " + error.what());
        db.Rollback();
        // A client tries a busy server again. By then the disk may have room.
        const auto* stored = dynamic_cast<const DatabaseError*>(&error);
        if (stored && stored->IsDisk())
            return Refuse(TOO_BUSY, "The disk is full or fails, so nothing was changed");
        return Refuse({500, "/internal-error", "Internal error"}, "The backend made a mistake");
    }
}

// One request is one transaction: it takes effect as a whole or not at all.
Response Core::Perform(const Route& route, Call& call, const Request& request) {
    const auto refuse = [this](const Reason& reason, const std::string& details) {
        db.Rollback();
        return Refuse(reason, details);
    };
    db.Begin();
    try {
        time.Keep(db);
        call.session = request.Header("Authorization");
        call.query = Query(QueryOf(request));
        call.body = BodyOf(request);
        if (request.method == "PUT")
            call.saveNumber = TryParseLong(request.Header(REQUEST_ID)).value_or(0);
        CheckCaller(route, call);
        std::string answer = PerformOnce(route, call, request);
        db.Commit();
        return Json(IsCreation(route.success) ? 201 : 200, std::move(answer));
    } catch (const Refusal& refusal) {
        return refuse(refusal.reason, refusal.Message());
    } catch (const MissingKeyError& error) {
        return refuse(MISSING_ARGUMENT, error.Message());
    } catch (const Error& error) {
        if (!IsBadValue(error))
            throw;
        return refuse(INVALID_ARGUMENT, error.Message());
    }
}

// A change to a profile may carry a request id: then it takes effect once. Sent again it gets the
// first answer, also after a restart, since that was written together with the change. Answers are
// dropped after a day, ids never: a phone may ask again after weeks.
std::string Core::PerformOnce(const Route& route, Call& call, const Request& request) {
    const std::string id = Trim(request.Header(REQUEST_ID));
    if (id.empty() || route.who == EVERYBODY || route.who == EVERY_SESSION ||
        request.method == "PUT") // see OVERTAKEN
        return route.operation(call);
    const std::string asked =
        request.method + " " + std::string(PathOf(request)) + "\n" + request.body;
    // Replaced, not updated: a row that is emptied in place would keep its room in the file for
    // ever.
    db.Change("INSERT OR REPLACE INTO request_ids (profile, id, used, request, answer) "
              "SELECT profile, id, used, '', '' FROM request_ids WHERE request <> '' AND used < ?",
              {call.now - TimeSpan::FromHours(REQUEST_ID_HOURS)});
    Rows before = db.Read("SELECT request, answer FROM request_ids WHERE profile = ? AND id = ?",
                          {call.profile, id});
    if (before.Next()) {
        if (!IsSameRequest(asked, before.Text(0)))
            throw Refusal(ID_USED_OTHERWISE, "This request id was used before");
        return before.Text(1);
    }
    std::string answer = route.operation(call);
    db.Change("INSERT INTO request_ids (profile, id, used, request, answer) VALUES (?, ?, ?, ?, ?)",
              {call.profile, id, call.now, asked, answer});
    return answer;
}

} // namespace Kwy::LocalBackend
