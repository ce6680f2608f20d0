#include "online/LoginFlow.h"

#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"

namespace Larkvane::Authentication {

using namespace ::Kwy;
using Orbitune::AccountMergeRequired, Orbitune::UndefinedObjectException;

static ErrorPtr SignalPersistentAccountsDisabled() {
    return std::make_shared<Orbitune::InvalidSDKUsageException>(
        "Account persistence is disabled. Please update Authentication Flow Settings if you realy "
        "want to use persistent accounts.");
}

Task LoginFlow::Login() {
    loginError = nullptr;
    const auto& social = parts.persistentAccountCredentialsSource;
    if (!social || !social->UserWasAuthenticatedAtLeastOnce()) {
        co_await LoginAsGuest();
        co_return;
    }
    co_await PreparePersistentAccountCredentials(false);
    // The network has failed, or the player has turned its dialog down. As a guest he plays on with
    // the same team, and after a no he is not asked at each start.
    if (loginError && parts.guestAccountCredentialsSource->Load()) {
        const bool saidNo = IsA<AuthenticationCanceled>(loginError);
        loginError = nullptr;
        co_await LoginAsGuest();
        if (saidNo && !loginError)
            social->Reset();
        co_return;
    }
    co_await CreateSession();
    if (!loginError)
        ForgetGuestOfAnotherTeam();
    // An identity may have no account: a merge was interrupted, or the player has disconnected it
    // on another phone. Then he logs in as this phone's guest, or as a new one. Nothing else would
    // ever let him in.
    if (IsA<UndefinedObjectException>(loginError)) {
        social->Reset();
        loginError = nullptr;
        co_await LoginAsGuest();
    }
}

Task LoginFlow::LoginAsGuest() {
    co_await PrepareGuestAccountCredentials();
    co_await CreateSession();
    if (!loginError)
        parts.guestAccountCredentialsSource->NoteAccount(
            parts.sessionProvider->Session()->AccountId.value_or(""));
}

// The player has chosen another team on another phone. This phone's guest login must go: it leads
// to the team that he has left, and would be used whenever the social network fails.
void LoginFlow::ForgetGuestOfAnotherTeam() {
    IEmailPasswordCredentialSource& guest = *parts.guestAccountCredentialsSource;
    const std::string own = guest.Account();
    if (!own.empty() && own != parts.sessionProvider->Session()->AccountId)
        guest.Reset();
}

// Also after an error: the provider may still hold login data that works.
Task LoginFlow::CreateSession() {
    co_await parts.sessionProvider->CreateSession();
    if (const ErrorPtr error = parts.sessionProvider->SessionCreationError())
        loginError = error;
}

Task LoginFlow::PrepareGuestAccountCredentials() {
    GuestCredentials guest = parts.guestAccountCredentialsSource->Load();
    if (!guest) {
        co_await parts.creator->CreateAccount();
        loginError = parts.creator->Error();
        if (loginError)
            co_return;
        guest = std::make_shared<EmailPasswordLoginData>(
            parts.creator->EmailAddress(), parts.creator->Password(), parts.applicationId);
        parts.guestAccountCredentialsSource->Save(*guest);
    }
    parts.sessionProvider->SetLoginData(guest);
}

Task LoginFlow::PreparePersistentAccountCredentials(bool allowAccountCreation) {
    const auto social = parts.persistentAccountCredentialsSource;
    co_await social->RefreshCredentials();
    SocialCredentials credentials;
    ErrorPtr error;
    if (!social->TryGetCredentials(credentials, error)) {
        loginError = error;
        co_return;
    }
    const auto loginData = std::make_shared<MobileOAuthLoginData>(
        credentials->Provider, parts.applicationId, credentials->UserId, credentials->AccessToken);
    loginData->AutoCreateAccount = allowAccountCreation;
    parts.sessionProvider->SetLoginData(loginData);
}

Task LoginFlow::LoginToPersistentAccount() {
    loginError = nullptr;
    if (!parts.persistentAccountCredentialsSource) {
        loginError = SignalPersistentAccountsDisabled();
        co_return;
    }
    co_await PreparePersistentAccountCredentials(true);
    if (loginError)
        co_return;
    parts.persistentAccountCredentialsSource->SetUserWasAuthenticatedAtLeastOnce();
    co_await CreateSession();
}

Task LoginFlow::PersistAccount() {
    creationError = nullptr;
    if (!parts.accountPersistenceManager) {
        creationError = SignalPersistentAccountsDisabled();
        co_return;
    }
    const auto social = parts.persistentAccountCredentialsSource;
    co_await social->RefreshCredentials();
    SocialCredentials credentials;
    if (!social->TryGetCredentials(credentials, creationError))
        co_return;
    co_await parts.accountPersistenceManager->PersistAccount(credentials);
    if (const ErrorPtr error = parts.accountPersistenceManager->PersistError())
        co_await HandlePersistError(credentials, error);
    else
        social->SetUserWasAuthenticatedAtLeastOnce();
}

Task LoginFlow::HandlePersistError(SocialCredentials credentials, ErrorPtr error) {
    creationError = error;
    if (!IsA<AccountMergeRequired>(error))
        co_return;
    co_await parts.merger->Merge(credentials); // the identity has an account already
    creationError = parts.merger->MergeError();
    if (!creationError)
        parts.persistentAccountCredentialsSource->SetUserWasAuthenticatedAtLeastOnce();
}

Task LoginFlow::DisableAccountPersistence() {
    disableError = nullptr;
    if (!parts.accountPersistenceManager) {
        disableError = SignalPersistentAccountsDisabled();
        co_return;
    }
    // The next login would be that of a new guest, and nothing would lead back to this team.
    if (!parts.guestAccountCredentialsSource->Load()) {
        disableError = std::make_shared<Error>("This phone knows no other way to the account");
        co_return;
    }
    co_await parts.accountPersistenceManager->DisableAccountPersistence();
    disableError = parts.accountPersistenceManager->DisablePersistenceError();
    if (!disableError)
        parts.persistentAccountCredentialsSource->Reset();
}

Task LoginFlow::ResumeMerging(LoginDataPtr source, LoginDataPtr destination) {
    creationError = nullptr;
    if (!parts.merger) {
        creationError = SignalPersistentAccountsDisabled();
        co_return;
    }
    co_await parts.merger->ResumeMerging(source, destination);
    creationError = parts.merger->MergeError();
    if (!creationError)
        parts.persistentAccountCredentialsSource->SetUserWasAuthenticatedAtLeastOnce();
}

} // namespace Larkvane::Authentication
