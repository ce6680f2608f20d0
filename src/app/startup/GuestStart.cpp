#include "app/startup/GuestStart.h"

#include "backend/client/Accounts.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "base/Formats.h"
#include "engine/Phone.h"

namespace Kwy {

using namespace Larkvane::Orbitune;
using Larkvane::Orbitune::Services::Registry;

namespace {
constexpr const char* EMAIL = "Larkvane.Authentication.Email";
constexpr const char* PASSWORD = "Larkvane.Authentication.Password";
} // namespace

GuestStart::GuestStart() = default;
GuestStart::~GuestStart() = default;

Task GuestStart::Run() {
    failure = nullptr;
    co_await LogIn();
    if (!failure)
        co_await FindProfile();
    if (!failure)
        co_await ReadCatalogue();
}

Task GuestStart::LogIn() {
    Credentials& credentials = *Phone::Current().credentials;
    if (credentials.Read(EMAIL).value_or("").empty() ||
        credentials.Read(PASSWORD).value_or("").empty())
        co_await CreateAccount();
    if (failure)
        co_return;
    Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
        credentials.Read(EMAIL), credentials.Read(PASSWORD), Registry::ApplicationId()));
    co_await Registry::SessionProvider().CreateSession();
    failure = Registry::SessionProvider().SessionCreationError();
}

// The password comes last: an account is known once both are there.
Task GuestStart::CreateAccount() {
    Services::TemporaryAccountCreator creator(Registry::AccountRequestFactory.Shared());
    co_await creator.CreateAccount();
    failure = creator.Error();
    if (failure)
        co_return;
    Credentials& credentials = *Phone::Current().credentials;
    credentials.Write(EMAIL, creator.EmailAddress().value_or(""));
    credentials.Write(PASSWORD, creator.Password().value_or(""));
}

Task GuestStart::FindProfile() {
    const OptionalText account = Registry::SessionProvider().Session()->AccountId;
    const auto search =
        Registry::ProfileRequestFactory().PrepareGetProfilesRequest(account.value_or(""));
    co_await search->Send();
    failure = search->Error();
    if (failure)
        co_return;
    if (!search->Result().empty()) {
        profile = search->Result().front();
        co_return;
    }
    Entities::Profile fresh;
    fresh.Name = "None";
    fresh.AccountId = account;
    fresh.TemplateLabel = "default_profile";
    const auto creation = Registry::ProfileRequestFactory().PrepareCreateProfileRequest(fresh);
    co_await creation->Send();
    failure = creation->Error();
    if (!failure)
        profile = creation->Result();
}

Task GuestStart::ReadCatalogue() {
    catalogue = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
        Registry::FileResourceRequestFactory.Shared(),
        Registry::ExternalDownloadRequestFactory.Shared(), Registry::ProtocolSerializer.Shared(),
        WebAddress::Parse(Registry::PlatformURL()).scheme, Registry::FileStore.Shared());
    co_await catalogue->Initialize();
    failure = catalogue->Error();
}

} // namespace Kwy
