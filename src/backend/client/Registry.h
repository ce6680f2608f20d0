#pragma once

#include "base/Errors.h"
#include "base/PerRun.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Larkvane::Orbitune {
class HttpRequestHandlerCopyFactory;
class IHttpRequestHandlerFactory;
class ILocalFileStore;
class IMultiChannelLogger;
class IQueryStringFactory;
class ITextProtocolSerializer;
class PlatformExceptionFactory;
class RequestLogger;
template <typename T>
class IResourceRequestFactory;
class IExternalDownloadRequestFactory;
namespace Entities {
struct Achievement;
struct AchievementRewardTransaction;
struct BuyTransaction;
struct CreditTransaction;
struct Currency;
struct CustomResource;
struct FileHandler;
struct GachaConfig;
struct GachaRewardTransaction;
struct GenericTransaction;
struct IAPPackage;
struct IAPTransaction;
struct Item;
struct ItemPackage;
struct ItemUpgradeTransaction;
struct JSONSchema;
struct LeaguesConfiguration;
struct PartyConfiguration;
struct PeriodicRewardConfiguration;
struct PeriodicRewardTransaction;
struct PromotionPackage;
struct RefillAndProducersStatusTransaction;
struct SellTransaction;
struct Setting;
struct SlotsConfiguration;
struct TournamentsConfiguration;
} // namespace Entities
} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Services {

class IAccountRequestFactory;
class IAchievementRequestFactory;
class IAsyncPollRequestFactory;
class IClanInvitationRequestFactory;
class IClanLeaderboardRequestFactory;
class IClanRequestFactory;
class IDelayFactory;
class IExchangeRequestFactory;
class IFriendListRequestFactory;
class IGachaRequestFactory;
class IIAPRequestFactory;
class IInventoryRequestFactory;
class IItemUpgradeRequestFactory;
class ILeaderboardRequestFactory;
class ILeaguesRequestFactory;
class IMaintenanceInfoProvider;
class IMessageRequestFactory;
class IOAuthRequestFactory;
class IPartyRequestFactory;
class IPeriodicRewardRequestFactory;
class IProfileRequestFactory;
class IRelationRequestFactory;
class IScheduledLeaderboardRequestFactory;
class IScoreRequestFactory;
class ISessionProvider;
class ISessionRequestFactory;
class ISlotsRequestFactory;
class ITournamentsRequestFactory;
class IUtilsRequestFactory;
template <typename T>
class ITransactionRequestFactory;

// A value of the registry: `Registry::ApplicationId()`, `Registry::ApplicationId.Set(key)`.
template <typename T>
class Setting {
public:
    const T& operator()() const { return *value; }
    void Set(T to) const { *value = std::move(to); }

private:
    ::Kwy::PerRun<T> value;
};

// A service of the registry. Reading one before the client is configured is a mistake of ours.
template <typename T>
class Slot {
public:
    T& operator()() const {
        ASSERT(*service, "the backend client is used before it is configured");
        return **service;
    }
    const std::shared_ptr<T>& Shared() const { return *service; }
    void Set(std::shared_ptr<T> to) const { *service = std::move(to); }

private:
    ::Kwy::PerRun<std::shared_ptr<T>> service;
};

template <typename T>
using ResourceSlot = Slot<IResourceRequestFactory<T>>;
template <typename T>
using TransactionSlot = Slot<ITransactionRequestFactory<T>>;

// The one place where the backend client finds its settings and services, and the game finds the
// factories of its requests. Each run of the game has its own.
class Registry {
public:
    // Set the settings first. The server identifier only names the maintenance file. Configuring
    // again replaces all services, the session included.
    static void Configure(const std::string& serverIdentifier,
                          const std::string& fileCacheDirectory,
                          std::shared_ptr<ISessionProvider> sessionProvider = nullptr,
                          bool writeCommunicationToFile = false);
    static bool IsConfigured() { return SessionProvider.Shared() != nullptr; }

    // Settings. Configuring copies some of them; the others are read at each use.
    static const Setting<std::string> PlatformURL, ApplicationId, MaintenanceInfoLocation;
    static const Setting<float> MinTimeSecondsBetweenAsyncPools, MaxTimeSecondsBetweenAsyncPools,
        MinTimeSecondsBetweenRetries, MaxTimeSecondsBetweenRetries;
    static const Setting<std::uint32_t> MaxAsyncPoolRequests;
    static const Slot<IHttpRequestHandlerFactory> OrbituneRequestHandlerFactory,
        ExternalRequestHandlerFactory;
    static const Slot<ITextProtocolSerializer> ProtocolSerializer;
    static const Slot<IMultiChannelLogger> Log;

    // Services
    static const Setting<std::string> VersionAPI;
    static const Slot<RequestLogger> RequestLog;
    static const Slot<Orbitune::PlatformExceptionFactory> PlatformExceptionFactory;
    static const Slot<IDelayFactory> DelayFactory;
    static const Slot<IQueryStringFactory> QueryStringFactory;
    static const Slot<HttpRequestHandlerCopyFactory> RequestHandlerCopyFactory;
    static const Slot<IExternalDownloadRequestFactory> ExternalDownloadRequestFactory;
    static const Slot<ISessionProvider> SessionProvider;
    static const Slot<IMaintenanceInfoProvider> ServerMaintenance;
    static const Slot<ILocalFileStore> FileStore;

    // Requests
    static const Slot<IAccountRequestFactory> AccountRequestFactory;
    static const Slot<IAchievementRequestFactory> AchievementRequestFactory;
    static const Slot<IAsyncPollRequestFactory> AsyncPollRequestFactory;
    static const Slot<IExchangeRequestFactory> ExchangeRequestFactory;
    static const Slot<IClanRequestFactory> ClanRequestFactory;
    static const Slot<IClanInvitationRequestFactory> ClanInvitationRequestFactory;
    static const Slot<IClanLeaderboardRequestFactory> ClanLeaderboardRequestFactory;
    static const Slot<IGachaRequestFactory> GachaRequestFactory;
    static const Slot<IIAPRequestFactory> IAPAppleRequestFactory, IAPGoogleRequestFactory,
        IAPAmazonRequestFactory;
    static const Slot<ILeaderboardRequestFactory> LeaderboardRequestFactory;
    static const Slot<IScheduledLeaderboardRequestFactory> ScheduledLeaderboardRequestFactory;
    static const Slot<ILeaguesRequestFactory> LeaguesRequestFactory;
    static const Slot<IMessageRequestFactory> MessageRequestFactory;
    static const Slot<IProfileRequestFactory> ProfileRequestFactory;
    static const Slot<ISessionRequestFactory> SessionRequestFactory;
    static const Slot<IScoreRequestFactory> ScoreRequestFactory;
    static const Slot<IUtilsRequestFactory> UtilsRequestFactory;
    static const Slot<IOAuthRequestFactory> OAuthRequestFactory;
    static const Slot<IInventoryRequestFactory> InventoryRequestFactory;
    static const Slot<IItemUpgradeRequestFactory> ItemUpgradeRequestFactory;
    static const Slot<IRelationRequestFactory> RelationRequestFactory;
    static const Slot<IFriendListRequestFactory> FriendListRequestFactory;
    static const Slot<IPeriodicRewardRequestFactory> PeriodicRewardRequestFactory;
    static const Slot<ITournamentsRequestFactory> TournamentsRequestFactory;
    static const Slot<IPartyRequestFactory> PartyRequestFactory;
    static const Slot<ISlotsRequestFactory> SlotsRequestFactory;

    // Lists of transactions
    static const TransactionSlot<Entities::IAPTransaction> IAPPurchaseHistoryRequestFactory;
    static const TransactionSlot<Entities::BuyTransaction> PurchaseHistoryRequestFactory;
    static const TransactionSlot<Entities::SellTransaction> SellHistoryRequestFactory;
    static const TransactionSlot<Entities::AchievementRewardTransaction>
        AchievementRewardsHistoryRequestFactory;
    static const TransactionSlot<Entities::CreditTransaction> CreditHistoryRequestFactory;
    static const TransactionSlot<Entities::PeriodicRewardTransaction>
        DailyRewardHistoryRequestFactory, HourlyRewardHistoryRequestFactory;
    static const TransactionSlot<Entities::GachaRewardTransaction> GachaHistoryRequestFactory;
    static const TransactionSlot<Entities::ItemUpgradeTransaction> ItemUpgradeHistoryRequestFactory;
    static const TransactionSlot<Entities::RefillAndProducersStatusTransaction>
        RefillAndProducerStatusRequestFactory;
    static const TransactionSlot<Entities::GenericTransaction> GenericTransactionRequestFactory;

    // Resources
    static const ResourceSlot<Entities::Achievement> AchievementResourceRequestFactory;
    static const ResourceSlot<Entities::Currency> CurrencyResourceRequestFactory;
    static const ResourceSlot<Entities::CustomResource> CustomResourceRequestFactory;
    static const ResourceSlot<Entities::FileHandler> FileResourceRequestFactory;
    static const ResourceSlot<Entities::GachaConfig> GachaConfigResourceRequestFactory;
    static const ResourceSlot<Entities::IAPPackage> IAPPackageResourceRequestFactory;
    static const ResourceSlot<Entities::Item> ItemResourceRequestFactory;
    static const ResourceSlot<Entities::ItemPackage> ItemPackageResourceRequestFactory;
    static const ResourceSlot<Entities::JSONSchema> JsonSchemaResourceRequestFactory;
    static const ResourceSlot<Entities::LeaguesConfiguration>
        LeaguesConfigurationResourceRequestFactory;
    static const ResourceSlot<Entities::PeriodicRewardConfiguration>
        PeriodicRewardConfigurationResourceRequestFactory;
    static const ResourceSlot<Entities::PromotionPackage> PromotionPackageResourceRequestFactory;
    static const ResourceSlot<Entities::Setting> SettingResourceRequestFactory;
    static const ResourceSlot<Entities::TournamentsConfiguration>
        TournamentsConfigurationResourceRequestFactory;
    static const ResourceSlot<Entities::PartyConfiguration>
        PartyConfigurationResourceRequestFactory;
    static const ResourceSlot<Entities::SlotsConfiguration>
        SlotsConfigurationResourceRequestFactory;

private:
    static void CreateServiceRequestFactories();
};

} // namespace Larkvane::Orbitune::Services
