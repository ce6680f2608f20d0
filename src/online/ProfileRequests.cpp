#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Profile.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"
#include "runtime/Globals.h"

#include <algorithm>

// What the facade asks about profiles.
namespace Kwy {

using Entities::Profile;
using Larkvane::Orbitune::Services::Registry;
using Profiles = std::vector<Profile>;

namespace {

std::string AccountId() {
    const auto session = Registry::SessionProvider().Session();
    return session ? session->AccountId.value_or("") : "";
}

} // namespace

void OrbituneManager::GetProfile(Success<std::shared_ptr<Profile>> onSuccess,
                                 ErrorCallback onFail) {
    SendRequest<Profiles>(
        [] { return Registry::ProfileRequestFactory().PrepareGetProfilesRequest(AccountId()); },
        Bind([onSuccess](Profiles found) {
            onSuccess(found.empty() ? nullptr : std::make_shared<Profile>(found.front()));
        }),
        onFail);
}

void OrbituneManager::CreateProfileFromTemplate(Success<std::shared_ptr<Profile>> onSuccess,
                                                ErrorCallback onFail) {
    Profile profile;
    profile.AccountId = AccountId();
    profile.Name = "None";
    profile.TemplateLabel = "default_profile";
    SendRequest<Profile>(
        [&profile] {
            return Registry::ProfileRequestFactory().PrepareCreateProfileRequest(profile);
        },
        Bind([onSuccess](Profile made) { onSuccess(std::make_shared<Profile>(std::move(made))); }),
        onFail);
}

// The player's own name is free for him.
void OrbituneManager::IsProfileTeamNameUnique(std::string teamName, Success<bool> onSuccess,
                                              ErrorCallback onFail) {
    const auto criteria = std::make_shared<Larkvane::Orbitune::Services::ProfileCriteria>();
    criteria->Filters[Globals::TEAM_NAME_PROFILE_PROPERTY_NAME] = {teamName, "equals"};
    SendRequest<Profiles>(
        [&criteria] {
            return Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
        },
        Bind([onSuccess](Profiles found) {
            onSuccess(std::ranges::all_of(
                found, [](const Profile& own) { return own.Id == PlayerSide::ProfileId(); }));
        }),
        onFail);
}

void OrbituneManager::UpdateProfile(std::shared_ptr<Profile> profile, Callback<> onSuccess,
                                    ErrorCallback onFail) {
    if (profile->Properties)
        profile->Properties->Remove("inventory_id"); // the backend's own
    SendSave(
        [profile] {
            return Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(
                profile->Id.value_or(""), *profile, {});
        },
        Bind([this, onSuccess, onFail](bool isConfirmed) {
            if (isConfirmed)
                onSuccess();
            else
                HandleErrors(std::make_shared<Error>("[Orbitune Manager] Profile update failed"),
                             onFail);
        }),
        onFail);
}

} // namespace Kwy
