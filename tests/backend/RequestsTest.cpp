#include "backend/TestClient.h"

#include "backend/client/Accounts.h"
#include "backend/client/Criteria.h"
#include "backend/client/Maintenance.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Boards.h"
#include "backend/model/Clan.h"
#include "backend/model/Errors.h"
#include "backend/model/Profile.h"
#include "backend/model/Relation.h"
#include "backend/model/Transactions.h"
#include "base/Clock.h"

#include <gtest/gtest.h>

namespace Larkvane::Orbitune::Services {
namespace {

using namespace ::Kwy;
using Entities::ItemsCollection, Entities::Price;
using LocalBackend::Fault, LocalBackend::FaultKind;

struct BackendClient : testing::Test {
    BackendClient() {
        client.onTime = [this](double seconds) {
            backend.now = backend.now + TimeSpan::FromSeconds(seconds);
        };
        DeviceClock::SetSource([this] { return backend.now; });
    }

    void LogIn(const LocalBackend::Player& as) {
        player = as;
        auto& sessions = Registry::SessionProvider();
        sessions.SetLoginData(std::make_shared<EmailPasswordLoginData>(
            player.email, player.password, LocalBackend::APPLICATION));
        client.Run(sessions.CreateSession());
        ASSERT_EQ(sessions.SessionCreationError(), nullptr);
    }
    RequestPtr<Entities::Inventory> AddCoins(int coins, const std::string& id) {
        ModificationOrder order;
        order.ProfileId = player.profile;
        order.IdempotencyId = id;
        order.ToAdd = ItemsCollection{{"C_SOFT", std::uint32_t(coins)}};
        return Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(order);
    }
    std::int64_t Coins() { return backend.Owns(player, "C_SOFT"); }

