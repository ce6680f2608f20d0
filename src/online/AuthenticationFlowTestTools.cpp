#include "backend/client/Logging.h"
#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"
#include "backend/model/Profile.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Wiring.h"
#include "online/AccountProgress.h"
#include "online/AuthenticationFlowSettings.h"
#include "online/CredentialSources.h"

namespace Larkvane::Authentication::Demo {

using namespace ::Kwy;
using namespace Orbitune;
using Services::Registry;

// Shows how a game calls the login flow, and lets one try accounts without the game: an operation
// for each button, whose outcome goes to the log.
class AuthenticationFlowTestTools : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE_OPTIONAL(settings);
        using Tools = AuthenticationFlowTestTools;
        w.Action("ClearTemporaryAccountInfo", &Tools::ClearTemporaryAccountInfo);
        w.Action("ClearPersistentAccountInfo", &Tools::ClearPersistentAccountInfo);
        w.Action("SwitchToTemporaryAccount", &Tools::SwitchToTemporaryAccount);
        w.Action("RunLoginFlow", &Tools::RunLoginFlow);
        w.Action("LoginToFacebookAccount", &Tools::LoginToFacebookAccount);
        w.Action("EnableOAuthLogin", &Tools::EnableOAuthLogin);
        w.Action("DisableOAuthLogin", &Tools::DisableOAuthLogin);
        w.Action("StartKeepLocal", &Tools::StartKeepLocal);
        w.Action("StartKeepRemote", &Tools::StartKeepRemote);
    }
    void OnStart() override {
        if (!settings)
            settings = App::Current().Find<AuthenticationFlowSettings>();
        flow = settings->Build();
    }

private:
    void Note(LogSeverity severity, const std::string& text) {
        Registry::Log().Log("login-flow-demo", severity, text);
    }
    void ClearTemporaryAccountInfo() {
        SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Reset();
        Note(LogSeverity::Debug, "Removed information about guest account.");
    }
    void ClearPersistentAccountInfo() {
        FacebookCredentialsProvider(Registry::ApplicationId()).Reset();
        Note(LogSeverity::Debug, "Removed information about persistent account.");
    }
    void SwitchToTemporaryAccount() {
        settings->GuestAccountType = InitialAccountType::TemporaryAccount;
        flow = settings->Build();
    }
    void RunLoginFlow() { Start(LogIn(false)); }
    void LoginToFacebookAccount() { Start(LogIn(true)); }
    void EnableOAuthLogin() { Start(Persist()); }
    void DisableOAuthLogin() { Start(StopPersisting()); }
    void StartKeepLocal() { Start(Merge(Guest(), Social())); }
    void StartKeepRemote() { Start(Merge(Social(), Guest())); }

    Task LogIn(bool isPersistent) {
        if (isPersistent)
            co_await flow->LoginToPersistentAccount();
        else
            co_await flow->Login();
        AuthenticationFinished();
    }
    void AuthenticationFinished() {
        const ErrorPtr error = flow->LoginError();
        if (!error) {
            const Value about = Registry::SessionProvider().Session()->Properties.value_or(Value());
            const bool isSocial = about.Has("access_token") && about.Has("oauth_provider_name");
            Note(LogSeverity::Info, isSocial ? "Successfully loged in using OAuth provider."
                                             : "Successfully loged in using email and password.");
            return;
        }
        Note(LogSeverity::Error, IsA<ServerUnreachableException>(error)
                                     ? "Server is unreachable. Please try again later."
                                 : IsA<ProtocolBrokenException>(error)
                                     ? "Server responded in unexpected way. Please contact support."
                                 : IsA<AuthenticationCanceled>(error)
                                     ? "User canceled authentication."
                                 : IsA<AuthenticationProviderError>(error)
                                     ? "Provider's SDK failure."
                                     : "Failed to login using login flow: " + error->Message());
    }
    Task Persist() {
        co_await flow->PersistAccount();
        const ErrorPtr error = flow->PersistentAccountCreationError();
        if (!error)
            Note(LogSeverity::Debug, "Successfully created persistent account.");
        else if (IsA<Services::ManualMergeRequired>(error))
            co_await PresentProgressToUser();
        else
            Note(LogSeverity::Error, "Failed to persist account: " + error->Message());
    }
    Task StopPersisting() {
        co_await flow->DisableAccountPersistence();
        if (const ErrorPtr error = flow->PersistentAccountDisableError())
            Note(LogSeverity::Error, "Failed to disable account persistence: " + error->Message());
        else
            Note(LogSeverity::Debug, "Successfully disabled account persistence.");
    }
    Task Merge(LoginDataPtr source, LoginDataPtr destination) {
        co_await flow->ResumeMerging(source, destination);
        if (const ErrorPtr error = flow->PersistentAccountCreationError())
            Note(LogSeverity::Error, "Failed to merge progress: " + error->Message());
        else
            Note(LogSeverity::Info, "Merge successful!");
    }
    Task PresentProgressToUser() {
        const AccountProgress progress = co_await FetchProgress(Social());
        for (const AccountProgress::Problem& problem : progress.problems)
            Note(LogSeverity::Error, problem.text);
        if (progress.problems.empty())
            Note(LogSeverity::Info,
                 Format("Local account has {0} profile(s), persistent account has {1} profile(s). "
                        "Use Keep Local/Remote Buttons to merge progress",
                        {std::to_string(progress.local.size()),
                         std::to_string(progress.remote.size())}));
    }
    static LoginDataPtr Guest() {
        return SecureStoreEmailPasswordCredentialSource(Registry::ApplicationId()).Load();
    }
    static SocialCredentials Social() {
        SocialCredentials credentials;
        ErrorPtr error;
        FacebookCredentialsProvider(Registry::ApplicationId())
            .TryGetCredentials(credentials, error);
        return credentials;
    }

    Ref<AuthenticationFlowSettings> settings;
    std::shared_ptr<ILoginFlow> flow;
};

REGISTER_COMPONENT(AuthenticationFlowTestTools);

} // namespace Larkvane::Authentication::Demo
