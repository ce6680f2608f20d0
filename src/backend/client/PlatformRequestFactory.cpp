#include "backend/client/PlatformRequestFactory.h"

#include "backend/client/Registry.h"
#include "base/Texts.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

namespace {
constexpr std::size_t LONGEST_BODY = 20480; // characters
}

PlatformRequestFactory::PlatformRequestFactory()
    : handlerFactory(Registry::OrbituneRequestHandlerFactory.Shared()),
      serializer(Registry::ProtocolSerializer.Shared()) {}

HandlerPtr PlatformRequestFactory::CreateHttpRequestHandler(const HttpMethod& method,
                                                            const std::string& url) const {
    HandlerPtr handler = handlerFactory->CreateHttpRequestHandler();
    handler->Method = &method;
    handler->URL = url;
    handler->RequestHeaders[HttpConstants::VersionHeader] = Registry::VersionAPI();
    return handler;
}

HandlerPtr PlatformRequestFactory::CreateHttpRequestHandler(const HttpMethod& method,
                                                            const std::string& url,
                                                            const Value& body) const {
    HandlerPtr handler = CreateHttpRequestHandler(method, url);
    if (body.IsNone())
        return handler;
    std::string text = serializer->SerializeSingle(body);
    // Characters are never more than bytes, so most bodies need no counting.
    if (text.size() > LONGEST_BODY && Length(text) > LONGEST_BODY)
        throw EntityTooBigException();
    handler->RequestTextBody = std::move(text);
    handler->RequestContentType = serializer->ContentType();
    return handler;
}

void PlatformRequestFactory::SetIdempotencyHeader(IHttpRequestHandler& handler,
                                                  const std::string& id) {
    const std::string trimmed = Trim(id);
    if (trimmed.empty())
        throw ArgumentError("Invalid idempotency id");
    handler.RequestHeaders[HttpConstants::IdempotencyHeader] = trimmed;
}

Edit PlatformRequestFactory::MakeEdit(HandlerPtr handler) const {
    auto request = std::make_shared<EditRequest>();
    request->handler = std::move(handler);
    request->requireSession = true;
    return request;
}

Edit PlatformRequestFactory::PrepareUpdateEntityRequest(const std::string& url,
                                                        const Value& entity) const {
    return MakeEdit(CreateHttpRequestHandler(HttpMethods::PUT, url, entity));
}

Edit PlatformRequestFactory::PrepareDeleteEntityRequest(const std::string& url) const {
    return MakeEdit(CreateHttpRequestHandler(HttpMethods::DELETE, url));
}

Edit PlatformRequestFactory::PrepareModificationRequest(const HttpMethod& method,
                                                        const std::string& url,
                                                        const Value& body) const {
    return MakeEdit(body.Empty() ? CreateHttpRequestHandler(method, url)
                                 : CreateHttpRequestHandler(method, url, body));
}

} // namespace Larkvane::Orbitune::Services
