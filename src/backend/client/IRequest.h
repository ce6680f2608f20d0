#pragma once

#include "backend/client/IHttpRequestHandler.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>

namespace Larkvane::Orbitune {

// One call to the backend, from being prepared to its outcome:
//
//     auto request = Registry::ProfileRequestFactory().PrepareGetProfileRequest(id);
//     co_await request->Send();
//     if (request->IsSuccessful())
//         Use(request->Result());
//
// Call Send() once: if the server does not answer, has a problem or wants a new login, the request
// itself tries again, up to five times. Nothing that goes wrong on the way is thrown: it ends in
// Error().
template <typename TResult = void>
class IRequest;

template <>
class IRequest<void> : public std::enable_shared_from_this<IRequest<void>> {
public:
    virtual ~IRequest() = default;
    virtual ::Kwy::Task Send() = 0;
    virtual bool IsFinished() const = 0;
    virtual ::Kwy::ErrorPtr Error() const = 0;
    bool IsSuccessful() const { return !Error(); } // read it once the task has ended
    virtual HandlerPtr Handler() const = 0;
    virtual void Abort() = 0;
    virtual float Progress() const = 0; // of the answer, 0 to 1
};

template <typename TResult>
class IRequest : public IRequest<void> {
public:
    virtual const TResult& Result() const = 0;
};

template <typename TResult = void>
using RequestPtr = std::shared_ptr<IRequest<TResult>>;

} // namespace Larkvane::Orbitune
