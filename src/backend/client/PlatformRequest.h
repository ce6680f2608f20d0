#pragma once

#include "backend/client/IRequest.h"
#include "base/Value.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace Larkvane::Orbitune::Services {

// What every call to the backend has in common: the session, the log, the retries and the check of
// a refusal. In the end the derived class reads the answer.
class RequestCore {
public:
    virtual ~RequestCore() = default;

    HandlerPtr handler;          // the first exchange, also while copies of it are sent
    bool requireSession = false; // whether the player's session goes with it
    std::vector<std::function<void()>> abortRequested;

protected:
    // `keep` holds the request while its task runs.
    ::Kwy::Task Perform(std::shared_ptr<const void> keep);
    ::Kwy::Task SendRequest(HandlerPtr exchange);
    ::Kwy::Task FilterRetryableErrors(HandlerPtr exchange, int remainingRetries);
    // Reads a finished exchange; may send further requests.
    virtual ::Kwy::Task HandleResponse(HandlerPtr exchange) = 0;
    void AbortAll();

    static constexpr int RETRIES = 5;

    // Steps for reading. Whatever `read` throws becomes the request's error.
    void Fail(::Kwy::ErrorPtr error);
    void FailCaught(const HandlerPtr& exchange); // with what is being caught right now
    void FailFrom(const HandlerPtr& exchange);   // by status and body
    bool FailUnless(const HandlerPtr& exchange, std::uint32_t status); // whether it has failed
    void Read(const HandlerPtr& exchange, const std::function<void()>& read);
    static ::Kwy::Value ReadObject(const std::string& body);
    static ::Kwy::Value ReadList(const std::string& body);
    static ::Kwy::Value ReadFirst(const std::string& body); // of a list; none from an empty one
    // Follows an operation that goes on after its answer, and gives the location that it ends with;
    // after a failure an empty one.
    ::Kwy::TaskOf<std::string> FollowLocation(HandlerPtr exchange);

    bool isFinished = false, isAborted = false;
    ::Kwy::ErrorPtr error;

    RequestCore();
};

// A request as callers see it.
template <typename TResult>
class PlatformRequest : public IRequest<TResult>, public RequestCore {
public:
    ::Kwy::Task Send() override { return Perform(this->shared_from_this()); }
    bool IsFinished() const override { return isFinished; }
    ::Kwy::ErrorPtr Error() const override { return error; }
    HandlerPtr Handler() const override { return handler; }
    void Abort() override { AbortAll(); }
    float Progress() const override { return handler->Progress(); }
    const TResult& Result() const override { return result; }

protected:
    TResult result{};
};

} // namespace Larkvane::Orbitune::Services
