#include "online/CredentialSources.h"

#include "backend/client/Logging.h"
#include "backend/client/Registry.h"
#include "base/Ids.h"
#include "runtime/Answer.h"

namespace Larkvane::Authentication {

using namespace ::Kwy;
using Orbitune::LogSeverity, Orbitune::Services::Registry;

// --- Guests

namespace {

constexpr const char *EMAIL = "Larkvane.Authentication.Email",
                     *PASSWORD = "Larkvane.Authentication.Password",
                     *ACCOUNT = "Larkvane.Authentication.Account";

// Earlier versions kept both as preferences.
void ForgetPlainCopy() {
    Preferences& preferences = *Phone::Current().preferences;
    if (!preferences.Has(EMAIL) && !preferences.Has(PASSWORD))
        return;
    preferences.Delete(EMAIL);
    preferences.Delete(PASSWORD);
    preferences.Save();
}

} // namespace

GuestCredentials SecureStoreEmailPasswordCredentialSource::Load() {
    Credentials& safe = *Phone::Current().credentials;
    Preferences& preferences = *Phone::Current().preferences;
    if (!safe.Read(EMAIL) && !safe.Read(PASSWORD) && preferences.Has(EMAIL) &&
        preferences.Has(PASSWORD))
        Save({preferences.Text(EMAIL), preferences.Text(PASSWORD), applicationId});
    const std::string email = safe.Read(EMAIL).value_or("");
    const std::string password = safe.Read(PASSWORD).value_or("");
    if (email.empty() || password.empty())
        return nullptr;
    return std::make_shared<EmailPasswordLoginData>(email, password, applicationId);
}

// The password goes first and comes last: cut off in between, the pair counts as missing, and never
// belongs to two accounts.
void SecureStoreEmailPasswordCredentialSource::Save(const EmailPasswordLoginData& credentials) {
    if (credentials.EmailAddress.value_or("").empty() || credentials.Password.value_or("").empty())
        return;
    Credentials& safe = *Phone::Current().credentials;
    safe.Remove(PASSWORD);
    safe.Write(EMAIL, *credentials.EmailAddress);
    safe.Write(PASSWORD, *credentials.Password);
    ForgetPlainCopy();
}

void SecureStoreEmailPasswordCredentialSource::Reset() {
    Phone::Current().credentials->Remove(PASSWORD);
    Phone::Current().credentials->Remove(EMAIL);
    Phone::Current().credentials->Remove(ACCOUNT);
    ForgetPlainCopy();
}

std::string SecureStoreEmailPasswordCredentialSource::Account() {
    return Phone::Current().credentials->Read(ACCOUNT).value_or("");
}

void SecureStoreEmailPasswordCredentialSource::NoteAccount(const std::string& id) {
    if (id != Account())
        Phone::Current().credentials->Write(ACCOUNT, id);
}

// --- The phone itself

static std::string MadeOnce(const char* name) {
    Credentials& safe = *Phone::Current().credentials;
    if (!safe.Read(name))
        safe.Write(name, NewId());
    return safe.Read(name).value_or("");
}

std::string DeviceEmailPasswordCredentialSource::GetDeviceUniqueId() {
    return MadeOnce("Larkvane.Authentication.DeviceId");
}

GuestCredentials DeviceEmailPasswordCredentialSource::Load() {
    return std::make_shared<EmailPasswordLoginData>(
        GetDeviceUniqueId() + "@" + ::Kwy::Setting("DeviceMailDomain"),
        MadeOnce("Larkvane.Authentication.DevicePassword"), applicationId);
}

// --- The social network

namespace {

constexpr const char* AUTHENTICATED_KEY = "Larkvane.Authentication.AuthenticatedUsingOAuth";
constexpr const char* AUTHENTICATED = "yes";

void Note(LogSeverity severity, const std::string& text) {
    Registry::Log().Log("facebook-authentication", severity, text);
}

} // namespace

SocialCredentials FacebookCredentialsProvider::OfNetwork() const {
    SocialNetwork& network = *Phone::Current().social;
    if (network.Token().empty())
        return nullptr;
    return std::make_shared<MobileOAuthLoginData>(&Orbitune::OAuthProviders::Facebook,
                                                  applicationId, network.UserId(), network.Token());
}

Task FacebookCredentialsProvider::RefreshCredentials() {
    current = OfNetwork();
    error = nullptr;
    if (current)
        co_return;
    Answer<SocialNetwork::LoginAnswer> answered;
    Phone::Current().social->LogIn({"public_profile"}, answered);
    AuthenticationFinished(co_await answered);
}

void FacebookCredentialsProvider::AuthenticationFinished(const SocialNetwork::LoginAnswer& answer) {
    current = nullptr;
    error = nullptr;
    if (answer.cancelled) {
        Note(LogSeverity::Info, "Authentication canceled");
        error = std::make_shared<AuthenticationCanceled>();
    } else if (!answer.error.empty()) {
        Note(LogSeverity::Info, "Problem ocurred during authentication: " + answer.error);
        error = std::make_shared<AuthenticationProviderError>(answer.error);
    } else if (!answer.token.empty()) {
        Note(LogSeverity::Info, "FB Authentication successful!");
        current = OfNetwork();
    } else {
        Note(LogSeverity::Error, "Unexpected result");
        error = std::make_shared<AuthenticationProviderError>("Unexpected provider response.");
    }
}

bool FacebookCredentialsProvider::TryGetCredentials(SocialCredentials& credentials,
                                                    ErrorPtr& errorOfLast) {
    credentials = current ? current : OfNetwork();
    errorOfLast = current || !credentials ? error : nullptr;
    return CredentialsAreValid(current);
}

bool FacebookCredentialsProvider::CredentialsAreValid(const SocialCredentials& credentials) {
    return credentials && !credentials->UserId.value_or("").empty() &&
           !credentials->AccessToken.value_or("").empty();
}

void FacebookCredentialsProvider::SetUserWasAuthenticatedAtLeastOnce() {
    Phone::Current().preferences->SetText(AUTHENTICATED_KEY, AUTHENTICATED);
    Phone::Current().preferences->Save();
}

bool FacebookCredentialsProvider::UserWasAuthenticatedAtLeastOnce() {
    return Phone::Current().preferences->Text(AUTHENTICATED_KEY) == AUTHENTICATED;
}

void FacebookCredentialsProvider::Reset() {
    Phone::Current().preferences->Delete(AUTHENTICATED_KEY);
    Phone::Current().preferences->Save();
}

// --- Sign in with Apple

constexpr const char* APPLE_USER_KEY = "KwyUserAppleId";

std::optional<std::string> AppleCredentialsProvider::User() {
    return Phone::Current().credentials->Read(APPLE_USER_KEY);
}

// A player who has signed in before, and has not revoked it, is not asked again.
Task AppleCredentialsProvider::RefreshCredentials() {
    AppleSignIn& service = *Phone::Current().appleSignIn;
    bool isKnown = false;
    if (const auto user = current ? current->UserId : User()) {
        Answer<AppleSignIn::UserState> state;
        service.StateOf(*user, state);
        isKnown = co_await state == AppleSignIn::UserState::AUTHORISED;
    }
    Answer<AppleSignIn::Credential> answer;
    service.SignIn(isKnown, answer);
    const AppleSignIn::Credential credential = co_await answer;
    current = nullptr;
    error = nullptr;
    if (credential.cancelled)
        error = std::make_shared<AuthenticationCanceled>();
    else if (!credential.error.empty())
        error = std::make_shared<AuthenticationProviderError>(credential.error);
    else
        current =
            std::make_shared<MobileOAuthLoginData>(&Orbitune::OAuthProviders::Custom, applicationId,
                                                   credential.userId, credential.identityToken);
}

bool AppleCredentialsProvider::TryGetCredentials(SocialCredentials& credentials,
                                                 ErrorPtr& errorOfLast) {
    credentials = current;
    errorOfLast = error;
    return current != nullptr;
}

void AppleCredentialsProvider::SetUserWasAuthenticatedAtLeastOnce() {
    Phone::Current().credentials->Write(APPLE_USER_KEY, *current->UserId);
}

bool AppleCredentialsProvider::UserWasAuthenticatedAtLeastOnce() {
    return User().has_value();
}

void AppleCredentialsProvider::Reset() {
    Phone::Current().credentials->Remove(APPLE_USER_KEY);
}

} // namespace Larkvane::Authentication