    LocalBackend::TestBackend backend{"", true};
    TestClient client{
        [this](const LocalBackend::Request& request) { return (*backend).Handle(request); }};
    RunScope scope{client.run};
    LocalBackend::Player player;
};

using BackendAccounts = BackendClient;
using BackendEconomy = BackendClient;
using BackendCommunity = BackendClient;
using BackendFaults = BackendClient;

template <typename T>
std::shared_ptr<T> NewCriteria() {
    return std::make_shared<T>();
}

} // namespace

TEST_F(BackendAccounts, AGuestGetsAnAccountAProfileAndLists) {
    const auto account =
        client.Ask(Registry::AccountRequestFactory().PrepareCreateRandomAccountRequest());
    auto& sessions = Registry::SessionProvider();
    sessions.SetLoginData(std::make_shared<EmailPasswordLoginData>(
        account.EmailAddress, account.Password, LocalBackend::APPLICATION));
    Entities::Profile fresh;
    fresh.AccountId = account.Id;
    fresh.Name = "None";
    fresh.TemplateLabel = "default_profile";
    // The session is opened on the way.
    auto& profiles = Registry::ProfileRequestFactory();
    const auto made = client.Ask(profiles.PrepareCreateProfileRequest(fresh));
    EXPECT_EQ(sessions.Session()->AccountId, account.Id);
    EXPECT_EQ(made.Properties->At("TUTORIAL_STEP_VER2").ToInt(), 1);

    Entities::Profile change;
    change.Properties = ParseJson(R"({"UniqueTeamName": "Équipe & Co", "Points": 1.5})");
    EXPECT_TRUE(
        client.Ask(profiles.PrepareUpdateProfileRequest(*made.Id, change, {"TUTORIAL_STEP_VER2"})));
    const auto read = client.Ask(profiles.PrepareGetProfileRequest(*made.Id));
    EXPECT_EQ(WriteJson(*read.Properties), WriteJson(*change.Properties));
    EXPECT_EQ(client.Ask(profiles.PrepareGetProfilesRequest(*account.Id)).size(), 1u);
    const auto byName = NewCriteria<ProfileCriteria>();
    byName->SetPropertyFilter("UniqueTeamName", "Équipe & Co", &FilterOperators::Equals);
    EXPECT_EQ(client.Ask(profiles.PrepareGetProfilesRequest(byName)).size(), 1u);

    auto& relations = Registry::RelationRequestFactory();
    RelationCreation list;
    list.ElementId = "bike";
    list.RelationType = "Bikes";
    list.Properties = ParseJson(R"({"frame": 3})");
    const auto element = client.Ask(relations.PrepareCreateRelationRequest(list));
    RelationUpdate update;
    update.RelationId = element.RelationId;
    update.Properties = ParseJson(R"({"wheels": 2})");
    EXPECT_TRUE(client.Ask(
        relations.PrepareUpdateRelationElementRequest(*element.RelationId, "bike", update)));
    EXPECT_TRUE(client.Ask(relations.PrepareUpdateRelationElementRequest(
        *element.RelationId, Entities::RelationFields::RelationType, "Bikes", update, {"frame"})));
    const auto elements = client.Ask(relations.PrepareGetRelationRequest(*element.RelationId));
    ASSERT_EQ(elements.size(), 1u);
    EXPECT_EQ(WriteJson(*elements[0].Properties), R"({"wheels":2})");
    const auto others = NewCriteria<Criteria>();
    others->SetFieldFilter(Entities::RelationFields::ElementId, "shoe");
    EXPECT_TRUE(
        client.Ask(relations.PrepareGetRelationRequest(*element.RelationId, others)).empty());
    EXPECT_TRUE(
        client.Ask(relations.PrepareDeleteRelationElementRequest(*element.RelationId, "bike")));
    EXPECT_TRUE(client.Ask(relations.PrepareDeleteRelationElementRequest(
        *element.RelationId, Entities::RelationFields::RelationType, "Bikes"))); // gone already

    Entities::Account named;
    named.Fullname = "A. Rider";
    EXPECT_TRUE(client.Ask(
        Registry::AccountRequestFactory().PrepareUpdateAccountRequest(*account.Id, named)));
    EXPECT_EQ(client
                  .Ask(Registry::SessionRequestFactory().PrepareProbeSessionRequest(
                      *sessions.Session()->Id))
                  .AccountId,
              account.Id);
}

TEST_F(BackendAccounts, IdentitiesElsewhereOpenAnAccount) {
    LogIn(backend.NewPlayer());
    const auto identity = std::make_shared<MobileOAuthLoginData>(
        &OAuthProviders::Facebook, LocalBackend::APPLICATION, "7", (*backend).Sign("facebook/7"));
    AccountPersistenceManager links(OAuthProviders::Facebook,
                                    Registry::OAuthRequestFactory.Shared());
    client.Run(links.PersistAccount(identity));
    EXPECT_EQ(links.PersistError(), nullptr);
    const auto mine = NewCriteria<Criteria>();
    const auto found =
        client.Ask(Registry::OAuthRequestFactory().PrepareGetAuthenticationsRequest(mine));
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].Provider, &OAuthProviders::Facebook);

    LogIn(backend.NewPlayer());
    client.Run(links.PersistAccount(identity));
    EXPECT_TRUE(IsA<AccountMergeRequired>(links.PersistError()));
    identity->AutoCreateAccount = false;
    Registry::SessionProvider().SetLoginData(identity);
    client.Run(Registry::SessionProvider().CreateSession());
    EXPECT_EQ(Registry::SessionProvider().Session()->AccountId, found[0].AccountId);
    client.Run(links.DisableAccountPersistence());
    EXPECT_EQ(links.DisablePersistenceError(), nullptr);
    client.Run(Registry::SessionProvider().CreateSession());
    EXPECT_TRUE(IsA<UndefinedObjectException>(Registry::SessionProvider().SessionCreationError()));
}

