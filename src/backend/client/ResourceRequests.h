#pragma once

namespace Larkvane::Orbitune::Services {

// Items, settings, files and all else that the backend keeps by label, and downloads.
struct ResourceRequests {
    static void Create(); // fills their slots of the registry
};

} // namespace Larkvane::Orbitune::Services
