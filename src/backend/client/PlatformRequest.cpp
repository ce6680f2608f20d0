#include "backend/client/PlatformRequest.h"

#include "backend/client/Delay.h"
#include "backend/client/ErrorFactories.h"
#include "backend/client/HttpRequestHandlers.h"
#include "backend/client/Logging.h"
#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

RequestCore::RequestCore() : error(RequestNotSentException::Instance()) {}

Task RequestCore::Perform(std::shared_ptr<const void>) {
    error = nullptr;
    try {
        co_await SendRequest(handler);
        co_await FilterRetryableErrors(handler, RETRIES);
    } catch (...) { // such as a location that is no address
        FailCaught(handler);
    }
    isFinished = true;
    abortRequested.clear();
}

Task RequestCore::SendRequest(HandlerPtr exchange) {
    // Held, since the client may be reconfigured during the login.
    const std::shared_ptr<ISessionProvider> sessions = Registry::SessionProvider.Shared();
    if (requireSession)
        co_await sessions->InjectSession(exchange);
    if (isAborted)
        co_return;
    // If the login has not reached the server in all its tries, this request need not try.
    if (requireSession && !sessions->IsSessionValid() &&
        IsA<ServerUnreachableException>(sessions->SessionCreationError()))
        co_return Fail(sessions->SessionCreationError());
    error = nullptr;
    Registry::RequestLog().LogRequest(*exchange, true);
    co_await exchange->Send();
    Registry::RequestLog().LogResponse(*exchange, true);
}

namespace {

constexpr std::uint32_t NO_ANSWER = 0, REFUSED = 403, LAST_CLIENT_ERROR = 499;

bool IsSafelyRetryableError(const IHttpRequestHandler& exchange) {
    const std::uint32_t status = exchange.ResponseStatusCode();
    return status == NO_ANSWER || status > LAST_CLIENT_ERROR;
}

// While an answer was under way, another request may have logged in again.
bool CameWith(const std::shared_ptr<const Session>& session, const IHttpRequestHandler& exchange) {
    const std::string* sent = exchange.RequestHeaders.Find(HttpConstants::AuthorizationHeader);
    return session && sent && *sent == session->Id;
}

} // namespace

// If there is no answer, or the server has a problem, the same request is sent again. A refusal may
// mean that the session has ended: then the next try logs in again.
Task RequestCore::FilterRetryableErrors(HandlerPtr exchange, int remainingRetries) {
    while (!isAborted && !error) {
        if (exchange->IsAnswerTooLong())
            co_return Fail(std::make_shared<ProtocolBrokenException>("The answer is too long",
                                                                     nullptr, exchange));
        bool retry = IsSafelyRetryableError(*exchange), isWaiting = true;
        if (!retry && requireSession && exchange->ResponseStatusCode() == REFUSED) {
            const std::shared_ptr<ISessionProvider> sessions = Registry::SessionProvider.Shared();
            co_await sessions->ValidateSession();
            if (isAborted)
                co_return;
            if (sessions->IsSessionValid() && CameWith(sessions->Session(), *exchange))
                co_return FailFrom(exchange);
            retry = sessions->LoginData() != nullptr;
            isWaiting = remainingRetries < RETRIES; // the first new login needs no pause
        }
        if (!retry || remainingRetries < 1) {
            co_await HandleResponse(exchange);
            co_return;
        }
        if (isWaiting)
            co_await Registry::DelayFactory().RetryDelay();
        if (isAborted)
            co_return;
        exchange = Registry::RequestHandlerCopyFactory().Copy(*exchange);
        --remainingRetries;
        co_await SendRequest(exchange);
    }
}

void RequestCore::AbortAll() {
    if (isFinished || IsA<RequestNotSentException>(error))
        return;
    handler->Abort();
    error = std::make_shared<RequestAbortedException>();
    isAborted = isFinished = true;
    for (const auto& listener : std::exchange(abortRequested, {}))
        listener();
}

// Once aborted, a request stays so, whatever its exchange still brings.
void RequestCore::Fail(ErrorPtr with) {
    if (!isAborted)
        error = std::move(with);
}

void RequestCore::FailFrom(const HandlerPtr& exchange) {
    Fail(Registry::PlatformExceptionFactory().FromResponse(exchange));
}

bool RequestCore::FailUnless(const HandlerPtr& exchange, std::uint32_t status) {
    if (exchange->ResponseStatusCode() == status)
        return false;
    FailFrom(exchange);
    return true;
}

void RequestCore::FailCaught(const HandlerPtr& exchange) {
    const ErrorPtr caught = CaughtError();
    if (IsA<ProtocolBrokenException>(caught) || IsA<UndefinedObjectException>(caught))
        Fail(caught);
    else
        Fail(std::make_shared<ProtocolBrokenException>("Unexpected server response", caught,
                                                       exchange));
}

void RequestCore::Read(const HandlerPtr& exchange, const std::function<void()>& read) {
    try {
        read();
    } catch (...) {
        FailCaught(exchange);
    }
}

Value RequestCore::ReadObject(const std::string& body) {
    return Registry::ProtocolSerializer().DeserializeSingle(body);
}

Value RequestCore::ReadList(const std::string& body) {
    Value list = Registry::ProtocolSerializer().DeserializeMany(body);
    if (list.IsNone())
        throw TypeError("there is nothing where a list belongs");
    return list;
}

Value RequestCore::ReadFirst(const std::string& body) {
    const Value list = ReadList(body);
    if (list.Empty())
        return {};
    if (!list[0].IsObject())
        throw TypeError("the first element of the answer is no object");
    return list[0];
}

TaskOf<std::string> RequestCore::FollowLocation(HandlerPtr exchange) {
    const std::optional<std::string> first = exchange->GetResponseHeader("Location");
    if (!first) {
        Read(exchange, [] { throw MissingKeyError("the answer names no location"); });
        co_return "";
    }
    const RequestPtr<std::string> poll =
        Registry::AsyncPollRequestFactory().PrepareLocationPollRequest(*first, requireSession);
    abortRequested.push_back([poll = std::weak_ptr(poll)] {
        if (const auto running = poll.lock())
            running->Abort();
    });
    co_await poll->Send();
    if (poll->IsSuccessful())
        co_return poll->Result();
    Fail(poll->Error());
    co_return "";
}

} // namespace Larkvane::Orbitune::Services
