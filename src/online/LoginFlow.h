#pragma once

#include "backend/client/Accounts.h"
#include "backend/model/LoginData.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>
#include <string>

namespace Larkvane::Orbitune::Services {
class ISessionProvider;
}

// How a player becomes known to the backend: as a guest whose credentials the phone keeps, or by an
// identity of a social network.
namespace Larkvane::Authentication {

using Orbitune::EmailPasswordLoginData, Orbitune::LoginDataPtr, Orbitune::MobileOAuthLoginData;
using Orbitune::Services::IAccountPersistenceManager, Orbitune::Services::IGuestAccountCreator,
    Orbitune::Services::IProgressMerger, Orbitune::Services::ISessionProvider;
using GuestCredentials = std::shared_ptr<EmailPasswordLoginData>;
using SocialCredentials = std::shared_ptr<MobileOAuthLoginData>;

class AuthenticationCanceled : public ::Kwy::Error { // by the player
public:
    AuthenticationCanceled() : Error("The player has cancelled the login") {}
    SHARED_ERROR(AuthenticationCanceled)
};
class AuthenticationProviderError : public ::Kwy::Error { // of the social network
public:
    using Error::Error;
    SHARED_ERROR(AuthenticationProviderError)
};

class IEmailPasswordCredentialSource {
public:
    virtual ~IEmailPasswordCredentialSource() = default;
    virtual GuestCredentials Load() = 0; // none unless both parts are there
    virtual void Save(const EmailPasswordLoginData& credentials) = 0;
    virtual void Reset() = 0;
    // The account that the credentials lead to, once they were used; "" if it was not stored.
    virtual std::string Account() { return ""; }
    virtual void NoteAccount(const std::string&) {}
};

class IMobileOauthCredentialSource {
public:
    virtual ~IMobileOauthCredentialSource() = default;
    // Gives what there is, with the error of the last refresh. True: it is valid.
    virtual bool TryGetCredentials(SocialCredentials& credentials, ::Kwy::ErrorPtr& error) = 0;
    virtual void SetUserWasAuthenticatedAtLeastOnce() = 0;
    virtual bool UserWasAuthenticatedAtLeastOnce() = 0;
    virtual void Reset() = 0;
    virtual ::Kwy::Task RefreshCredentials() = 0; // may ask the player
};

// Each operation is a task; afterwards its error is here, or none.
class ILoginFlow {
public:
    virtual ~ILoginFlow() = default;
    virtual ::Kwy::Task Login() = 0;
    virtual ::Kwy::Task LoginToPersistentAccount() = 0;
    virtual ::Kwy::Task PersistAccount() = 0; // links the identity with the account in use
    virtual ::Kwy::Task DisableAccountPersistence() = 0;
    virtual ::Kwy::Task ResumeMerging(LoginDataPtr source, LoginDataPtr destination) = 0;
    virtual ::Kwy::ErrorPtr LoginError() const = 0;
    virtual ::Kwy::ErrorPtr PersistentAccountCreationError() const = 0;
    virtual ::Kwy::ErrorPtr PersistentAccountDisableError() const = 0;
};

class LoginFlow : public ILoginFlow {
public:
    // A flow for guests alone has the first four.
    struct Parts {
        std::shared_ptr<IEmailPasswordCredentialSource> guestAccountCredentialsSource;
        std::shared_ptr<ISessionProvider> sessionProvider;
        std::string applicationId;
        std::shared_ptr<IGuestAccountCreator> creator;
        std::shared_ptr<IMobileOauthCredentialSource> persistentAccountCredentialsSource = {};
        std::shared_ptr<IAccountPersistenceManager> accountPersistenceManager = {};
        std::shared_ptr<IProgressMerger> merger = {};
    };
    explicit LoginFlow(Parts parts) : parts(std::move(parts)) {}

    ::Kwy::Task Login() override;
    ::Kwy::Task LoginToPersistentAccount() override;
    ::Kwy::Task PersistAccount() override;
    ::Kwy::Task DisableAccountPersistence() override;
    ::Kwy::Task ResumeMerging(LoginDataPtr source, LoginDataPtr destination) override;
    ::Kwy::ErrorPtr LoginError() const override { return loginError; }
    ::Kwy::ErrorPtr PersistentAccountCreationError() const override { return creationError; }
    ::Kwy::ErrorPtr PersistentAccountDisableError() const override { return disableError; }

private:
    ::Kwy::Task LoginAsGuest();
    void ForgetGuestOfAnotherTeam();
    ::Kwy::Task PrepareGuestAccountCredentials();
    ::Kwy::Task PreparePersistentAccountCredentials(bool allowAccountCreation);
    ::Kwy::Task CreateSession();
    ::Kwy::Task HandlePersistError(SocialCredentials credentials, ::Kwy::ErrorPtr error);

    Parts parts;
    ::Kwy::ErrorPtr loginError, creationError, disableError;
};

} // namespace Larkvane::Authentication
