#pragma once

#include "integration/LoginFlow.h"

#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Profile;
}

namespace Larkvane::Authentication {

// What there is on both sides when an identity belongs to another account already.
struct AccountProgress {
    struct Problem {
        std::string text;
        ::Kwy::ErrorPtr error;
    };
    std::vector<Orbitune::Entities::Profile> local, remote; // of this phone, of the identity
    std::vector<Problem> problems;                          // with any of them both are worthless
};
::Kwy::Task FetchProgress(SocialCredentials identity, AccountProgress& progress);

} // namespace Larkvane::Authentication
