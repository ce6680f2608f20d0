#pragma once

#include "backend/model/EnumValue.h"
#include "base/OrderedMap.h"
#include "engine/Task.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Larkvane::Orbitune {

class HttpMethod : public EnumValue {
public:
    using EnumValue::EnumValue;
};

namespace HttpMethods {
inline constexpr HttpMethod GET{"GET"}, POST{"POST"}, PUT{"PUT"}, DELETE{"DELETE"};
}

namespace HttpConstants {
inline constexpr const char* VersionHeader = "Accept-Version";
inline constexpr const char* IdempotencyHeader = "Orbitune-Request-Id";
inline constexpr const char* AuthorizationHeader = "Authorization";
inline constexpr const char* PropertiesToRemoveFieldName = "properties_to_remove";
} // namespace HttpConstants

class HttpHeaderCollection : public ::Kwy::OrderedMap<std::string> {
public:
    std::string ToString() const; // "{Name: value, }", for logs
};

// One exchange with a server. It carries a request there and its answer back and knows nothing of
// sessions or retries: another try sends a copy.
class IHttpRequestHandler {
public:
    virtual ~IHttpRequestHandler() = default;

    std::string URL; // absolute
    const HttpMethod* Method = &HttpMethods::GET;
    std::optional<std::string> RequestContentType, RequestTextBody, RequestBinaryBody;
    HttpHeaderCollection RequestHeaders;
    std::uint32_t TimeoutSeconds = 10; // for the whole exchange

    virtual ::Kwy::Task Send() = 0; // ends when the exchange is over, however it went
    virtual void Abort() = 0;
    virtual float Progress() const = 0; // share of the answer received

    virtual std::uint32_t ResponseStatusCode() const = 0; // 0: no answer came; 499: aborted
    virtual std::string ResponseConnectionErrorMessage() const = 0; // why none came
    virtual bool IsAnswerTooLong() const { return false; }          // then it counts as none
    virtual std::string ResponseTextBody() const = 0;
    virtual std::optional<std::string> ResponseBinaryBody() const = 0;
    virtual std::optional<std::string> GetResponseHeader(std::string_view name) const = 0;
};
using HandlerPtr = std::shared_ptr<IHttpRequestHandler>;

class IHttpRequestHandlerFactory {
public:
    virtual ~IHttpRequestHandlerFactory() = default;
    virtual HandlerPtr CreateHttpRequestHandler() = 0;
};

} // namespace Larkvane::Orbitune
