#pragma once

#include "backend/model/Profile.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>

namespace Larkvane::Resources {
class ResourcesInitializer;
}

namespace Kwy {

// How a player without any other identity comes into the game: with an account that is made at the
// first start and found again at every later one, its session, its profile and the catalogue.
class GuestStart {
public:
    GuestStart();
    ~GuestStart();

    Task Run(); // afterwards there is an error, or all of the others
    const ErrorPtr& Failure() const { return failure; }
    const Larkvane::Orbitune::Entities::Profile& Profile() const { return profile; }
    const std::shared_ptr<Larkvane::Resources::ResourcesInitializer>& Catalogue() const {
        return catalogue;
    }

private:
    Task LogIn();
    Task CreateAccount();
    Task FindProfile();
    Task ReadCatalogue();

    ErrorPtr failure;
    Larkvane::Orbitune::Entities::Profile profile;
    std::shared_ptr<Larkvane::Resources::ResourcesInitializer> catalogue;
};

} // namespace Kwy
