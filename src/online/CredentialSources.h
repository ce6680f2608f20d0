#pragma once

#include "engine/Phone.h"
#include "online/LoginFlow.h"

#include <optional>
#include <string>

// Where a login's credentials come from. None of them reaches preferences, logs or statistics.
namespace Larkvane::Authentication {

// A guest's, in the phone's safe place.
class SecureStoreEmailPasswordCredentialSource : public IEmailPasswordCredentialSource {
public:
    explicit SecureStoreEmailPasswordCredentialSource(std::string applicationId)
        : applicationId(std::move(applicationId)) {}
    GuestCredentials Load() override;
    void Save(const EmailPasswordLoginData& credentials) override;
    void Reset() override;
    std::string Account() override;
    void NoteAccount(const std::string& id) override;

private:
    std::string applicationId;
};

// An account that belongs to this very phone: its id, made once, and the domain of the setting
// "DeviceMailDomain". No login of the game uses it.
class DeviceEmailPasswordCredentialSource : public IEmailPasswordCredentialSource {
public:
    explicit DeviceEmailPasswordCredentialSource(std::string applicationId)
        : applicationId(std::move(applicationId)) {}
    GuestCredentials Load() override;
    void Save(const EmailPasswordLoginData&) override {}
    void Reset() override {}
    static std::string GetDeviceUniqueId();

private:
    std::string applicationId;
};

// The social network's, which keeps the token itself.
class FacebookCredentialsProvider : public IMobileOauthCredentialSource {
public:
    explicit FacebookCredentialsProvider(std::string applicationId)
        : applicationId(std::move(applicationId)) {}
    bool TryGetCredentials(SocialCredentials& credentials, ::Kwy::ErrorPtr& error) override;
    void SetUserWasAuthenticatedAtLeastOnce() override;
    bool UserWasAuthenticatedAtLeastOnce() override;
    void Reset() override;
    ::Kwy::Task RefreshCredentials() override;

private:
    static bool CredentialsAreValid(const SocialCredentials& credentials);
    void AuthenticationFinished(const ::Kwy::SocialNetwork::LoginAnswer& answer);
    SocialCredentials OfNetwork() const; // none without a login there

    std::string applicationId;
    SocialCredentials current;
    ::Kwy::ErrorPtr error;
};

// Sign in with Apple. The safe place knows who has signed in; his token is kept in memory alone.
class AppleCredentialsProvider : public IMobileOauthCredentialSource {
public:
    explicit AppleCredentialsProvider(std::string applicationId)
        : applicationId(std::move(applicationId)) {}
    bool TryGetCredentials(SocialCredentials& credentials, ::Kwy::ErrorPtr& error) override;
    void SetUserWasAuthenticatedAtLeastOnce() override;
    bool UserWasAuthenticatedAtLeastOnce() override;
    void Reset() override;
    ::Kwy::Task RefreshCredentials() override;

    static std::optional<std::string> User(); // who has signed in on this phone

private:
    std::string applicationId;
    SocialCredentials current;
    ::Kwy::ErrorPtr error;
};

} // namespace Larkvane::Authentication
