#pragma once

#include "online/LoginFlow.h"

#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Profile;
}

namespace Larkvane::Authentication {

// The teams to choose from when an identity belongs to another account already.
struct AccountProgress {
    struct Problem {
        std::string text;
        ::Kwy::ErrorPtr error;
    };
    std::vector<Orbitune::Entities::Profile> local, remote; // of this phone, of the identity
    std::vector<Problem> problems; // if there are any, both lists are useless
};
::Kwy::TaskOf<AccountProgress> FetchProgress(SocialCredentials identity);

} // namespace Larkvane::Authentication
