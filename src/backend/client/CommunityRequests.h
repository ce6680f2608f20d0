#pragma once

namespace Larkvane::Orbitune::Services {

// Boards, leagues, clans and messages.
struct CommunityRequests {
    static void Create(); // fills their slots of the registry
};

} // namespace Larkvane::Orbitune::Services