// The player has chosen the guest's progress, so the identity leaves the account that it opened.
TEST_F(BackendAccounts, AMergeMovesTheIdentityToTheAccountThatStays) {
    struct Merger : UserManagedProgressMerger {
        using UserManagedProgressMerger::UserManagedProgressMerger;
        Task ApplyProgress() override { co_return; }
        Task FetchAccountProgress() override { co_return; }
    };
    const auto identity = std::make_shared<MobileOAuthLoginData>(
        &OAuthProviders::Facebook, LocalBackend::APPLICATION, "7", (*backend).Sign("facebook/7"));
    const LocalBackend::Player guest = backend.NewPlayer();
    auto& sessions = Registry::SessionProvider();
    sessions.SetLoginData(identity);
    client.Run(sessions.CreateSession());
    EXPECT_NE(sessions.Session()->AccountId, guest.account);

    Merger merger(Registry::SessionProvider.Shared(), Registry::OAuthRequestFactory.Shared(),
                  OAuthProviders::Facebook);
    client.Run(merger.Merge(identity));
    EXPECT_TRUE(IsA<ManualMergeRequired>(merger.MergeError()));
    const auto asGuest = std::make_shared<EmailPasswordLoginData>(guest.email, guest.password,
                                                                  LocalBackend::APPLICATION);
    client.Run(merger.ResumeMerging(identity, asGuest));
    EXPECT_EQ(merger.MergeError(), nullptr);
    EXPECT_EQ(sessions.Session()->AccountId, guest.account);
    sessions.SetLoginData(identity);
    client.Run(sessions.CreateSession());
    EXPECT_EQ(sessions.Session()->AccountId, guest.account);

    // From a guest's account the player just changes to the other; if the login there fails, he is
    // told.
    client.Sent().clear();
    client.Run(merger.ResumeMerging(asGuest, identity));
    EXPECT_EQ(merger.MergeError(), nullptr);
    EXPECT_EQ(client.Sent().size(), 2u);
    // An identity of another provider stays with its account.
    const auto other = std::make_shared<MobileOAuthLoginData>(
        &OAuthProviders::Custom, LocalBackend::APPLICATION, "8", (*backend).Sign("custom/8"));
    sessions.SetLoginData(other);
    client.Run(sessions.CreateSession());
    client.Run(merger.ResumeMerging(other, identity));
    EXPECT_EQ(merger.MergeError(), nullptr);
    EXPECT_EQ(sessions.Session()->AccountId, guest.account);
    const auto nobody =
        std::make_shared<EmailPasswordLoginData>("nobody", "x", LocalBackend::APPLICATION);
    for (const LoginDataPtr& source : {LoginDataPtr(asGuest), LoginDataPtr(identity)}) {
        client.Run(merger.ResumeMerging(source, nobody));
        EXPECT_TRUE(IsA<UndefinedObjectException>(merger.MergeError()));
        EXPECT_EQ(sessions.Session()->AccountId, guest.account); // as before
    }
}

TEST_F(BackendEconomy, ThingsAreBoughtUpgradedAndRefilled) {
    LogIn(backend.NewPlayer());
    BuyOrder order = BuyOrder::CreateItemBuyOrder();
    order.ProfileId = player.profile;
    order.PurchasableLabel = "TeamSlot_1";
    order.RequestedPrice = Price{{"C_SOFT", 100u}};
    const auto bought =
        client.Ask(Registry::ExchangeRequestFactory().PrepareBuyRequest(order, "order-1"));
    EXPECT_EQ(bought.Properties->PurchasableLabel, "TeamSlot_1");
    order.Quantity = 9;
    order.RequestedPrice = Price{{"C_SOFT", 900u}};
    EXPECT_TRUE(IsA<InsufficientFundsException>(
        client.Refusal(Registry::ExchangeRequestFactory().PrepareBuyRequest(order, "order-2"))));

    auto& upgrades = Registry::ItemUpgradeRequestFactory();
    UpgradeOrder training;
    training.ProfileId = player.profile;
    training.ItemLabel = "Training";
    training.UpgradePrice.emplace();
    training.UpgradePrice->DurationSeconds = 3600;
    training.UpgradePrice->Price = Price{{"C_SOFT", 50u}};
    training.UpgradePrice->BaseSpeedupPrice = Price{{"C_HARD", 2u}};
    const auto first = client.Ask(upgrades.PrepareStartUpgradeRequest(training, "upgrade-1"));
    EXPECT_EQ((first.EndDate - first.StartDate).TotalSeconds(), 3600);
    EXPECT_TRUE(
        IsA<NotFinishedException>(client.Refusal(upgrades.PrepareFinishUpgradeRequest(*first.Id))));
    const auto ongoing = NewCriteria<Criteria>();
    ongoing->SetFieldFilter(Entities::ItemUpgradeFields::ProfileId, player.profile);
    EXPECT_EQ(client.Ask(upgrades.PrepareGetOngoingItemUpgradesRequest(ongoing)).size(), 1u);
    backend.now = backend.now + TimeSpan::FromSeconds(3600);
    EXPECT_EQ(client.Ask(upgrades.PrepareFinishUpgradeRequest(*first.Id)).Properties->ProducedItem,
              "Training");
    const auto second = client.Ask(upgrades.PrepareStartUpgradeRequest(training, "upgrade-2"));
    const auto hurried =
        client.Ask(upgrades.PrepareSpeedupUpgradeRequest(*second.Id, Price{{"C_HARD", 50u}}));
    ASSERT_TRUE(hurried.Properties->SpeedupFee);
    EXPECT_EQ(backend.Owns(player, "C_HARD"),
              50 - std::int64_t(*hurried.Properties->SpeedupFee->Find("C_HARD")));

    auto& inventory = Registry::InventoryRequestFactory();
    EXPECT_EQ(
        *client.Ask(inventory.PrepareGetInventoryRequest(player.profile)).Items->Find("Training"),
        2u);
    const auto refreshed =
        client.Ask(inventory.PrepareRefreshInventoryRequest(player.profile, {"Energy"}));
    EXPECT_TRUE(refreshed.Items);
    EXPECT_EQ(*client.Ask(AddCoins(7, "gift")).Items->Find("C_SOFT"), 307u);

    const auto bill =
        client.Ask(Registry::PurchaseHistoryRequestFactory().PrepareGetPlayersTransactionsRequest(
            player.profile));
    ASSERT_EQ(bill.size(), 1u);
    EXPECT_EQ(*bill[0].Properties->RequestedPrice->Find("C_SOFT"), 100u);
    client.Ask(
        Registry::RefillAndProducerStatusRequestFactory().PrepareGetPlayersTransactionsRequest(
            player.profile));
}

