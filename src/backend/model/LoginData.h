#pragma once

#include "backend/model/EnumValue.h"
#include "backend/model/Fields.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {

// A social network, or another service that vouches for a player.
class OAuthProvider : public EnumValue {
public:
    using EnumValue::EnumValue;
};

namespace OAuthProviders {
inline constexpr OAuthProvider Facebook{"facebook"}, Google{"google_oauth2"}, Twitter{"twitter"},
    VK{"vk"}, Foursquare{"foursquare"}, GitHub{"github"}, LinkedIn{"linkedin"},
    Microsoft{"microsoftlive"}, DeviantArt{"deviantart"}, Custom{"custom"};
const OAuthProvider* FromString(const OptionalText& text); // ProtocolBrokenException if unknown
} // namespace OAuthProviders

// What opens a session.
class LoginData {
public:
    virtual ~LoginData() = default;
    OptionalText ApplicationId;

    virtual Value ToDictionary() const = 0;
    virtual std::vector<OptionalText> Secrets() const = 0; // what no log may show
};
using LoginDataPtr = std::shared_ptr<LoginData>;

// A guest. The backend makes up address and password.
class EmailPasswordLoginData : public LoginData {
public:
    EmailPasswordLoginData(OptionalText emailAddress, OptionalText password,
                           OptionalText applicationId);
    OptionalText EmailAddress, Password;

    Value ToDictionary() const override; // always all three keys
    std::vector<OptionalText> Secrets() const override { return {Password}; }
    bool operator==(const EmailPasswordLoginData& other) const;
};

class MobileOAuthLoginData : public LoginData {
public:
    MobileOAuthLoginData(const OAuthProvider* provider, OptionalText applicationId,
                         OptionalText userId, OptionalText accessToken);
    const OAuthProvider* Provider;
    OptionalText UserId, AccessToken;
    std::optional<bool> AutoCreateAccount; // for an identity that the backend does not know

    Value ToDictionary() const override;
    std::vector<OptionalText> Secrets() const override { return {AccessToken}; }
    bool operator==(const MobileOAuthLoginData& other) const; // the application may differ
};

} // namespace Larkvane::Orbitune
