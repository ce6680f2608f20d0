#pragma once

namespace Larkvane::Orbitune::Services {

// Accounts, sessions, profiles and relations.
struct AccountRequests {
    static void Create(); // fills their slots of the registry
};

} // namespace Larkvane::Orbitune::Services
