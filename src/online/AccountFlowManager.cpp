#include "online/AccountFlowManager.h"

#include "backend/client/Masking.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"
#include "backend/model/Profile.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Phone.h"
#include "online/AccountProgress.h"
#include "online/AuthenticationFlowSettings.h"
#include "online/CredentialSources.h"
#include "online/FacebookManager.h"
#include "online/GDPRService.h"
#include "online/MergeModal.h"
#include "online/Neighbours.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "ui/ModalManager.h"

namespace Kwy::Account {

using namespace Larkvane::Authentication;
using namespace Larkvane::Orbitune;
using Services::Registry;

namespace {

void Note(const std::string& text) {
    Log::Error("[AccountFlowManager] " + Masked(text));
}

std::string TextOf(const ErrorPtr& error) {
    return error ? error->Message() : "";
}

void Show(const Ref<Object>& loadingScreen, bool on) {
    if (loadingScreen)
        loadingScreen->SetActive(on);
}

} // namespace

void AccountFlowManager::OnCreate() {
    auto& settings = object->Add<AuthenticationFlowWithFacebookSettings>();
    settings.FacebookApplicationId = Globals::FACEBOOK_APPLICATION_ID();
    flow = settings.Build();
    appleFlow = object->Add<AuthenticationFlowWithAppleSettings>().Build();
}

// --- Logging in

void AccountFlowManager::TryToLogin(Callback<void(LoginMethodType)> onSuccess,
                                    ErrorCallback onFail) {
    const LoginMethodType method = LoadLoginMethod();
    const bool isKnown = method == LoginMethodType::None || method == LoginMethodType::Device ||
                         method == LoginMethodType::Facebook || method == LoginMethodType::Apple;
    if (!isKnown || (method != LoginMethodType::None && DeviceLogin::Instance().IsLoggedIn()))
        onSuccess(method);
    else
        Start(Authenticate(Bind([this, onSuccess] { onSuccess(LoadLoginMethod()); }), onFail));
}

Task AccountFlowManager::Authenticate(Callback<> onSuccess, ErrorCallback onFail) {
    ILoginFlow& login = LoadLoginMethod() == LoginMethodType::Apple ? *appleFlow : *flow;
    co_await login.Login();
    if (!login.LoginError())
        OnUserAuthenticated(onSuccess, onFail);
    else
        onFail(OnUserAuthenticationFailed(login.LoginError()) ? nullptr : login.LoginError());
}

void AccountFlowManager::OnUserAuthenticated(Callback<> onSuccess, ErrorCallback onFail) {
    const auto session = Registry::SessionProvider().Session();
    const Value properties = session->Properties.value_or(Value());
    if (properties["oauth_provider_name"].TextOr("") == OAuthProviders::Custom.ToString()) {
        SaveLoginMethod(LoginMethodType::Apple);
        AccountManager::Instance().CreatePlayerProfile(onSuccess, onFail);
        return;
    }
    if (properties.Has("access_token") && properties.Has("oauth_provider_name")) {
        SaveLoginMethod(LoginMethodType::Facebook);
        FacebookLogin::Instance().LoginSucceed(onSuccess, onFail);
        return;
    }
    SaveLoginMethod(LoginMethodType::Device);
    // If the player stayed logged in to the social network, connecting this team later would use
    // that identity without asking him.
    if (SocialNetwork& network = *Phone::Current().social; !network.Token().empty())
        network.LogOut();
    DeviceLogin::Instance().LoginSucceed(onSuccess, onFail);
    BackUpGuest();
}

// Whether to try again at once. A server that is away or busy, or refuses a request, says nothing
// about the account, and never costs the player his progress.
bool AccountFlowManager::OnUserAuthenticationFailed(const ErrorPtr& error) {
    const char* sentence = IsA<ServerUnreachableException>(error)
                               ? "Server is unreachable. Please try again later."
                           : IsA<ProtocolBrokenException>(error)
                               ? "Server responded in unexpected way. Please contact support."
                           : IsA<AuthenticationCanceled>(error) ? "User canceled authentication."
                           : IsA<AuthenticationProviderError>(error) ? "Provider's SDK failure."
                                                                     : nullptr;
    const bool isUnknown = IsA<UndefinedObjectException>(error);
    if (isUnknown) {
        Note("UndefinedObjectException");
        Phone::Current().analytics->Error(Analytics::Severity::CRITICAL,
                                          "UndefinedObjectException at login");
    }
    bool canTryAgain = false;
    if (sentence) {
        Note(sentence);
    } else if (isUnknown && LoadLoginMethod() == LoginMethodType::Device &&
               AppleCredentialsProvider::User()) {
        Note("The guest is unknown, but his identity may still lead to the account");
        SaveLoginMethod(LoginMethodType::Apple);
        canTryAgain = true;
    } else if (isUnknown && *OrbituneManager::ADDITIONAL_LOGIN_ENABLED) {
        canTryAgain = TryOtherSource();
    } else {
        Note("Failed to login using login flow: " + TextOf(error));
        canTryAgain = isUnknown && ResetGame();
    }
    if (!canTryAgain)
        DeviceLogin::Instance().LoginFailed();
    return canTryAgain;
}

// --- The guest's credentials are kept twice, in case one copy is damaged

void AccountFlowManager::BackUpGuest() {
    const GuestCredentials guest = LoadLocalAccountCredentials();
    if (!guest)
        return;
    Phone& phone = Phone::Current();
    phone.credentials->Write(OTHER_SOURCE_MAIL_KEY, *guest->EmailAddress);
    phone.credentials->Write(OTHER_SOURCE_PASS_KEY, *guest->Password);
    for (const char* key : {OTHER_SOURCE_MAIL_KEY, OTHER_SOURCE_PASS_KEY})
        if (phone.saves->Has(key)) // where earlier versions kept it
            phone.saves->Remove(key);
}

static GuestCredentials ReadBackup() {
    Phone& phone = Phone::Current();
    const auto read = [&](const char* key) {
        std::string value = phone.credentials->Read(key).value_or("");
        if (value.empty() && phone.saves->Has(key)) {
            value = phone.saves->Read(key).value_or("");
            phone.credentials->Write(key, value);
            phone.saves->Remove(key);
        }
        return value;
    };
    const std::string email = read(AccountFlowManager::OTHER_SOURCE_MAIL_KEY);
    const std::string password = read(AccountFlowManager::OTHER_SOURCE_PASS_KEY);
    if (email.empty() || password.empty())
        return nullptr;
    return std::make_shared<EmailPasswordLoginData>(email, password, Registry::ApplicationId());
}

bool AccountFlowManager::TryOtherSource() {
    if (LoadPersistentAccountCredentials())
        return false;
    const GuestCredentials backup = ReadBackup(), stored = LoadLocalAccountCredentials();
    if (!backup || (stored && *stored == *backup))
        return false;
    const std::string text =
        "AccountFlowManager::OnUserAuthenticationFailed - UndefinedObjectException - trying other "
        "source credentials - profileId: " +
        Phone::Current().saves->Read(OTHER_SOURCE_PROFILE_KEY).value_or("NULL");
    Note(text);
    Phone::Current().analytics->Error(Analytics::Severity::CRITICAL, text);
    SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Save(*backup);
    return true;
}

// What the phone holds is older than the backend: only a new account helps.
bool AccountFlowManager::ResetGame() {
    Preferences& preferences = *Phone::Current().preferences;
    if (preferences.Has(Globals::NEW_SERVER_ACCOUNT_CREATED_FLAG))
        return false;
    Note("Detected now NEW_SERVER_ACCOUNT_CREATED_FLAG, RESSETING GAME PROGRESS");
    ForgetPreferences();
    SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Reset();
    return true;
}

// All but the player's answers about his data.
void AccountFlowManager::ForgetPreferences() {
    const auto consent = ServiceLocator::Instance().GDPR;
    consent->LoadSavedValues_TemporaryCache();
    Phone::Current().preferences->DeleteAll();
    consent->SavedLoaded_TemporaryCache();
}

// --- Connecting with a social network

void AccountFlowManager::AttachFacebook(Ref<Object> loadingScreen, Callback<> onSuccess,
                                        ErrorCallback onFail, bool forceRemote) {
    Start(PersistAccount({loadingScreen, onSuccess, onFail, forceRemote}));
}

Task AccountFlowManager::PersistAccount(Attachment attachment) {
    co_await flow->PersistAccount();
    const ErrorPtr error = flow->PersistentAccountCreationError();
    if (!error) {
        SaveLoginMethod(LoginMethodType::Facebook);
        FacebookLogin::Instance().LoginSucceed(attachment.onSuccess, attachment.onFail);
    } else if (IsA<Services::ManualMergeRequired>(error)) {
        co_await PresentProgressToUser(attachment);
    } else {
        if (!IsA<Larkvane::Authentication::AuthenticationCanceled>(error))
            Note("Failed to persist account: " + TextOf(error));
        attachment.onFail(error);
    }
}

Task AccountFlowManager::PresentProgressToUser(Attachment attachment) {
    const AccountProgress progress = co_await FetchProgress(LoadPersistentAccountCredentials());
    for (const AccountProgress::Problem& problem : progress.problems) {
        Note(problem.text);
        attachment.onFail(problem.error);
    }
    if (!progress.problems.empty())
        co_return;
    if (!attachment.forceRemote) {
        AskWhichTeamStays(attachment, progress);
        co_return;
    }
    attachment.onSuccess = Bind([onSuccess = attachment.onSuccess, onFail = attachment.onFail] {
        Neighbours::ReloadProfile(onSuccess, onFail);
    });
    co_await KeepProgress(attachment, false);
}

void AccountFlowManager::AskWhichTeamStays(const Attachment& attachment,
                                           const AccountProgress& progress) {
    Show(attachment.loadingScreen, false);
    const Ref<MergeModal> question = ModalManager::Find<MergeModal>();
    if (!question) {
        Note("There is no popup to choose a team in");
        attachment.onFail(nullptr);
        return;
    }
    const auto keep = [this, attachment](bool isLocal) {
        return Bind([=, this] { Start(KeepProgress(attachment, isLocal)); });
    };
    question->confirmCallback = keep(false);
    question->cancelCallback = keep(true);
    question->Open(progress.local, progress.remote);
}

// The guest's login leads to the team that the player has given up. He would get that team again
// whenever the social network fails, so this login is deleted.
static void ForgetGuest() {
    SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Reset();
}

// The identity goes to the team that the player keeps. The other team remains on the backend.
Task AccountFlowManager::KeepProgress(Attachment attachment, bool isLocal) {
    Show(attachment.loadingScreen, true);
    const LoginDataPtr own = Registry::SessionProvider().LoginData();
    const LoginDataPtr identity = LoadPersistentAccountCredentials();
    co_await flow->ResumeMerging(isLocal ? identity : own, isLocal ? own : identity);
    if (const ErrorPtr error = flow->PersistentAccountCreationError()) {
        Note("Failed to merge progress: " + TextOf(error));
        attachment.onFail(error);
    } else {
        if (!isLocal)
            ForgetGuest();
        SaveLoginMethod(LoginMethodType::Facebook);
        FacebookLogin::Instance().LoginSucceed(attachment.onSuccess, attachment.onFail);
    }
    Show(attachment.loadingScreen, false);
}

void AccountFlowManager::DetachFacebook(Callback<> onSuccess, ErrorCallback onFail) {
    Start(DisableAccountPersistence(onSuccess, onFail));
}

Task AccountFlowManager::DisableAccountPersistence(Callback<> onSuccess, ErrorCallback onFail) {
    co_await flow->DisableAccountPersistence();
    if (const ErrorPtr error = flow->PersistentAccountDisableError()) {
        Note("Failed to disable account persistence: " + TextOf(error));
        onFail(error);
        co_return;
    }
    SaveLoginMethod(LoginMethodType::Device);
    FacebookLogin::Instance().Logout({}, {});
    DeviceLogin::Instance().LoginSucceed(onSuccess, onFail);
}

void AccountFlowManager::LogoutFacebook(Callback<> onSuccess, ErrorCallback onFail) {
    FacebookLogin::Instance().Logout(Bind([this, onSuccess] {
                                         SaveLoginMethod(LoginMethodType::None);
                                         onSuccess();
                                     }),
                                     onFail);
}

// --- Sign in with Apple

void AccountFlowManager::AttachApple(Callback<> onSuccess, ErrorCallback onFail) {
    Start(PersistWithApple(onSuccess, onFail));
}

Task AccountFlowManager::PersistWithApple(Callback<> onSuccess, ErrorCallback onFail) {
    co_await appleFlow->PersistAccount();
    if (const ErrorPtr error = appleFlow->PersistentAccountCreationError()) {
        onFail(error);
        co_return;
    }
    co_await NameAccountAfterAppleUser();
    onSuccess();
}

// Support finds the player's account by this address. The guest's password stays.
Task AccountFlowManager::NameAccountAfterAppleUser() {
    ISessionProvider& sessions = Registry::SessionProvider();
    const auto guest = std::dynamic_pointer_cast<EmailPasswordLoginData>(sessions.LoginData());
    const std::string user = AppleCredentialsProvider::User().value_or("");
    if (!guest || user.empty())
        co_return;
    Entities::Account named;
    named.EmailAddress = "apple_account_" + ReplaceAll(ReplaceAll(user, " ", ""), ".", "") + "@" +
                         Setting("AccountMailDomain");
    const auto request = Registry::AccountRequestFactory().PrepareUpdateAccountRequest(
        *sessions.Session()->AccountId, named);
    co_await request->Send();
    if (request->Error()) {
        Note("Failed to name the account: " + TextOf(request->Error()));
        co_return;
    }
    const auto renamed = std::make_shared<EmailPasswordLoginData>(
        named.EmailAddress, guest->Password, guest->ApplicationId);
    SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Save(*renamed);
    sessions.SetLoginData(renamed);
}

void AccountFlowManager::SwitchToApple(Callback<> onSuccess, ErrorCallback onFail) {
    Start(LoginWithApple(onSuccess, onFail));
}

// The old login is left only once the new one has worked.
Task AccountFlowManager::LoginWithApple(Callback<> onSuccess, ErrorCallback onFail) {
    ISessionProvider& sessions = Registry::SessionProvider();
    const LoginDataPtr before = sessions.LoginData();
    co_await appleFlow->LoginToPersistentAccount();
    if (const ErrorPtr error = appleFlow->LoginError()) {
        sessions.SetLoginData(before);
        co_await sessions.CreateSession();
        onFail(error);
        co_return;
    }
    ForgetPreferences();
    ForgetGuest();
    SaveLoginMethod(LoginMethodType::Apple);
    FacebookManager::Instance().AccountSwitched();
    onSuccess();
}

// --- What the phone remembers

LoginMethodType AccountFlowManager::LoadLoginMethod() const {
    return LoginMethodType(Phone::Current().preferences->Number(USER_LOGIN_METHOD_KEY));
}

void AccountFlowManager::SaveLoginMethod(LoginMethodType method) {
    Phone::Current().preferences->SetNumber(USER_LOGIN_METHOD_KEY, int(method));
    Phone::Current().preferences->Save();
}

GuestCredentials AccountFlowManager::LoadLocalAccountCredentials() const {
    return SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Load();
}

SocialCredentials AccountFlowManager::LoadPersistentAccountCredentials() const {
    SocialCredentials credentials;
    ErrorPtr error;
    FacebookCredentialsProvider(Registry::ApplicationId()).TryGetCredentials(credentials, error);
    return credentials;
}

} // namespace Kwy::Account
