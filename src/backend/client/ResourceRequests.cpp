#include "backend/client/ResourceRequests.h"

#include "backend/client/Criteria.h"
#include "backend/client/ErrorFactories.h"
#include "backend/client/Logging.h"
#include "backend/client/PlatformRequestFactory.h"
#include "backend/client/Registry.h"
#include "backend/model/Achievements.h"
#include "backend/model/Boards.h"
#include "backend/model/Gacha.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Resources.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"
#include "base/Formats.h"

namespace Larkvane::Orbitune::Services {

using namespace Entities;
using namespace EntityFactories;
using ::Kwy::ArgumentError;
using ::Kwy::Task;

namespace {

template <typename T>
class ResourceRequestFactory : public IResourceRequestFactory<T>, PlatformRequestFactory {
public:
    ResourceRequestFactory(std::shared_ptr<IEntityFactory<T>> resourceFactory,
                           const char* resourceTypeIdentifier)
        : resourceFactory(std::move(resourceFactory)), type(resourceTypeIdentifier) {}

    // Files load before anybody has logged in, so this one goes without a session.
    RequestPtr<T> PrepareGetResourceByLabelRequest(const std::string& label,
                                                   std::optional<std::uint32_t> version) override {
        if (label.empty())
            throw ArgumentError("Label cannot be null or empty");
        ResourceCriteria criteria;
        if (version)
            criteria.SetVersion(version);
        return PrepareGetSingleEntityRequest(
            UrlBuilder("/resources")
                .WithUrlParameters({Registry::ApplicationId(), label})
                .WithQueryString(criteria)
                .BuildFullUrl(),
            resourceFactory, false);
    }
    RequestPtr<std::vector<T>>
    PrepareGetResourcesRequest(const std::shared_ptr<Criteria>& criteria) override {
        if (!criteria)
            throw ArgumentError("Criteria cannot be null");
        if (type)
            criteria->SetFieldFilter(ResourceFields::Type, type);
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/resources")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 resourceFactory);
    }

private:
    std::shared_ptr<IEntityFactory<T>> resourceFactory;
    const char* type;
};

template <typename T>
void SetResources(const ResourceSlot<T>& slot, const char* type,
                  std::shared_ptr<IEntityFactory<T>> factory = nullptr) {
    if (!factory)
        factory = std::make_shared<EntityFactory<T>>();
    slot.Set(std::make_shared<ResourceRequestFactory<T>>(std::move(factory), type));
}

// A file from anywhere, as it is: no session, no retries.
class DownloadRequest : public IRequest<std::string> {
public:
    DownloadRequest(HandlerPtr with, std::shared_ptr<IExceptionFactory> exceptionFactory,
                    bool isText)
        : handler(std::move(with)), exceptionFactory(std::move(exceptionFactory)), isText(isText),
          error(RequestNotSentException::Instance()) {
        constexpr std::uint32_t LONGEST_SECONDS = 600;
        handler->TimeoutSeconds = LONGEST_SECONDS;
    }
    Task Send() override { return Download(shared_from_this()); }
    bool IsFinished() const override { return isFinished; }
    ::Kwy::ErrorPtr Error() const override { return error; }
    HandlerPtr Handler() const override { return handler; }
    float Progress() const override { return handler->Progress(); }
    const std::string& Result() const override { return result; }
    void Abort() override {
        if (isFinished || ::Kwy::IsA<RequestNotSentException>(error))
            return;
        handler->Abort();
        error = std::make_shared<RequestAbortedException>();
        isFinished = true;
    }

private:
    Task Download(std::shared_ptr<const void>) {
        error = nullptr;
        Registry::RequestLog().LogRequest(*handler, true);
        co_await handler->Send();
        Registry::RequestLog().LogResponse(*handler, false);
        if (handler->ResponseStatusCode() != 200)
            error = exceptionFactory->FromResponse(handler);
        else
            result =
                isText ? handler->ResponseTextBody() : handler->ResponseBinaryBody().value_or("");
        isFinished = true;
    }

    HandlerPtr handler;
    std::shared_ptr<IExceptionFactory> exceptionFactory;
    bool isText;
    ::Kwy::ErrorPtr error;
    bool isFinished = false;
    std::string result;
};

class ExternalDownloadRequestFactory : public IExternalDownloadRequestFactory {
public:
    RequestPtr<std::string> PrepareDownloadBinaryRequest(const std::string& url) override {
        return Prepare(url, false);
    }
    RequestPtr<std::string> PrepareDownloadTextRequest(const std::string& url) override {
        return Prepare(url, true);
    }

private:
    RequestPtr<std::string> Prepare(const std::string& url, bool isText) const {
        HandlerPtr handler = handlerFactory->CreateHttpRequestHandler();
        handler->URL = url;
        return std::make_shared<DownloadRequest>(std::move(handler), exceptionFactory, isText);
    }
    std::shared_ptr<IHttpRequestHandlerFactory> handlerFactory =
        Registry::ExternalRequestHandlerFactory.Shared();
    std::shared_ptr<IExceptionFactory> exceptionFactory = std::make_shared<HttpExceptionFactory>();
};

} // namespace

void ResourceRequests::Create() {
    Registry::ExternalDownloadRequestFactory.Set(
        std::make_shared<ExternalDownloadRequestFactory>());
    SetResources(Registry::AchievementResourceRequestFactory, Achievement::TypeIdentifier);
    SetResources(Registry::CurrencyResourceRequestFactory, Currency::TypeIdentifier);
    SetResources(Registry::CustomResourceRequestFactory, nullptr);
    SetResources<FileHandler>(Registry::FileResourceRequestFactory, FileHandler::TypeIdentifier,
                              std::make_shared<FileHandlerFactory>(
                                  ::Kwy::WebAddress::Parse(Registry::PlatformURL()).scheme));
    SetResources(Registry::GachaConfigResourceRequestFactory, GachaConfig::TypeIdentifier);
    SetResources(Registry::IAPPackageResourceRequestFactory, IAPPackage::TypeIdentifier);
    SetResources(Registry::ItemResourceRequestFactory, Item::TypeIdentifier);
    SetResources(Registry::ItemPackageResourceRequestFactory, ItemPackage::TypeIdentifier);
    SetResources(Registry::JsonSchemaResourceRequestFactory, "JSONSchema");
    SetResources(Registry::LeaguesConfigurationResourceRequestFactory,
                 LeaguesConfiguration::TypeIdentifier);
    SetResources(Registry::PeriodicRewardConfigurationResourceRequestFactory,
                 PeriodicRewardConfiguration::TypeIdentifier);
    SetResources(Registry::PromotionPackageResourceRequestFactory,
                 PromotionPackage::TypeIdentifier);
    SetResources(Registry::SettingResourceRequestFactory, Entities::Setting::TypeIdentifier);
    SetResources(Registry::TournamentsConfigurationResourceRequestFactory,
                 "TournamentsConfiguration");
    SetResources(Registry::PartyConfigurationResourceRequestFactory, "PartyConfiguration");
    SetResources(Registry::SlotsConfigurationResourceRequestFactory, "SlotsConfiguration");
}

} // namespace Larkvane::Orbitune::Services
