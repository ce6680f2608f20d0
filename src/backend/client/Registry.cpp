#include "backend/client/Registry.h"

#include "backend/client/AccountRequests.h"
#include "backend/client/CommunityRequests.h"
#include "backend/client/Criteria.h"
#include "backend/client/Delay.h"
#include "backend/client/EconomyRequests.h"
#include "backend/client/ErrorFactories.h"
#include "backend/client/FileStore.h"
#include "backend/client/HttpRequestHandlers.h"
#include "backend/client/Logging.h"
#include "backend/client/Maintenance.h"
#include "backend/client/Protocol.h"
#include "backend/client/RequestKinds.h"
#include "backend/client/ResourceRequests.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Achievements.h"
#include "backend/model/ClanInvitation.h"
#include "backend/model/Gacha.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"

namespace Larkvane::Orbitune::Services {

const Setting<std::string> Registry::PlatformURL;
const Setting<std::string> Registry::ApplicationId;
const Setting<std::string> Registry::MaintenanceInfoLocation;
const Setting<float> Registry::MinTimeSecondsBetweenAsyncPools;
const Setting<float> Registry::MaxTimeSecondsBetweenAsyncPools;
const Setting<float> Registry::MinTimeSecondsBetweenRetries;
const Setting<float> Registry::MaxTimeSecondsBetweenRetries;
const Setting<std::uint32_t> Registry::MaxAsyncPoolRequests;
const Slot<IHttpRequestHandlerFactory> Registry::OrbituneRequestHandlerFactory;
const Slot<IHttpRequestHandlerFactory> Registry::ExternalRequestHandlerFactory;
const Slot<ITextProtocolSerializer> Registry::ProtocolSerializer;
const Slot<IMultiChannelLogger> Registry::Log;
const Setting<std::string> Registry::VersionAPI;
const Slot<RequestLogger> Registry::RequestLog;
const Slot<Orbitune::PlatformExceptionFactory> Registry::PlatformExceptionFactory;
const Slot<IDelayFactory> Registry::DelayFactory;
const Slot<IQueryStringFactory> Registry::QueryStringFactory;
const Slot<HttpRequestHandlerCopyFactory> Registry::RequestHandlerCopyFactory;
const Slot<IExternalDownloadRequestFactory> Registry::ExternalDownloadRequestFactory;
const Slot<ISessionProvider> Registry::SessionProvider;
const Slot<IMaintenanceInfoProvider> Registry::ServerMaintenance;
const Slot<ILocalFileStore> Registry::FileStore;
const Slot<IAccountRequestFactory> Registry::AccountRequestFactory;
const Slot<IAchievementRequestFactory> Registry::AchievementRequestFactory;
const Slot<IAsyncPollRequestFactory> Registry::AsyncPollRequestFactory;
const Slot<IExchangeRequestFactory> Registry::ExchangeRequestFactory;
const Slot<IClanRequestFactory> Registry::ClanRequestFactory;
const Slot<IClanInvitationRequestFactory> Registry::ClanInvitationRequestFactory;
const Slot<IClanLeaderboardRequestFactory> Registry::ClanLeaderboardRequestFactory;
const Slot<IGachaRequestFactory> Registry::GachaRequestFactory;
const Slot<IIAPRequestFactory> Registry::IAPAppleRequestFactory;
const Slot<IIAPRequestFactory> Registry::IAPGoogleRequestFactory;
const Slot<IIAPRequestFactory> Registry::IAPAmazonRequestFactory;
const Slot<ILeaderboardRequestFactory> Registry::LeaderboardRequestFactory;
const Slot<IScheduledLeaderboardRequestFactory> Registry::ScheduledLeaderboardRequestFactory;
const Slot<ILeaguesRequestFactory> Registry::LeaguesRequestFactory;
const Slot<IMessageRequestFactory> Registry::MessageRequestFactory;
const Slot<IProfileRequestFactory> Registry::ProfileRequestFactory;
const Slot<ISessionRequestFactory> Registry::SessionRequestFactory;
const Slot<IScoreRequestFactory> Registry::ScoreRequestFactory;
const Slot<IUtilsRequestFactory> Registry::UtilsRequestFactory;
const Slot<IOAuthRequestFactory> Registry::OAuthRequestFactory;
const Slot<IInventoryRequestFactory> Registry::InventoryRequestFactory;
const Slot<IItemUpgradeRequestFactory> Registry::ItemUpgradeRequestFactory;
const Slot<IRelationRequestFactory> Registry::RelationRequestFactory;
const Slot<IFriendListRequestFactory> Registry::FriendListRequestFactory;
const Slot<IPeriodicRewardRequestFactory> Registry::PeriodicRewardRequestFactory;
const Slot<ITournamentsRequestFactory> Registry::TournamentsRequestFactory;
const Slot<IPartyRequestFactory> Registry::PartyRequestFactory;
const Slot<ISlotsRequestFactory> Registry::SlotsRequestFactory;
const TransactionSlot<Entities::IAPTransaction> Registry::IAPPurchaseHistoryRequestFactory;
const TransactionSlot<Entities::BuyTransaction> Registry::PurchaseHistoryRequestFactory;
const TransactionSlot<Entities::SellTransaction> Registry::SellHistoryRequestFactory;
const TransactionSlot<Entities::AchievementRewardTransaction>
    Registry::AchievementRewardsHistoryRequestFactory;
const TransactionSlot<Entities::CreditTransaction> Registry::CreditHistoryRequestFactory;
const TransactionSlot<Entities::PeriodicRewardTransaction>
    Registry::DailyRewardHistoryRequestFactory;
const TransactionSlot<Entities::PeriodicRewardTransaction>
    Registry::HourlyRewardHistoryRequestFactory;
const TransactionSlot<Entities::GachaRewardTransaction> Registry::GachaHistoryRequestFactory;
const TransactionSlot<Entities::ItemUpgradeTransaction> Registry::ItemUpgradeHistoryRequestFactory;
const TransactionSlot<Entities::RefillAndProducersStatusTransaction>
    Registry::RefillAndProducerStatusRequestFactory;
const TransactionSlot<Entities::GenericTransaction> Registry::GenericTransactionRequestFactory;
const ResourceSlot<Entities::Achievement> Registry::AchievementResourceRequestFactory;
const ResourceSlot<Entities::Currency> Registry::CurrencyResourceRequestFactory;
const ResourceSlot<Entities::CustomResource> Registry::CustomResourceRequestFactory;
const ResourceSlot<Entities::FileHandler> Registry::FileResourceRequestFactory;
const ResourceSlot<Entities::GachaConfig> Registry::GachaConfigResourceRequestFactory;
const ResourceSlot<Entities::IAPPackage> Registry::IAPPackageResourceRequestFactory;
const ResourceSlot<Entities::Item> Registry::ItemResourceRequestFactory;
const ResourceSlot<Entities::ItemPackage> Registry::ItemPackageResourceRequestFactory;
const ResourceSlot<Entities::JSONSchema> Registry::JsonSchemaResourceRequestFactory;
const ResourceSlot<Entities::LeaguesConfiguration>
    Registry::LeaguesConfigurationResourceRequestFactory;
const ResourceSlot<Entities::PeriodicRewardConfiguration>
    Registry::PeriodicRewardConfigurationResourceRequestFactory;
const ResourceSlot<Entities::PromotionPackage> Registry::PromotionPackageResourceRequestFactory;
const ResourceSlot<Entities::Setting> Registry::SettingResourceRequestFactory;
const ResourceSlot<Entities::TournamentsConfiguration>
    Registry::TournamentsConfigurationResourceRequestFactory;
const ResourceSlot<Entities::PartyConfiguration> Registry::PartyConfigurationResourceRequestFactory;
const ResourceSlot<Entities::SlotsConfiguration> Registry::SlotsConfigurationResourceRequestFactory;

void Registry::Configure(const std::string& serverIdentifier, const std::string& fileCacheDirectory,
                         std::shared_ptr<ISessionProvider> sessionProvider,
                         bool writeCommunicationToFile) {
    VersionAPI.Set("3.3.5");
    RequestLog.Set(std::make_shared<RequestLogger>(Log.Shared(), writeCommunicationToFile));
    PlatformExceptionFactory.Set(
        std::make_shared<Orbitune::PlatformExceptionFactory>(ProtocolSerializer.Shared()));
    DelayFactory.Set(std::make_shared<Services::DelayFactory>());
    QueryStringFactory.Set(std::make_shared<Services::QueryStringFactory>());
    RequestHandlerCopyFactory.Set(
        std::make_shared<HttpRequestHandlerCopyFactory>(OrbituneRequestHandlerFactory.Shared()));
    CreateServiceRequestFactories();
    SessionProvider.Set(sessionProvider ? std::move(sessionProvider)
                                        : std::make_shared<Services::SessionProvider>(
                                              SessionRequestFactory.Shared()));
    ServerMaintenance.Set(std::make_shared<S3MaintenanceInfoProvider>(
        serverIdentifier, ExternalDownloadRequestFactory.Shared(), ProtocolSerializer.Shared()));
    FileStore.Set(std::make_shared<LocalFileStore>(fileCacheDirectory,
                                                   std::make_shared<LocalKeyValueStore>()));
}

namespace {

// Features that a backend may have and the game does not use. Their factories hold the readers of
// what they would answer.
template <typename TInterface, typename... TFactories>
class ReadersOnly : public TInterface {
    std::tuple<TFactories...> factories;
};

class FriendListRequestFactory : public IFriendListRequestFactory {
public:
    explicit FriendListRequestFactory(std::shared_ptr<IRelationRequestFactory> relations)
        : relationRequestFactory(std::move(relations)) {}

private:
    std::shared_ptr<IRelationRequestFactory> relationRequestFactory;
};

} // namespace

void Registry::CreateServiceRequestFactories() {
    using namespace EntityFactories;
    AsyncPollRequestFactory.Set(std::make_shared<Services::AsyncPollRequestFactory>());
    AccountRequests::Create();
    CommunityRequests::Create();
    EconomyRequests::Create();
    ResourceRequests::Create();

    AchievementRequestFactory.Set(
        std::make_shared<ReadersOnly<IAchievementRequestFactory, AchievementProgressFactory,
                                     ClaimedAchievementRewardsTransactionFactory>>());
    ClanInvitationRequestFactory.Set(
        std::make_shared<ReadersOnly<IClanInvitationRequestFactory, ClanInvitationFactory>>());
    GachaRequestFactory.Set(
        std::make_shared<ReadersOnly<IGachaRequestFactory, GachaRewardTransactionFactory>>());
    FriendListRequestFactory.Set(
        std::make_shared<Services::FriendListRequestFactory>(RelationRequestFactory.Shared()));
    PeriodicRewardRequestFactory.Set(
        std::make_shared<
            ReadersOnly<IPeriodicRewardRequestFactory, PeriodicRewardTransactionFactory,
                        PeriodicRewardStatusTransactionFactory>>());
    TournamentsRequestFactory.Set(
        std::make_shared<ReadersOnly<ITournamentsRequestFactory, ScoreFactory,
                                     TournamentInfoFactory, TournamentLeaderboardFactory>>());
    PartyRequestFactory.Set(
        std::make_shared<ReadersOnly<IPartyRequestFactory, PartyFactory, PartyMemberFactory>>());
    SlotsRequestFactory.Set(
        std::make_shared<ReadersOnly<ISlotsRequestFactory, SpinResultEntityFactory>>());
}

} // namespace Larkvane::Orbitune::Services
