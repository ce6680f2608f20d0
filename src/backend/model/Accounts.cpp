#include "backend/model/Accounts.h"

#include "backend/model/LoginData.h"

namespace Larkvane::Orbitune {

void Session::Members(Fields& f) {
    f.LenientText("id", Id);
    f.LenientText("application_id", ApplicationId);
    f.LenientText("account_id", AccountId);
    f.LenientMap("properties", Properties);
}

} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Entities {

void Account::Members(Fields& f) {
    f.LenientText("id", Id);
    f.LenientText("fullname", Fullname);
    f.Date("created", Created);
    f.LenientText("email_address", EmailAddress);
    f.LenientText("password", Password);
    f.Flag("is_active", IsActive);
    f.LenientText("role", Role);
    f.LenientMap("properties", Properties);
}

void AccountOAuth::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("user_name", UserName);
    f.Constant("provider_name", Provider, OAuthProviders::FromString);
    f.Text("account_id", AccountId);
    f.Date("created", Created);
    f.Text("user_id", UserId);
    f.Map("properties", Properties);
}

void ServerVersion::Members(Fields& f) {
    if (!f.IsReading())
        return Entity::Members(f);
    f.Text("API_VERSION", Version);
    f.Text("GIT_COMMIT", Commit);
}

} // namespace Larkvane::Orbitune::Entities
