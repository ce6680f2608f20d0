#include "localbackend/Backend.h"

#include "base/Texts.h"
#include "localbackend/Core.h"
#include "localbackend/Refusal.h"
#include "localbackend/Routes.h"

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

constexpr int REQUESTS_BEFORE_A_LATE_ONE = 6;

static std::string_view FindHeader(const Headers& headers, std::string_view name) {
    for (const auto& [key, value] : headers)
        if (EqualsIgnoringCase(key, name))
            return value;
    return {};
}

std::string_view Request::Header(std::string_view name) const {
    return FindHeader(headers, name);
}

std::string_view Response::Header(std::string_view name) const {
    return FindHeader(headers, name);
}

struct Backend::Data {
    explicit Data(Options options) : core(std::move(options)) {}

    Response Answer(const Request& request);
    Response Strike(const Fault& fault, const Request& request);
    Response Postpone(const Request& request);
    std::optional<Fault> NextFault(const Request& request);
    void DeliverLate();

    std::mutex mutex;
    Core core;
    std::deque<Fault> faults;
    struct Late {
        Request request;
        int requestsBefore;
    };
    std::vector<Late> late;
    std::map<std::string, Response, std::less<>> postponed; // by the address that asks for it
};

Backend::Backend(Options options) : data(std::make_unique<Data>(std::move(options))) {}

Backend::~Backend() = default;

Response Backend::Handle(const Request& request) {
    const std::lock_guard lock(data->mutex);
    const std::optional<Fault> fault = data->NextFault(request);
    Response response = fault ? data->Strike(*fault, request) : data->Answer(request);
    data->DeliverLate();
    return response;
}

void Backend::Data::DeliverLate() {
    std::vector<Request> due;
    std::erase_if(late, [&due](Late& one) {
        const bool isDue = --one.requestsBefore < 0;
        if (isDue)
            due.push_back(std::move(one.request));
        return isDue;
    });
    for (const Request& request : due)
        Answer(request);
}

Response Backend::Data::Answer(const Request& request) {
    const auto found = postponed.find(request.target);
    return found == postponed.end() ? core.Answer(request) : found->second;
}

// Returns the first fault that fits the request. Each is used as often as its `calls` say.
std::optional<Fault> Backend::Data::NextFault(const Request& request) {
    for (auto fault = faults.begin(); fault != faults.end(); ++fault) {
        if (!request.target.starts_with(fault->path) ||
            (fault->kind == FaultKind::ACCEPTED && request.method == "GET"))
            continue;
        const Fault found = *fault;
        if (--fault->calls < 1)
            faults.erase(fault);
        return found;
    }
    return std::nullopt;
}

Response Backend::Data::Strike(const Fault& fault, const Request& request) {
    switch (fault.kind) {
    case FaultKind::REQUEST_LOST:
        return {};
    case FaultKind::ANSWER_LOST:
        Answer(request);
        return {};
    case FaultKind::DELAY: {
        Response response = Answer(request);
        response.delaySeconds = fault.seconds;
        return response;
    }
    case FaultKind::REPEAT:
        Answer(request);
        return Answer(request);
    case FaultKind::BUSY:
        return Refuse(TOO_BUSY, "Try again later");
    case FaultKind::HTML_PAGE:
        return {502, {{"Content-Type", "text/html"}}, "<html><h1>Bad Gateway</h1></html>"};
    case FaultKind::SESSIONS_ENDED:
        core.db.Change("DELETE FROM sessions");
        return Answer(request);
    case FaultKind::ACCEPTED:
        return Postpone(request);
    case FaultKind::LATE:
        late.push_back({request, REQUESTS_BEFORE_A_LATE_ONE});
        return {};
    }
    return Answer(request);
}

// Does what is asked, but has the client ask twice for the outcome.
Response Backend::Data::Postpone(const Request& request) {
    const Response done = Answer(request);
    const std::string first = "/operations/" + core.NewId(), second = first + "/end";
    const auto at = [](Response response, std::string location) {
        response.headers.emplace_back("Location", std::move(location));
        return response;
    };
    const Response ready = Json(200, R"({"status":"ready"})");
    postponed[first] = at(Json(200, R"({"status":"pending"})"), second);
    if (done.status >= 300) {
        postponed[second] = Json(200, R"({"status":"error","error":)" + done.body + "}");
    } else if (done.status == 200) {
        postponed[second] = at(ready, first + "/success");
    } else {
        const std::string result = first + "/result";
        const bool listed = core.RouteOf(request)->success == Success::CREATED;
        postponed[second] = at(ready, result);
        postponed[result] = Json(200, listed ? "[" + done.body + "]" : done.body);
    }
    return at(Json(202, ""), first);
}

bool Backend::IsNew() const {
    return data->core.db.IsNew();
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
    data->core.db.KillAtStep(step);
}

std::int64_t Backend::Steps() const {
    const std::lock_guard lock(data->mutex);
    return data->core.db.Steps();
}

void Backend::SetMaintenance(DateTime begin, DateTime end) {
    const std::lock_guard lock(data->mutex);
    data->core.maintenanceBegin = begin;
    data->core.maintenanceEnd = end;
}

std::string Backend::Sign(std::string_view text) const {
    return data->core.signer.Sign(text);
}

} // namespace Kwy::LocalBackend
