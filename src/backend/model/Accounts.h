#pragma once

#include "backend/model/Entity.h"

namespace Larkvane::Orbitune {

class OAuthProvider;

// Its id is the secret that requests carry. It is kept in memory only.
struct Session : Entity {
    OptionalText ApplicationId, AccountId;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Entities {

struct Account : Entity {
    OptionalText Fullname;
    std::optional<::Kwy::DateTime> Created;
    OptionalText EmailAddress, Password;
    std::optional<bool> IsActive;
    OptionalText Role;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

// Lets an identity elsewhere open an account.
struct AccountOAuth : Entity {
    OptionalText ApplicationId, UserName;
    const OAuthProvider* Provider = nullptr;
    OptionalText AccountId;
    std::optional<::Kwy::DateTime> Created;
    OptionalText UserId;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

namespace AccountOAuthFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, UserName{"user_name", F::ALL},
    ProviderName{"provider_name", F::FILTER | F::ORDER},
    AccountId{"account_id", F::FILTER | F::ORDER}, Created{"created", F::FILTER | F::ORDER},
    UserId{"user_id", F::FILTER | F::ORDER}, Properties{"properties", F::NOTHING};
} // namespace AccountOAuthFields

struct ServerVersion : Entity {
    OptionalText Version, Commit;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using AccountFactory = LenientEntityFactory<Entities::Account>;
using AccountOAuthFactory = EntityFactory<Entities::AccountOAuth>;
using SessionFactory = LenientEntityFactory<Session>;
} // namespace Larkvane::Orbitune::EntityFactories
