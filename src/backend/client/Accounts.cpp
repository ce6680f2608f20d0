#include "backend/client/Accounts.h"

#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

Task TemporaryAccountCreator::CreateAccount() {
    error = nullptr;
    const auto request = requests->PrepareCreateRandomAccountRequest();
    co_await request->Send();
    error = request->Error();
    emailAddress = error ? std::nullopt : request->Result().EmailAddress;
    password = error ? std::nullopt : request->Result().Password;
}

Task AccountPersistenceManager::PersistAccount(std::shared_ptr<MobileOAuthLoginData> credentials) {
    persistError = nullptr;
    if (credentials->Provider != &provider) {
        persistError = std::make_shared<ArgumentError>(
            "Provided credentials refers to different authentication provider.");
        co_return;
    }
    const auto request = requests->PrepareEnableMobileAuthenticationRequest(credentials);
    co_await request->Send();
    persistError = request->Error();
}

Task AccountPersistenceManager::DisableAccountPersistence() {
    disableError = nullptr;
    const auto request = requests->PrepareDisableAuthenticationRequest(&provider);
    co_await request->Send();
    disableError = request->Error();
}

Task UserManagedProgressMerger::Merge(std::shared_ptr<MobileOAuthLoginData>) {
    mergeError = std::make_shared<ManualMergeRequired>();
    co_return;
}

Task UserManagedProgressMerger::LogIn(LoginDataPtr as) {
    sessions->SetLoginData(std::move(as));
    co_await sessions->CreateSession();
    mergeError = sessions->SessionCreationError();
}

Task UserManagedProgressMerger::ResumeMerging(LoginDataPtr source, LoginDataPtr destination) {
    const LoginDataPtr before = sessions->LoginData();
    co_await Move(source, destination);
    if (!mergeError)
        co_return;
    const ErrorPtr failure = mergeError;
    co_await LogIn(before);
    mergeError = failure;
}

// Ends at the first error. The identity is taken from its account only once the other login has
// worked: otherwise it could be left without any account.
Task UserManagedProgressMerger::Move(LoginDataPtr source, LoginDataPtr destination) {
    mergeError = nullptr;
    auto identity = std::dynamic_pointer_cast<MobileOAuthLoginData>(source);
    if (identity && identity->Provider != &provider)
        identity = nullptr; // his account keeps it
    if (identity) {
        identity->AutoCreateAccount = false; // only an account that exists can be given up
        co_await LogIn(destination);
    }
    if (!mergeError)
        co_await LogIn(source);
    if (mergeError)
        co_return;
    co_await FetchAccountProgress();
    if (identity) {
        const auto unlink = requests->PrepareDisableAuthenticationRequest(&provider);
        co_await unlink->Send();
        mergeError = unlink->Error();
    }
    if (!mergeError)
        co_await LogIn(destination);
    if (mergeError)
        co_return;
    co_await ApplyProgress();
    if (identity) {
        const auto link = requests->PrepareEnableMobileAuthenticationRequest(identity);
        co_await link->Send();
        mergeError = link->Error();
    }
}

} // namespace Larkvane::Orbitune::Services
