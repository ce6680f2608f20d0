#include "online/AuthenticationFlowSettings.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "online/CredentialSources.h"

namespace Larkvane::Authentication {

using namespace ::Kwy;
using Orbitune::OAuthProviders::Custom, Orbitune::OAuthProviders::Facebook,
    Orbitune::Services::Registry;

REGISTER_COMPONENT(AuthenticationFlowSettings);
REGISTER_COMPONENT(AuthenticationFlowWithFacebookSettings);

namespace {

// Only the identity moves between two accounts, no progress.
class MyMerger : public Orbitune::Services::UserManagedProgressMerger {
public:
    using UserManagedProgressMerger::UserManagedProgressMerger;

protected:
    Task ApplyProgress() override { co_return; }
    Task FetchAccountProgress() override { co_return; }
};

} // namespace

void AuthenticationFlowSettings::OnCreate() {
    object->MakePersistent();
}

LoginFlow::Parts AuthenticationFlowSettings::PartsForGuests() const {
    return {std::make_shared<SecureStoreEmailPasswordCredentialSource>(Registry::ApplicationId()),
            Registry::SessionProvider.Shared(), Registry::ApplicationId(),
            std::make_shared<Orbitune::Services::TemporaryAccountCreator>(
                Registry::AccountRequestFactory.Shared())};
}

std::shared_ptr<ILoginFlow> AuthenticationFlowSettings::Build() {
    return std::make_shared<LoginFlow>(PartsForGuests());
}

void AuthenticationFlowWithFacebookSettings::OnStart() {
    Phone::Current().social->Start({});
}

std::shared_ptr<ILoginFlow> AuthenticationFlowWithFacebookSettings::Build() {
    LoginFlow::Parts parts = PartsForGuests();
    parts.persistentAccountCredentialsSource =
        std::make_shared<FacebookCredentialsProvider>(Registry::ApplicationId());
    parts.accountPersistenceManager =
        std::make_shared<Orbitune::Services::AccountPersistenceManager>(
            Facebook, Registry::OAuthRequestFactory.Shared());
    parts.merger = CreateProgressMerger();
    return std::make_shared<LoginFlow>(std::move(parts));
}

std::shared_ptr<IProgressMerger> AuthenticationFlowWithFacebookSettings::CreateProgressMerger() {
    return std::make_shared<MyMerger>(Registry::SessionProvider.Shared(),
                                      Registry::OAuthRequestFactory.Shared(), Facebook);
}

std::shared_ptr<ILoginFlow> AuthenticationFlowWithAppleSettings::Build() {
    LoginFlow::Parts parts = PartsForGuests();
    parts.persistentAccountCredentialsSource =
        std::make_shared<AppleCredentialsProvider>(Registry::ApplicationId());
    parts.accountPersistenceManager =
        std::make_shared<Orbitune::Services::AccountPersistenceManager>(
            Custom, Registry::OAuthRequestFactory.Shared());
    parts.merger = std::make_shared<MyMerger>(Registry::SessionProvider.Shared(),
                                              Registry::OAuthRequestFactory.Shared(), Custom);
    return std::make_shared<LoginFlow>(std::move(parts));
}

} // namespace Larkvane::Authentication
