#include "online/AccountProgress.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Profile.h"

namespace Larkvane::Authentication {

using namespace ::Kwy;
using namespace Orbitune::Entities;
using Orbitune::Criteria, Orbitune::Services::Registry;

static Task FetchProfiles(Orbitune::OptionalText account, std::vector<Profile>& profiles,
                          ErrorPtr& error) {
    const auto criteria = std::make_shared<Orbitune::Services::ProfileCriteria>();
    criteria->SetFieldFilter(ProfileFields::AccountId, account.value_or(""));
    const auto request = Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
    co_await request->Send();
    error = request->Error();
    if (!error)
        profiles = request->Result();
}

Task FetchProgress(SocialCredentials identity, AccountProgress& progress) {
    progress = {};
    const auto criteria = std::make_shared<Criteria>();
    criteria->SetFieldFilter(AccountOAuthFields::UserId, identity->UserId.value_or(""));
    criteria->SetFieldFilter(AccountOAuthFields::ProviderName, *identity->Provider);
    const auto owners = Registry::OAuthRequestFactory().PrepareGetAuthenticationsRequest(criteria);
    co_await owners->Send();
    if (owners->Error() || owners->Result().empty()) {
        const std::string text =
            owners->Error() ? "Could not find persistent account: " + owners->Error()->FullText()
                            : "Could not find persistent account - there is no OAuth account with "
                              "such user ID.";
        progress.problems.push_back(
            {text, owners->Error() ? owners->Error() : std::make_shared<const Error>(text)});
        co_return;
    }
    ErrorPtr local, remote;
    const auto session = Registry::SessionProvider().Session();
    co_await FetchProfiles(session ? session->AccountId : std::nullopt, progress.local, local);
    co_await FetchProfiles(owners->Result().front().AccountId, progress.remote, remote);
    if (local)
        progress.problems.push_back(
            {"An error ocurred when fetching local account progress: " + local->Message(), local});
    if (remote)
        progress.problems.push_back(
            {"An error ocurred when fetching persistent account progress: " + remote->Message(),
             remote});
}

} // namespace Larkvane::Authentication
