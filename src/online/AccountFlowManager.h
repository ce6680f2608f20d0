#pragma once

#include "online/LoginFlow.h"
#include "runtime/Singleton.h"

#include <memory>
#include <string>

namespace Larkvane::Authentication {
struct AccountProgress;
}

namespace Kwy::Account {

using Larkvane::Authentication::GuestCredentials, Larkvane::Authentication::ILoginFlow,
    Larkvane::Authentication::SocialCredentials;

enum class LoginMethodType { None, Device, Facebook, Apple };

// Logs the player in when the game starts and sees to it that his account has a profile. Later he
// may connect the account with a social network, to find it on another phone.
class AccountFlowManager : public Singleton<AccountFlowManager> {
public:
    static constexpr const char* USER_LOGIN_METHOD_KEY = "USER_LOGIN_METHOD_KEY";
    static constexpr const char* OTHER_SOURCE_MAIL_KEY = "LarkvaneOrbituneOtherSourceMail";
    static constexpr const char* OTHER_SOURCE_PASS_KEY = "LarkvaneOrbituneOtherSourcePass";
    static constexpr const char* OTHER_SOURCE_PROFILE_KEY =
        "LarkvaneOrbituneOtherSourcePlayerProfile";

    // A failure without an error asks for another try.
    void TryToLogin(Callback<void(LoginMethodType)> onSuccess, ErrorCallback onFail);

    // Where the identity has an account already, the player chooses which team stays; with
    // `forceRemote` it is that one. Afterwards the caller starts the game anew.
    void AttachFacebook(Ref<Object> loadingScreen, Callback<> onSuccess, ErrorCallback onFail,
                        bool forceRemote);
    void DetachFacebook(Callback<> onSuccess, ErrorCallback onFail);
    void LogoutFacebook(Callback<> onSuccess, ErrorCallback onFail);

    // Lets another phone find the account by Sign in with Apple. ManualMergeRequired means that the
    // identity leads to another one already; SwitchToApple then goes over to that, and the caller
    // starts the game anew.
    void AttachApple(Callback<> onSuccess, ErrorCallback onFail);
    void SwitchToApple(Callback<> onSuccess, ErrorCallback onFail);

    LoginMethodType LoadLoginMethod() const;
    void SaveLoginMethod(LoginMethodType method);
    GuestCredentials LoadLocalAccountCredentials() const;
    SocialCredentials LoadPersistentAccountCredentials() const;

protected:
    void OnCreate() override;

private:
    struct Attachment { // the arguments of AttachFacebook
        Ref<Object> loadingScreen;
        Callback<> onSuccess;
        ErrorCallback onFail;
        bool forceRemote;
    };

    Task Authenticate(Callback<> onSuccess, ErrorCallback onFail);
    void OnUserAuthenticated(Callback<> onSuccess, ErrorCallback onFail);
    bool OnUserAuthenticationFailed(const ErrorPtr& error);
    bool TryOtherSource();
    bool ResetGame();
    static void ForgetPreferences();
    void BackUpGuest();
    Task PersistAccount(Attachment attachment);
    Task PresentProgressToUser(Attachment attachment);
    void AskWhichTeamStays(const Attachment& attachment,
                           const Larkvane::Authentication::AccountProgress& progress);
    Task KeepProgress(Attachment attachment, bool isLocal);
    Task DisableAccountPersistence(Callback<> onSuccess, ErrorCallback onFail);
    Task PersistWithApple(Callback<> onSuccess, ErrorCallback onFail);
    Task NameAccountAfterAppleUser();
    Task LoginWithApple(Callback<> onSuccess, ErrorCallback onFail);

    std::shared_ptr<ILoginFlow> flow, appleFlow;
};

// Sees to it that the account that has logged in has a profile.
class AccountManager : public Singleton<AccountManager> {
public:
    void CreatePlayerProfile(Callback<> onSuccess, ErrorCallback onFail);
};

class IAccountLogin {
public:
    virtual ~IAccountLogin() = default;
    virtual bool IsLoggedIn() const = 0;
    virtual void Logout(Callback<> onSuccess, ErrorCallback onFail) = 0;
    virtual void DeleteLoginData() = 0;
};

class DeviceLogin : public Singleton<DeviceLogin>, public IAccountLogin {
public:
    static constexpr const char* USER_CREATED_KEY = "USER_CREATED_KEY";

    bool IsLoggedIn() const override; // whether there is a session, of any kind
    void Logout(Callback<> onSuccess, ErrorCallback onFail) override { onSuccess(); }
    void DeleteLoginData() override;

    void LoginSucceed(Callback<> onSuccess, ErrorCallback onFail);
    void LoginFailed() { SetHasAccountCreated(false); }
    bool HasAccountCreated() const;
    void SetHasAccountCreated(bool hasAccount);
};

class FacebookLogin : public Singleton<FacebookLogin>, public IAccountLogin {
public:
    bool IsLoggedIn() const override;
    void Logout(Callback<> onSuccess, ErrorCallback onFail) override;
    void DeleteLoginData() override {}

    void LoginSucceed(Callback<> onSuccess, ErrorCallback onFail);
};

} // namespace Kwy::Account
