#include "backend/model/LoginData.h"

#include "backend/model/Errors.h"

namespace Larkvane::Orbitune {

namespace OAuthProviders {

const OAuthProvider* FromString(const OptionalText& text) {
    for (const OAuthProvider* provider : {&Facebook, &Google, &Twitter, &VK, &Foursquare, &GitHub,
                                          &LinkedIn, &Microsoft, &DeviantArt, &Custom})
        if (text == provider->Value())
            return provider;
    throw ProtocolBrokenException("Unexpected provider name string");
}

} // namespace OAuthProviders

namespace {
Value TextOrNull(const OptionalText& text) {
    return text ? Value(*text) : Value();
}
} // namespace

EmailPasswordLoginData::EmailPasswordLoginData(OptionalText emailAddress, OptionalText password,
                                               OptionalText applicationId)
    : EmailAddress(std::move(emailAddress)), Password(std::move(password)) {
    ApplicationId = std::move(applicationId);
}

Value EmailPasswordLoginData::ToDictionary() const {
    return Value::Object({{"email_address", TextOrNull(EmailAddress)},
                          {"password", TextOrNull(Password)},
                          {"application_id", TextOrNull(ApplicationId)}});
}

bool EmailPasswordLoginData::operator==(const EmailPasswordLoginData& other) const {
    return EmailAddress == other.EmailAddress && Password == other.Password &&
           ApplicationId == other.ApplicationId;
}

MobileOAuthLoginData::MobileOAuthLoginData(const OAuthProvider* provider,
                                           OptionalText applicationId, OptionalText userId,
                                           OptionalText accessToken)
    : Provider(provider), UserId(std::move(userId)), AccessToken(std::move(accessToken)) {
    ApplicationId = std::move(applicationId);
}

Value MobileOAuthLoginData::ToDictionary() const {
    Value body = Value::Object({{"application_id", TextOrNull(ApplicationId)},
                                {"provider_name", Provider ? Value(Provider->Value()) : Value()},
                                {"user_id", TextOrNull(UserId)},
                                {"access_token", TextOrNull(AccessToken)}});
    if (AutoCreateAccount)
        body.Set("auto_create_account", *AutoCreateAccount);
    return body;
}

bool MobileOAuthLoginData::operator==(const MobileOAuthLoginData& other) const {
    return UserId == other.UserId && AccessToken == other.AccessToken && Provider == other.Provider;
}

} // namespace Larkvane::Orbitune
