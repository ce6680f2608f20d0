#include "backend/client/RequestKinds.h"

#include "backend/client/Delay.h"
#include "backend/client/ErrorFactories.h"
#include "backend/client/Registry.h"
#include "base/Texts.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

namespace {
constexpr const char* SUCCESS_LOCATION = "/success";
}

Task EditRequest::HandleResponse(HandlerPtr exchange) {
    constexpr std::uint32_t DONE = 200, ACCEPTED = 202;
    if (exchange->ResponseStatusCode() == ACCEPTED) {
        const std::string location = co_await FollowLocation(exchange);
        if (error)
            co_return;
        result = location.ends_with(SUCCESS_LOCATION);
        if (!result)
            Fail(std::make_shared<ProtocolBrokenException>(
                Format("Invalid result location - {0}. Expected {1}", {location, SUCCESS_LOCATION}),
                nullptr, exchange));
    } else if (!FailUnless(exchange, DONE)) {
        result = true;
    }
}

RequestPtr<std::string>
AsyncPollRequestFactory::PrepareLocationPollRequest(const std::string& location,
                                                    bool requireSession) {
    auto request = std::make_shared<AsyncPollRequest>();
    request->handler = NewPlainHandler(location);
    request->requireSession = requireSession;
    return request;
}

Task AsyncPollRequest::Poll(std::shared_ptr<const void>) {
    error = nullptr;
    for (std::uint32_t polls = 0; status == "pending" && !isAborted; ++polls) {
        if (polls >= Registry::MaxAsyncPoolRequests()) {
            Fail(std::make_shared<MaximumNumberOfPollRequestsReachedException>());
            break;
        }
        status = "undetermined";
        co_await Registry::DelayFactory().PollDelay();
        if (isAborted)
            break;
        try {
            co_await SendRequest(handler);
            co_await FilterRetryableErrors(handler, RETRIES);
        } catch (...) {
            FailCaught(handler);
        }
    }
    isFinished = true;
}

Task AsyncPollRequest::HandleResponse(HandlerPtr exchange) {
    if (!FailUnless(exchange, 200))
        Read(exchange, [&] { ReadStatus(exchange); });
    co_return;
}

void AsyncPollRequest::ReadStatus(const HandlerPtr& exchange) {
    const Value answer = ReadObject(exchange->ResponseTextBody());
    const std::string now = answer.At("status").Text();
    const std::optional<std::string> location = exchange->GetResponseHeader("Location");
    if (now == "error") {
        const ErrorPtr said =
            Registry::PlatformExceptionFactory().FromDictionary(answer["error"], exchange);
        const bool isUnreadable =
            IsA<ProtocolBrokenException>(said) && !IsA<MissingKeyError>(said->Inner());
        if (isUnreadable || !answer["error"].IsObject())
            throw ProtocolBrokenException(
                "Dictionary was expected in `error` field of the async response entity",
                said->Inner(), exchange);
        Fail(said);
    } else if (now != "ready" && now != "pending") {
        throw FormatError("\"" + now + "\" is no state of an operation");
    } else if (!location) {
        throw MissingKeyError("the answer names no location");
    } else if (now == "ready") {
        result = *location;
    } else {
        handler = NewPlainHandler(*location);
    }
    status = now;
}

Task SessionProbeRequest::Probe(std::shared_ptr<const void>) {
    error = nullptr;
    try {
        co_await SendRequest(handler);
        co_await HandleResponse(handler);
    } catch (...) {
        FailCaught(handler);
    }
    isFinished = true;
}

} // namespace Larkvane::Orbitune::Services
