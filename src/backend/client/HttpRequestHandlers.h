#pragma once

#include "backend/client/IHttpRequestHandler.h"

namespace Larkvane::Orbitune::Request {

// For all calls to the backend.
class PlatformHttpRequestHandlerFactory : public IHttpRequestHandlerFactory {
public:
    HandlerPtr CreateHttpRequestHandler() override;
};

// For files at any address.
class ExternalHttpRequestHandlerFactory : public IHttpRequestHandlerFactory {
public:
    HandlerPtr CreateHttpRequestHandler() override;
};

} // namespace Larkvane::Orbitune::Request

namespace Larkvane::Orbitune {

// Copies what is sent, for the next try. The time-out starts from its default again.
class HttpRequestHandlerCopyFactory {
public:
    explicit HttpRequestHandlerCopyFactory(std::shared_ptr<IHttpRequestHandlerFactory> factory)
        : factory(std::move(factory)) {}
    HandlerPtr Copy(const IHttpRequestHandler& handler) const;

private:
    std::shared_ptr<IHttpRequestHandlerFactory> factory;
};

} // namespace Larkvane::Orbitune