TEST_F(BackendEconomy, AChestOfThePlatformsStoreIsPaidOnce) {
    LogIn(backend.NewPlayer());
    const auto all =
        client.Ask(Registry::IAPPackageResourceRequestFactory().PrepareGetResourcesRequest(
            NewCriteria<ResourceCriteria>()));
    ASSERT_FALSE(all.empty()); // the chest comes first
    auto& store = Registry::IAPGoogleRequestFactory();
    const auto started = client.Ask(store.PrepareStartRequest(player.profile, *all[0].Id));
    EXPECT_EQ(started.Status, "started");
    const std::string receipt = "order1." + (*backend).Sign("kwy.chest/order1");
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(
            client.Ask(store.PreparePurchaseRequest(*started.Id, "kwy.chest", receipt, "4,99 EUR"))
                .Status,
            "completed");
    EXPECT_EQ(backend.Owns(player, "C_HARD"), 90);
}

TEST_F(BackendCommunity, BoardsLeaguesClansAndMessagesAnswerTyped) {
    const LocalBackend::Player other = backend.NewPlayer();
    LogIn(backend.NewPlayer());
    const auto board = client.Ask(
        Registry::LeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest("Highest"));
    auto& scores = Registry::ScoreRequestFactory();
    client.Ask(scores.PrepareSubmitScoreRequest(*board.Id, player.profile, 40));
    EXPECT_EQ(client.Ask(scores.PrepareGetScoreRequest(*board.Id, player.profile)).Value, 40);
    ScoreFilteringParameters best;
    best.LeaderboardId = board.Id;
    best.Limit = 10;
    best.WithProfileData = std::vector<std::string>{"name"};
    EXPECT_EQ(client.Ask(scores.PrepareGetScoresRequest(best)).at(0).Rank, 1);
    EXPECT_TRUE(IsA<UndefinedObjectException>(client.Refusal(
        Registry::ScheduledLeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest(
            "None"))));

    Entities::Profile rated;
    rated.Properties = ParseJson(R"({"LeagueLevel": 250})");
    client.Ask(
        Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(player.profile, rated));
    auto& leagues = Registry::LeaguesRequestFactory();
    EXPECT_GT(*client.Ask(leagues.PrepareGetLeagueLeaderboardRequest()).Expires, backend.now);
    EXPECT_EQ(client.Ask(leagues.PrepareGetLeaguesConfigurationRequest())
                  .Content->Leagues->at(0)
                  .MinRating,
              200);
    EXPECT_EQ(client.Ask(leagues.PrepareGetCurrentLeagueRequest(player.profile)).Name, "first");
    EXPECT_EQ(client.Ask(leagues.PrepareSubmitScoreChangeRequest(player.profile, -20)).Value, 230);
    EXPECT_FALSE(client.Ask(leagues.PrepareGetScoresRequest(player.profile)).empty());

    auto& clans = Registry::ClanRequestFactory();
    const auto clan = client.Ask(
        clans.PrepareCreateClanRequest({player.profile, "Les Équipiers", "tag1", "Hello", true}));
    EXPECT_EQ(client.Ask(clans.PrepareGetProfileClansRequest(player.profile)).at(0).Id, clan.Id);
    const auto search = NewCriteria<Criteria>();
    search->SetFieldSearch(Entities::ClanFields::Name, "équipiers");
    EXPECT_EQ(client.Ask(clans.PrepareGetClansRequest(search)).size(), 1u);
    auto& clanBoards = Registry::ClanLeaderboardRequestFactory();
    client.Ask(clanBoards.PrepareGetClanScoresRequest(10, 0, {}));
    EXPECT_TRUE(client.Ask(clanBoards.PrepareGetClanLeaderboardsConfigurationRequest()).IsEnabled);

    auto& messages = Registry::MessageRequestFactory();
    MessageCreation note;
    note.SenderProfileId = player.profile;
    note.Destination = player.profile;
    note.Body = "Bonjour à tous";
    const auto sent = client.Ask(messages.PrepareSendMessageRequest(note));
    const auto mine = NewCriteria<Criteria>();
    mine->SetFieldFilter(Entities::MessageFields::Destination, player.profile);
    EXPECT_EQ(client.Ask(messages.PrepareGetIncomingMessagesRequest(mine)).at(0).Body, note.Body);
    EXPECT_TRUE(client.Ask(
        Registry::InventoryRequestFactory().PrepareClaimRewardRequest(*sent.Id, player.profile)));
    EXPECT_TRUE(client.Ask(messages.PrepareDeleteMessageRequest(*sent.Id)));

    const LocalBackend::Player founder = player;
    LogIn(other);
    EXPECT_TRUE(client.Ask(clans.PrepareJoinClanRequest(*clan.Id, other.profile)));
    EXPECT_EQ(client.Ask(clans.PrepareGetClanMembersRequest(*clan.Id)).size(), 2u);
    EXPECT_TRUE(client.Ask(clans.PrepareLeaveClanRequest(*clan.Id, other.profile)));
    EXPECT_TRUE(client.Ask(clans.PrepareJoinClanRequest(*clan.Id, other.profile)));
    LogIn(founder);
    EXPECT_TRUE(
        client.Ask(clans.PrepareChangeOwnerRequest(*clan.Id, founder.profile, other.profile)));
    EXPECT_TRUE(client.Ask(clans.PrepareRemoveClanMemberRequest(*clan.Id, founder.profile)));
}

