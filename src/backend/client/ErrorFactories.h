#pragma once

#include "backend/client/IHttpRequestHandler.h"
#include "backend/model/Errors.h"
#include "base/Value.h"

namespace Larkvane::Orbitune {

class ITextProtocolSerializer;

// Says what went wrong with an exchange that is over. Never throws.
class IExceptionFactory {
public:
    virtual ~IExceptionFactory() = default;
    virtual ::Kwy::ErrorPtr FromResponse(const HandlerPtr& handler) const = 0;
};

// For answers of the backend, by their bodies.
class PlatformExceptionFactory : public IExceptionFactory {
public:
    explicit PlatformExceptionFactory(std::shared_ptr<ITextProtocolSerializer> serializer)
        : serializer(std::move(serializer)) {}
    ::Kwy::ErrorPtr FromResponse(const HandlerPtr& handler) const override;
    // An incomplete or wrong body becomes a ProtocolBrokenException.
    ::Kwy::ErrorPtr FromDictionary(const ::Kwy::Value& dictionary,
                                   const HandlerPtr& handler = nullptr) const;

private:
    std::shared_ptr<ITextProtocolSerializer> serializer;
};

// For downloads, by their status alone.
class HttpExceptionFactory : public IExceptionFactory {
public:
    ::Kwy::ErrorPtr FromResponse(const HandlerPtr& handler) const override;
};

} // namespace Larkvane::Orbitune
