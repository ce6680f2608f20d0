#include "localbackend/Backend.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Computers.h"
#include "localbackend/Database.h"
#include "localbackend/Operations.h"
#include "localbackend/Routes.h"
#include "localbackend/Secrets.h"

#include <algorithm>
#include <deque>
#include <map>
#include <mutex>
#include <optional>

namespace Kwy::LocalBackend {

namespace {

constexpr const char* REQUEST_ID = "Orbitune-Request-Id";
constexpr int REQUEST_ID_HOURS = 24;
constexpr std::string_view FILES = "/files/";

std::string_view FindHeader(const Headers& headers, std::string_view name) {
    for (const auto& [key, value] : headers)
        if (EqualsIgnoringCase(key, name))
            return value;
    return {};
}

Response Json(int status, std::string body) {
    return {status, {{"Content-Type", "application/json"}}, std::move(body)};
}

std::string RefusalText(const Reason& reason, const std::string& details) {
    return ObjectText()
        .Add("type", reason.type)
        .Add("title", reason.title)
        .Add("status", reason.status)
        .Add("details", details)
        .Text();
}

std::string_view PathOf(const Request& request) {
    return std::string_view(request.target).substr(0, request.target.find('?'));
}

std::string_view QueryOf(const Request& request) {
    const std::string_view target = request.target;
    return target.substr(std::min(target.size(), PathOf(request).size() + 1));
}

} // namespace

std::string_view Request::Header(std::string_view name) const {
    return FindHeader(headers, name);
}

std::string_view Response::Header(std::string_view name) const {
    return FindHeader(headers, name);
}

struct Backend::Data {
    explicit Data(Options given);

    Response Answer(const Request& request);
    Response Perform(const Route& route, Call& call, const Request& request);
    std::string AnswerOnce(const Route& route, Call& call, const Request& request);
    Response Postpone(const Request& request);

    Call NewCall();
    std::optional<Fault> NextFault(const Request& request);