TEST_F(BackendCommunity, FilesVersionAndTimeNeedNoSession) {
    const auto file = client.Ask(
        Registry::FileResourceRequestFactory().PrepareGetResourceByLabelRequest("table"));
    EXPECT_EQ(file.Version, 7u);
    auto& downloads = Registry::ExternalDownloadRequestFactory();
    EXPECT_EQ(client.Ask(downloads.PrepareDownloadTextRequest(*file.Path)), "[]");
    EXPECT_EQ(client.Ask(downloads.PrepareDownloadBinaryRequest(*file.Path)), "[]");
    EXPECT_TRUE(IsA<HttpException>(
        client.Refusal(downloads.PrepareDownloadTextRequest(*file.Path + "/nowhere"))));
    EXPECT_TRUE(client.Ask(Registry::UtilsRequestFactory().PrepareGetVersionRequest()).Version);
    const DateTime time = client.Ask(Registry::UtilsRequestFactory().PrepareGetServerTimeRequest());
    EXPECT_LT(std::abs((time - backend.now).TotalSeconds()), 1);
}

// Each fault, and what happens to a gift of one coin: how often it is sent, what the caller hears,
// and what the player owns in the end.
TEST_F(BackendFaults, EachEndsInARetryOrATypedError) {
    struct Case {
        FaultKind kind;
        int calls;
        int sends, coins;
        bool (*isExpected)(const ErrorPtr&);
    };
    const auto fine = [](const ErrorPtr& error) { return !error; };
    const Case CASES[] = {
        {FaultKind::REQUEST_LOST, 1, 2, 1, fine},
        {FaultKind::ANSWER_LOST, 1, 2, 1, fine},
        {FaultKind::ANSWER_LOST, 9, 6, 1, IsA<ServerUnreachableException>},
        {FaultKind::REPEAT, 1, 1, 1, fine},
        {FaultKind::BUSY, 2, 3, 1, fine},
        {FaultKind::BUSY, 9, 6, 0, IsA<ServerIsBusyException>},
        {FaultKind::HTML_PAGE, 9, 6, 0, IsA<ProtocolBrokenException>},
        {FaultKind::SESSIONS_ENDED, 1, 2, 1, fine},
        {FaultKind::ACCEPTED, 1, 1, 1, fine},
    };
    LogIn(backend.NewPlayer());
    int number = 0;
    for (const Case& c : CASES) {
        SCOPED_TRACE("fault " + std::to_string(int(c.kind)) + ", " + std::to_string(c.calls) +
                     " times");
        const std::int64_t before = Coins();
        client.Sent().clear();
        (*backend).AddFault({c.kind, c.calls, "/inventory/modify"});
        const auto gift = AddCoins(1, "gift-" + std::to_string(++number));
        const ErrorPtr error = client.Refusal(gift);
        EXPECT_TRUE(c.isExpected(error)) << (error ? error->FullText() : "no error");
        EXPECT_EQ(std::count(client.Sent().begin(), client.Sent().end(), "POST /inventory/modify"),
                  c.sends);
        (*backend).ClearFaults();
        player.session = backend.LogIn(player);
        EXPECT_EQ(Coins() - before, c.coins);
    }
}

