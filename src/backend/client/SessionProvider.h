#pragma once

#include "backend/client/IHttpRequestHandler.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>
#include <optional>

namespace Larkvane::Orbitune {
class LoginData;
struct Session;
} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Services {

class ISessionRequestFactory;

// Who the player is, as far as requests need to know: the login data, and the session that they
// open. Both stay in memory.
class ISessionProvider {
public:
    virtual ~ISessionProvider() = default;
    // None before a login. One that has ended stays until the next login, since its account is
    // still the player's.
    virtual std::shared_ptr<const Orbitune::Session> Session() const = 0;
    virtual bool IsSessionValid() const = 0;
    virtual std::shared_ptr<Orbitune::LoginData> LoginData() const = 0;
    virtual void SetLoginData(std::shared_ptr<Orbitune::LoginData> loginData) = 0;
    virtual ::Kwy::ErrorPtr SessionCreationError() const = 0;

    virtual ::Kwy::Task ValidateSession() = 0; // asks the backend; a failure ends the session
    virtual ::Kwy::Task CreateSession() = 0;
    // Puts the session into a request, logging in first where there is none.
    virtual ::Kwy::Task InjectSession(HandlerPtr handler) = 0;
};

class SessionProvider : public ISessionProvider,
                        public std::enable_shared_from_this<SessionProvider> {
public:
    explicit SessionProvider(std::shared_ptr<ISessionRequestFactory> requests)
        : requests(std::move(requests)) {}

    std::shared_ptr<const Orbitune::Session> Session() const override { return session; }
    bool IsSessionValid() const override { return isSessionValid; }
    std::shared_ptr<Orbitune::LoginData> LoginData() const override { return loginData; }
    void SetLoginData(std::shared_ptr<Orbitune::LoginData> to) override {
        loginData = std::move(to);
    }
    ::Kwy::ErrorPtr SessionCreationError() const override { return creationError; }

    ::Kwy::Task ValidateSession() override;
    ::Kwy::Task CreateSession() override;
    ::Kwy::Task InjectSession(HandlerPtr handler) override;

private:
    std::shared_ptr<ISessionRequestFactory> requests;
    std::shared_ptr<const Orbitune::Session> session;
    bool isSessionValid = false;
    std::shared_ptr<Orbitune::LoginData> loginData, sessionLogin; // current; that of `session`
    ::Kwy::ErrorPtr creationError;
};

} // namespace Larkvane::Orbitune::Services
