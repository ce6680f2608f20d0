#pragma once

#include "backend/model/LoginData.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>

// What the login flow does with accounts. None of it throws: the outcome is in the objects.
namespace Larkvane::Orbitune::Services {

class IAccountRequestFactory;
class IOAuthRequestFactory;
class ISessionProvider;

// Makes accounts for guests. The backend invents their credentials.
class IGuestAccountCreator {
public:
    virtual ~IGuestAccountCreator() = default;
    virtual const OptionalText& EmailAddress() const = 0;
    virtual const OptionalText& Password() const = 0;
    virtual ::Kwy::ErrorPtr Error() const = 0;
    virtual ::Kwy::Task CreateAccount() = 0;
};

class TemporaryAccountCreator : public IGuestAccountCreator {
public:
    explicit TemporaryAccountCreator(std::shared_ptr<IAccountRequestFactory> requests)
        : requests(std::move(requests)) {}
    const OptionalText& EmailAddress() const override { return emailAddress; }
    const OptionalText& Password() const override { return password; }
    ::Kwy::ErrorPtr Error() const override { return error; }
    ::Kwy::Task CreateAccount() override;

private:
    std::shared_ptr<IAccountRequestFactory> requests;
    OptionalText emailAddress, password;
    ::Kwy::ErrorPtr error;
};

// Links an account with an identity elsewhere, so that the player finds it again on another phone.
class IAccountPersistenceManager {
public:
    virtual ~IAccountPersistenceManager() = default;
    virtual ::Kwy::ErrorPtr PersistError() const = 0;
    virtual ::Kwy::ErrorPtr DisablePersistenceError() const = 0;
    virtual ::Kwy::Task PersistAccount(std::shared_ptr<MobileOAuthLoginData> credentials) = 0;
    virtual ::Kwy::Task DisableAccountPersistence() = 0;
};

class AccountPersistenceManager : public IAccountPersistenceManager {
public:
    AccountPersistenceManager(const OAuthProvider& provider,
                              std::shared_ptr<IOAuthRequestFactory> requests)
        : provider(provider), requests(std::move(requests)) {}
    ::Kwy::ErrorPtr PersistError() const override { return persistError; }
    ::Kwy::ErrorPtr DisablePersistenceError() const override { return disableError; }
    ::Kwy::Task PersistAccount(std::shared_ptr<MobileOAuthLoginData> credentials) override;
    ::Kwy::Task DisableAccountPersistence() override;

private:
    const OAuthProvider& provider;
    std::shared_ptr<IOAuthRequestFactory> requests;
    ::Kwy::ErrorPtr persistError, disableError;
};

// Two accounts, and only the player knows which one should stay.
class IProgressMerger {
public:
    virtual ~IProgressMerger() = default;
    virtual ::Kwy::Task Merge(std::shared_ptr<MobileOAuthLoginData> loginData) = 0;
    virtual ::Kwy::Task ResumeMerging(LoginDataPtr source, LoginDataPtr destination) = 0;
    virtual ::Kwy::ErrorPtr MergeError() const = 0;
};

// The player must choose one.
class ManualMergeRequired : public ::Kwy::Error {
public:
    ManualMergeRequired() : Error("The player has to choose between two accounts") {}
    SHARED_ERROR(ManualMergeRequired)
};

class UserManagedProgressMerger : public IProgressMerger {
public:
    UserManagedProgressMerger(std::shared_ptr<ISessionProvider> sessions,
                              std::shared_ptr<IOAuthRequestFactory> requests,
                              const OAuthProvider& provider)
        : sessions(std::move(sessions)), requests(std::move(requests)), provider(provider) {}
    ::Kwy::Task Merge(std::shared_ptr<MobileOAuthLoginData> loginData) override;
    // Gives up the source's progress and moves its identity to the destination. After an error the
    // player is logged in as before.
    ::Kwy::Task ResumeMerging(LoginDataPtr source, LoginDataPtr destination) override;
    ::Kwy::ErrorPtr MergeError() const override { return mergeError; }

protected:
    virtual ::Kwy::Task ApplyProgress() = 0;
    virtual ::Kwy::Task FetchAccountProgress() = 0;

private:
    ::Kwy::Task LogIn(LoginDataPtr as);
    ::Kwy::Task Move(LoginDataPtr source, LoginDataPtr destination);
    std::shared_ptr<ISessionProvider> sessions;
    std::shared_ptr<IOAuthRequestFactory> requests;
    const OAuthProvider& provider;
    ::Kwy::ErrorPtr mergeError;
};

} // namespace Larkvane::Orbitune::Services