TEST_F(BackendFaults, AnAbortedRequestIsNotSentAgain) {
    LogIn(backend.NewPlayer());
    (*backend).AddFault({FaultKind::BUSY, 9, "/inventory/modify"});
    const auto gift = AddCoins(1, "gift");
    TaskHandle handle;
    client.Sent().clear();
    App::Current().Runner().Start(handle, gift->Send());
    for (int i = 0; i < 8; ++i)
        client.Frame(0.1);
    gift->Abort();
    for (int i = 0; i < 100; ++i)
        client.Frame(0.1);
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_TRUE(IsA<RequestAbortedException>(gift->Error()));
    EXPECT_EQ(client.Sent().size(), 1u);
}

TEST_F(BackendFaults, AMaintenanceWindowShows) {
    (*backend).SetMaintenance(backend.now, backend.now + TimeSpan::FromSeconds(600));
    auto& maintenance = Registry::ServerMaintenance();
    client.Run(maintenance.GetInfo());
    ASSERT_TRUE(maintenance.Info()) << maintenance.Error()->FullText();
    EXPECT_TRUE(maintenance.Info()->IsMaintenanceInProgress(backend.now));
    EXPECT_FALSE(
        maintenance.Info()->IsMaintenanceInProgress(backend.now + TimeSpan::FromSeconds(700)));
}

// Errors go into logs and to analytics.
TEST_F(BackendFaults, SecretsStandInNoErrorText) {
    LogIn(backend.NewPlayer());
    const std::string secrets[] = {player.password, *Registry::SessionProvider().Session()->Id};
    for (const FaultKind kind : {FaultKind::HTML_PAGE, FaultKind::BUSY}) {
        (*backend).AddFault({kind, 99});
        client.Run(Registry::SessionProvider().CreateSession());
        const ErrorPtr errors[] = {Registry::SessionProvider().SessionCreationError(),
                                   client.Refusal(AddCoins(1, "gift"))};
        (*backend).ClearFaults();
        for (const ErrorPtr& error : errors) {
            ASSERT_NE(error, nullptr);
            for (const std::string& secret : secrets)
                EXPECT_EQ(error->FullText().find(secret), std::string::npos) << error->FullText();
        }
        LogIn(player);
    }
}

} // namespace Larkvane::Orbitune::Services
