#pragma once

namespace Larkvane::Orbitune::Services {

// Purchases, inventories, upgrades and their history.
struct EconomyRequests {
    static void Create(); // fills their slots of the registry
};

} // namespace Larkvane::Orbitune::Services