    std::mutex mutex;
    Options options;
    Database db;
    Signer signer;
    std::shared_ptr<Random> random;
    Catalogue catalogue;
    std::deque<Fault> faults;
    std::map<std::string, Response, std::less<>> postponed; // by the path that asks for it
    DateTime maintenanceBegin = DateTime::From({2020, 1, 1}, DateKind::UTC);
    DateTime maintenanceEnd = DateTime::From({2020, 1, 1, 1}, DateKind::UTC);
};

Backend::Backend(Options options) : data(std::make_unique<Data>(std::move(options))) {}

Backend::~Backend() = default;

static std::string SigningKey(Database& db) {
    db.Change("INSERT INTO backend (signing_key) SELECT ? WHERE NOT EXISTS (SELECT 1 FROM backend)",
              {NewSecret(32)});
    Rows row = db.Read("SELECT signing_key FROM backend");
    row.Next();
    return row.Text(0);
}

Backend::Data::Data(Options given)
    : options(std::move(given)), db(options.database), signer(SigningKey(db)),
      random(options.random ? options.random : std::make_shared<Random>()),
      catalogue(db, options.content) {
    Call call = NewCall();
    db.Begin();
    SettleComputers(call);
    PrepareBoards(call);
    db.Commit();
}

Call Backend::Data::NewCall() {
    return {db,
            catalogue,
            signer,
            *random,
            options.applicationKey,
            options.passwordRounds,
            options.clock ? options.clock() : DeviceClock::UtcNow()};
}

Response Backend::Handle(const Request& request) {
    const std::lock_guard lock(data->mutex);
    const std::optional<Fault> fault = data->NextFault(request);
    if (!fault)
        return data->Answer(request);
    Response response;
    switch (fault->kind) {
    case FaultKind::REQUEST_LOST:
        break;
    case FaultKind::ANSWER_LOST:
        data->Answer(request);
        break;
    case FaultKind::DELAY:
        response = data->Answer(request);
        response.delaySeconds = fault->seconds;
        break;
    case FaultKind::REPEAT:
        data->Answer(request);
        response = data->Answer(request);
        break;
    case FaultKind::BUSY:
        response = Json(503, RefusalText(TOO_BUSY, "Try again later"));
        break;
    case FaultKind::HTML_PAGE:
        response = {502, {{"Content-Type", "text/html"}}, "<html><h1>Bad Gateway</h1></html>"};
        break;
    case FaultKind::SESSIONS_ENDED:
        data->db.Change("DELETE FROM sessions");
        response = data->Answer(request);
        break;
    case FaultKind::ACCEPTED:
        response = data->Postpone(request);
        break;
    }
    return response;
}

// The first fault that fits strikes, as often as it was told to.
std::optional<Fault> Backend::Data::NextFault(const Request& request) {
    for (auto fault = faults.begin(); fault != faults.end(); ++fault) {
        if (!PathOf(request).starts_with(fault->path) ||
            (fault->kind == FaultKind::ACCEPTED && request.method == "GET"))
            continue;
        const Fault found = *fault;
        if (--fault->calls < 1)
            faults.erase(fault);
        return found;
    }
    return std::nullopt;
}

Response Backend::Data::Answer(const Request& request) {
    const std::string_view path = PathOf(request);
    if (const auto found = postponed.find(path); found != postponed.end())
        return found->second;
    const std::string_view host = request.Header("Host");
    Call call = NewCall();
    call.address = "http://" + std::string(host.empty() ? "127.0.0.1" : host);
    if (path.starts_with("/resources/") || path.starts_with(FILES))
        catalogue.OpenDay(db, call.now, call.address);
    if (path.starts_with(FILES) && request.method == "GET") {
        auto bytes = catalogue.Download(PercentDecode(path.substr(FILES.size())));
        return bytes ? Response{200,
                                {{"Content-Type", "application/octet-stream"}},
                                std::move(*bytes)}
                     : Json(404, RefusalText(NOT_FOUND, "There is no such file"));
    }
    if (path.starts_with("/maintenance/") && request.method == "GET")
        return Json(
            200,
            ObjectText().AddDate("start", maintenanceBegin).AddDate("end", maintenanceEnd).Text());
    const Route* route = FindRoute(request.method, path, options.applicationKey, call.path);
    return route ? Perform(*route, call, request)
                 : Json(404, RefusalText(NOT_FOUND, "There is nothing under this address"));
}

// One request is one transaction: it takes effect as a whole or not at all.
Response Backend::Data::Perform(const Route& route, Call& call, const Request& request) {
    const auto refuse = [&](const Reason& reason, const std::string& details) {
        db.Rollback();
        return Json(reason.status, RefusalText(reason, details));
    };
    db.Begin();
    try {
        call.query = Query(QueryOf(request));
        if (!request.body.empty())
            call.body = ParseJson(request.body);
        if (!call.body.IsNone() && !call.body.IsObject())
            throw Refusal(INVALID_ARGUMENT, "The body must be one JSON object");
        if (route.who != "-") {
            call.session = request.Header("Authorization");
            CheckSession(call);
        }
        if (route.who != "-" && route.who != "session") {
            const bool inPath = route.path.find("{" + std::string(route.who)) != std::string::npos;
            const std::string& profile = inPath ? call.Path(route.who) : call.Text(route.who);
            if (profile != call.profile)
                throw Refusal(NOT_YOURS, "This is the profile of somebody else");
        }
        std::string text = AnswerOnce(route, call, request);
        db.Commit();
        const bool created =
            route.success == Success::CREATED || route.success == Success::CREATED_ONE;
        return Json(created ? 201 : 200, std::move(text));
    } catch (const Killed&) {
        throw;
    } catch (const Refusal& refusal) {
        return refuse(refusal.reason, refusal.Message());
    } catch (const MissingKeyError& error) {
        return refuse(MISSING_ARGUMENT, error.Message());
    } catch (const TypeError& error) {
        return refuse(INVALID_ARGUMENT, error.Message());
    } catch (const ArgumentError& error) {
        return refuse(INVALID_ARGUMENT, error.Message());
    } catch (const FormatError& error) {
        return refuse(INVALID_ARGUMENT, error.Message());
    } catch (const OverflowError& error) {
        return refuse(INVALID_ARGUMENT, error.Message());
    } catch (const std::exception& error) {
        Log::Error("Backend::Perform - " + request.method + " " + std::string(route.path) + ": " +
                   error.what());
        return refuse({500, "/internal-error", "Internal error"}, "The backend has made a mistake");
    }
}

// Whether two requests ask for the same: method, path and body, however the body is written.
static bool SameRequest(const std::string& a, const std::string& b) {
    const std::size_t end = std::min(a.find('\n'), a.size());
    return a == b ||
           (a.compare(0, end, b, 0, std::min(b.find('\n'), b.size())) == 0 && end + 1 < a.size() &&
            end + 1 < b.size() && ParseJson(a.substr(end + 1)) == ParseJson(b.substr(end + 1)));
}

// A change with a request id takes effect once. Sent again it gets the first answer, also after a
// restart: the answer was written together with the change.
std::string Backend::Data::AnswerOnce(const Route& route, Call& call, const Request& request) {
    const std::string id = Trim(request.Header(REQUEST_ID));
    if (id.empty() || call.profile.empty() || route.success == Success::SHOWN)
        return route.operation(call);
    const std::string asked =
        request.method + " " + std::string(PathOf(request)) + "\n" + request.body;
    db.Change("DELETE FROM request_ids WHERE used < ?",
              {call.now - TimeSpan::FromHours(REQUEST_ID_HOURS)});
    Rows before = db.Read("SELECT request, answer FROM request_ids WHERE profile = ? AND id = ?",
                          {call.profile, id});
    if (before.Next()) {
        if (!SameRequest(asked, before.Text(0)))
            throw Refusal(ID_USED_OTHERWISE, "This request id belongs to another request");
        return before.Text(1);
    }
    std::string answer = route.operation(call);
    db.Change("INSERT INTO request_ids (profile, id, used, request, answer) VALUES (?, ?, ?, ?, ?)",
              {call.profile, id, call.now, asked, answer});
    return answer;
}

// Does what is asked, but has the client ask twice for the outcome.
Response Backend::Data::Postpone(const Request& request) {
    const Response done = Answer(request);
    Call call = NewCall();
    const Route* route =
        FindRoute(request.method, PathOf(request), options.applicationKey, call.path);
    const std::string first = "/operations/" + call.NewId(), second = first + "/end";
    const auto at = [](Response response, std::string location) {
        response.headers.emplace_back("Location", std::move(location));
        return response;
    };
    postponed[first] = at(Json(200, R"({"status":"pending"})"), second);
    if (done.status >= 300) {
        postponed[second] = Json(200, R"({"status":"error","error":)" + done.body + "}");
    } else if (route->success == Success::DONE) {
        postponed[second] = at(Json(200, R"({"status":"ready"})"), first + "/success");
    } else {
        const std::string result = first + "/result";
        postponed[second] = at(Json(200, R"({"status":"ready"})"), result);
        postponed[result] =
            Json(200, route->success == Success::CREATED ? "[" + done.body + "]" : done.body);
    }
    return at(Json(202, ""), first);
}

void Backend::AddFault(Fault fault) {
    const std::lock_guard lock(data->mutex);
    data->faults.push_back(std::move(fault));
}

void Backend::ClearFaults() {
    const std::lock_guard lock(data->mutex);
    data->faults.clear();
}

void Backend::KillAtStep(int step) {
    const std::lock_guard lock(data->mutex);
    data->db.KillAtStep(step);
}

std::int64_t Backend::Steps() const {
    const std::lock_guard lock(data->mutex);
    return data->db.Steps();
}

void Backend::SetMaintenance(DateTime begin, DateTime end) {
    const std::lock_guard lock(data->mutex);
    data->maintenanceBegin = begin;
    data->maintenanceEnd = end;
}

std::string Backend::Sign(std::string_view text) const {
    return data->signer.Sign(text);
}

} // namespace Kwy::LocalBackend
