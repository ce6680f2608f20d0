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

// A failure becomes one of the problems.
static TaskOf<std::vector<Profile>> FetchProfiles(Orbitune::OptionalText account, std::string which,
                                                  std::vector<AccountProgress::Problem>& problems) {
    const auto criteria = std::make_shared<Orbitune::Services::ProfileCriteria>();
    criteria->SetFieldFilter(ProfileFields::AccountId, account.value_or(""));
    const auto request = Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
    co_await request->Send();
    if (const ErrorPtr error = request->Error())
        problems.push_back(
            {"An error ocurred when fetching " + which + " account progress: " + error->Message(),
             error});
    co_return request->Result();
}

TaskOf<AccountProgress> FetchProgress(SocialCredentials identity) {
    AccountProgress progress;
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
        co_return progress;
    }
    const auto session = Registry::SessionProvider().Session();
    progress.local = co_await FetchProfiles(session ? session->AccountId : std::nullopt, "local",
                                            progress.problems);
    progress.remote =
        co_await FetchProfiles(owners->Result().front().AccountId, "persistent", progress.problems);
    co_return progress;
}

} // namespace Larkvane::Authentication
