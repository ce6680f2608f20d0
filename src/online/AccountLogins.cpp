#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Profile.h"
#include "base/Log.h"
#include "engine/Phone.h"
#include "online/AccountFlowManager.h"
#include "online/FacebookManager.h"
#include "online/OrbituneManager.h"

namespace Kwy::Account {

using Larkvane::Orbitune::Services::Registry;

void AccountManager::CreatePlayerProfile(Callback<> onSuccess, ErrorCallback onFail) {
    const auto failed = [this, onFail](const char* step) {
        return Bind([=](ErrorPtr error) {
            Log::Error(std::string("[AccountManager] ") + step +
                       ". ex:" + (error ? error->Message() : ""));
            onFail(error);
        });
    };
    const auto received = Bind([=, this](std::shared_ptr<Entities::Profile> profile) {
        if (profile)
            onSuccess();
        else
            OrbituneManager::Instance().CreateProfileFromTemplate(
                Bind([onSuccess] { onSuccess(); }), failed("OnPlayerProfileCreationFail"));
    });
    OrbituneManager::Instance().GetProfile(received, failed("OnReceiveProfileFail"));
}

bool DeviceLogin::IsLoggedIn() const {
    return Registry::IsConfigured() && Registry::SessionProvider().IsSessionValid();
}

void DeviceLogin::LoginSucceed(Callback<> onSuccess, ErrorCallback onFail) {
    SetHasAccountCreated(true);
    AccountManager::Instance().CreatePlayerProfile(onSuccess, onFail);
}

bool DeviceLogin::HasAccountCreated() const {
    return Phone::Current().preferences->Text(USER_CREATED_KEY, "false") == "true";
}

void DeviceLogin::SetHasAccountCreated(bool hasAccount) {
    Phone::Current().preferences->SetText(USER_CREATED_KEY, hasAccount ? "true" : "false");
    Phone::Current().preferences->Save();
}

void DeviceLogin::DeleteLoginData() {
    Phone::Current().preferences->Delete(USER_CREATED_KEY);
    Phone::Current().preferences->Save();
}

bool FacebookLogin::IsLoggedIn() const {
    return FacebookManager::Instance().IsLoggedIn();
}

void FacebookLogin::LoginSucceed(Callback<> onSuccess, ErrorCallback onFail) {
    DeviceLogin::Instance().SetHasAccountCreated(false);
    FacebookManager::Instance().OnLoggedIn();
    AccountManager::Instance().CreatePlayerProfile(onSuccess, onFail);
}

void FacebookLogin::Logout(Callback<> onSuccess, ErrorCallback) {
    if (IsLoggedIn())
        FacebookManager::Instance().Logout({});
    onSuccess();
}

} // namespace Kwy::Account
