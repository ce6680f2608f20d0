#include "backend/client/SessionProvider.h"

#include "backend/client/Logging.h"
#include "backend/client/Masking.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"
#include "backend/model/LoginData.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

namespace {
constexpr const char* CHANNEL = "session";
}

// Each task holds its provider, since the client may be reconfigured meanwhile.
Task SessionProvider::CreateSession() {
    const auto keep = shared_from_this();
    if (!loginData) {
        Registry::Log().Log(CHANNEL, LogSeverity::Error,
                            "Could not establish session: no login data configured");
        co_return;
    }
    RequestPtr<Orbitune::Session> request;
    for (LoginDataPtr asked; asked != loginData;) { // the player may change accounts meanwhile
        asked = loginData;
        request = requests->PrepareCreateSessionRequest(asked);
        co_await request->Send();
    }
    creationError = request->Error();
    if (!creationError && request->Result().Id.value_or("").empty())
        creationError = std::make_shared<ProtocolBrokenException>(
            "Unexpected server response", std::make_shared<MissingKeyError>("a session without id"),
            request->Handler());
    isSessionValid = !creationError;
    if (isSessionValid) {
        session = std::make_shared<Orbitune::Session>(request->Result());
        sessionLogin = loginData;
    } else if (sessionLogin != loginData) {
        session = nullptr; // of another player
    }
    if (creationError)
        Registry::Log().Log(CHANNEL, LogSeverity::Warning, "Could not establish session: {0}",
                            {Masked(creationError->FullText())});
}

Task SessionProvider::InjectSession(HandlerPtr handler) {
    const auto keep = shared_from_this();
    if (!isSessionValid)
        co_await CreateSession();
    if (isSessionValid)
        handler->RequestHeaders[HttpConstants::AuthorizationHeader] = session->Id.value_or("");
    else // a copy may bring along one that has ended
        handler->RequestHeaders.Remove(HttpConstants::AuthorizationHeader);
}

Task SessionProvider::ValidateSession() {
    const auto keep = shared_from_this();
    const std::shared_ptr<const Orbitune::Session> asked = session;
    if (!asked)
        co_return;
    const auto request = requests->PrepareProbeSessionRequest(asked->Id.value_or(""));
    co_await request->Send();
    // Meanwhile a login may have brought a new session.
    if (session != asked)
        co_return;
    isSessionValid = request->IsSuccessful();
}

} // namespace Larkvane::Orbitune::Services
