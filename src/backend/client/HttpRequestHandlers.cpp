#include "backend/client/HttpRequestHandlers.h"

#include "base/Texts.h"
#include "engine/Http.h"
#include "engine/Phone.h"

namespace Larkvane::Orbitune {

using namespace ::Kwy;

std::string HttpHeaderCollection::ToString() const {
    std::string text = "{";
    for (const auto& [name, value] : *this)
        text += name + ": " + value + ", ";
    return text + "}";
}

HandlerPtr HttpRequestHandlerCopyFactory::Copy(const IHttpRequestHandler& handler) const {
    HandlerPtr copy = factory->CreateHttpRequestHandler();
    copy->URL = handler.URL;
    copy->Method = handler.Method;
    copy->RequestContentType = handler.RequestContentType;
    copy->RequestTextBody = handler.RequestTextBody;
    copy->RequestBinaryBody = handler.RequestBinaryBody;
    copy->RequestHeaders = handler.RequestHeaders;
    return copy;
}

namespace Request {

namespace {

constexpr std::uint32_t ABORTED = 499;
// An answer is read between two frames, unlike a downloaded file, so it must not be too long.
constexpr std::size_t LONGEST_ANSWER = 32u << 20;

// The base of both kinds of exchange. They differ in what they send, in how long an answer may be,
// and in how they treat redirects and a 304 (not changed).
class HttpRequestHandler : public IHttpRequestHandler {
public:
    Task Send() override {
        HttpRequest request;
        request.address = URL;
        request.method = Method->Value();
        request.timeLimit = TimeoutSeconds;
        Prepare(request);
        for (const auto& [name, value] : RequestHeaders)
            request.headers.emplace_back(name, value);
        exchange = Phone::Current().http->Send(std::move(request));
        co_await Until([exchange = exchange] { return exchange->IsFinished(); });
    }
    void Abort() override {
        aborted = true;
        if (exchange)
            exchange->Abort();
    }
    float Progress() const override { return exchange ? exchange->Progress() : 0; }

    std::uint32_t ResponseStatusCode() const override {
        return aborted ? ABORTED : exchange ? std::uint32_t(exchange->status) : 0;
    }
    std::string ResponseConnectionErrorMessage() const override {
        if (exchange && !exchange->errorText.empty())
            return exchange->errorText;
        return std::string("Unexpected request state: ") + (!exchange            ? "not sent"
                                                            : exchange->timedOut ? "timed out"
                                                                                 : "finished");
    }
    bool IsAnswerTooLong() const override { return exchange && exchange->tooLong; }
    std::string ResponseTextBody() const override {
        return exchange ? RepairUtf8(exchange->bytes) : "";
    }
    std::optional<std::string> ResponseBinaryBody() const override {
        return exchange && exchange->status ? std::optional(exchange->bytes) : std::nullopt;
    }
    std::optional<std::string> GetResponseHeader(std::string_view name) const override {
        const std::string* value = exchange ? exchange->Header(name) : nullptr;
        return value ? std::optional(*value) : std::nullopt;
    }

protected:
    virtual void Prepare(HttpRequest& request) const = 0;

private:
    std::shared_ptr<HttpExchange> exchange;
    bool aborted = false;
};

class PlatformHttpRequestHandler : public HttpRequestHandler {
public:
    std::uint32_t ResponseStatusCode() const override {
        const std::uint32_t status = HttpRequestHandler::ResponseStatusCode();
        return status == 304 ? 200 : status;
    }

protected:
    void Prepare(HttpRequest& request) const override {
        using namespace HttpMethods;
        if (Method != &GET && Method != &POST && Method != &PUT && Method != &DELETE)
            throw ArgumentError("Unsupported HTTP method: " + std::string(Method->Value()));
        request.body = RequestTextBody ? RequestTextBody : RequestBinaryBody;
        request.contentType = RequestContentType.value_or("");
        request.longestAnswer = LONGEST_ANSWER;
    }
};

class ExternalHttpRequestHandler : public HttpRequestHandler {
protected:
    void Prepare(HttpRequest& request) const override {
        request.body = RequestBinaryBody ? RequestBinaryBody : RequestTextBody;
        request.contentType = request.body ? RequestContentType.value_or("") : "";
        request.redirects = 5;
    }
};

} // namespace

HandlerPtr PlatformHttpRequestHandlerFactory::CreateHttpRequestHandler() {
    return std::make_shared<PlatformHttpRequestHandler>();
}

HandlerPtr ExternalHttpRequestHandlerFactory::CreateHttpRequestHandler() {
    return std::make_shared<ExternalHttpRequestHandler>();
}

} // namespace Request

} // namespace Larkvane::Orbitune
