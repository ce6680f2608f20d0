// Reads any answer of the backend. The first byte chooses: answers to a request, an entity, the
// start-up pack, or a text that travels in a query.
#include "app/startup/BackendPlace.h"
#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Clan.h"
#include "backend/model/Errors.h"
#include "backend/model/LoginData.h"
#include "backend/model/Message.h"
#include "backend/model/Parties.h"
#include "backend/model/Profile.h"
#include "backend/model/Relation.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"
#include "backend/model/Transactions.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "localbackend/Query.h"

#include <deque>
#include <map>

using namespace Kwy;
using namespace Larkvane::Orbitune;
using namespace Larkvane::Orbitune::Entities;
using Services::Registry;

constexpr const char* KEY = "0123456789abcdef0123456789abcdef";
constexpr const char* SECRET = "5e55105e55105e55105e55105e551055";

// Each request gets the next answer: "STATUS LOCATION BODY", "-" for no location. Later ones get
// none.
class Wire : public Http {
public:
    std::deque<std::string> answers;

    std::shared_ptr<HttpExchange> Send(HttpRequest) override {
        const auto exchange = std::make_shared<Exchange>();
        underWay.push_back(exchange);
        if (answers.empty())
            return exchange;
        const std::string line = answers.front();
        answers.pop_front();
        const std::size_t first = std::min(line.find(' '), line.size());
        const std::size_t second = std::min(line.find(' ', first + 1), line.size());
        exchange->status = TryParseInt(line.substr(0, first)).value_or(200) % 1000;
        const std::string location =
            line.substr(std::min(first + 1, line.size()), second - std::min(first + 1, second));
        if (location != "-")
            exchange->headers.emplace_back("Location", location);
        exchange->bytes = line.substr(std::min(second + 1, line.size()));
        return exchange;
    }
    void RunFrame() override {
        for (const auto& exchange : std::exchange(underWay, {}))
            exchange->arrived = true;
    }

private:
    struct Exchange : HttpExchange {
        bool IsFinished() const override { return arrived; }
        void Abort() override { arrived = true; }
        float Progress() const override { return 0; }
        bool arrived = false;
    };
    std::vector<std::shared_ptr<Exchange>> underWay;
};

struct Game {
    Game() {
        phone->http = wire;
        ConfigureBackendClient({"https://backend.example.com", KEY, "https://files.example.com/"},
                               "/tmp");
        for (const auto* wait :
             {&Registry::MinTimeSecondsBetweenRetries, &Registry::MaxTimeSecondsBetweenRetries,
              &Registry::MinTimeSecondsBetweenAsyncPools,
              &Registry::MaxTimeSecondsBetweenAsyncPools})
            wait->Set(0);
        Registry::MaxAsyncPoolRequests.Set(4);
    }

    void Run(Task task) {
        constexpr int PATIENCE = 2'000'000; // frames; unpacking has a thread of its own
        TaskHandle handle;
        app.Runner().Start(handle, std::move(task));
        for (int frame = 0; handle.IsRunning(); ++frame) {
            ASSERT(frame < PATIENCE, "a request never ends");
            app.Frame(1);
        }
    }

    template <typename T>
    void Ask(const RequestPtr<T>& request) {
        Run(request->Send());
        ASSERT(request->IsFinished(), "a request threw instead of failing");
        if (!request->Error())
            return;
        ASSERT(!request->Error()->Message().empty(), "an error without a sentence");
        ASSERT(request->Error()->FullText().find(SECRET) == std::string::npos, "a secret leaked");
    }

    std::shared_ptr<SilentPhone> phone = std::make_shared<SilentPhone>();
    std::shared_ptr<Wire> wire = std::make_shared<Wire>();
    App app{App::Options{{64, 64}, nullptr, phone, 1}};
    RunScope scope{app.OwnRun()};
};

static void ReadAnswers(Game& game, char request, std::string_view lines) {
    game.wire->answers = {std::string("201 - {\"id\": \"") + SECRET + "\"}"};
    Registry::SessionProvider().SetLoginData(
        std::make_shared<EmailPasswordLoginData>("a@example.com", "password of a guest", KEY));
    game.Run(Registry::SessionProvider().CreateSession());
    for (std::string& line : Split(lines, '\n'))
        game.wire->answers.push_back(std::move(line));
    switch (request) {
    case 'a':
        return game.Ask(Registry::AccountRequestFactory().PrepareCreateRandomAccountRequest());
    case 'c':
        return game.Ask(
            Registry::ClanRequestFactory().PrepareCreateClanRequest({"p", "n", "t", "d"}));
    case 'd':
        return game.Ask(Registry::MessageRequestFactory().PrepareDeleteMessageRequest("m"));
    case 'i':
        return game.Ask(Registry::InventoryRequestFactory().PrepareGetInventoryRequest("p"));
    case 'l':
        return game.Ask(Registry::ProfileRequestFactory().PrepareGetProfilesRequest("a"));
    case 'r':
        return game.Ask(Registry::ClanLeaderboardRequestFactory()
                            .PrepareGetClanLeaderboardsConfigurationRequest());
    case 's':
        return game.Run(Registry::SessionProvider().CreateSession());
    case 't':
        return game.Ask(Registry::UtilsRequestFactory().PrepareGetServerTimeRequest());
    case 'v':
        return game.Ask(Registry::UtilsRequestFactory().PrepareGetVersionRequest());
    default:
        return game.Ask(Registry::ProfileRequestFactory().PrepareGetProfileRequest("p"));
    }
}

template <typename T>
static void ReadAndWrite(const Value& dictionary) {
    const std::string written = WriteJson(Fields::Read<T>(dictionary).ToDictionary());
    ASSERT(WriteJson(Fields::Read<T>(ParseJson(written)).ToDictionary()) == written,
           "an entity changes when it is written");
}

static void ReadEntity(std::size_t kind, std::string_view json) {
    constexpr void (*READERS[])(const Value&) = {ReadAndWrite<Account>,
                                                 ReadAndWrite<AccountOAuth>,
                                                 ReadAndWrite<Achievement>,
                                                 ReadAndWrite<AchievementProgress>,
                                                 ReadAndWrite<BuyTransaction>,
                                                 ReadAndWrite<Clan>,
                                                 ReadAndWrite<ClanMember>,
                                                 ReadAndWrite<ClaimedAchievementRewardsTransaction>,
                                                 ReadAndWrite<CustomResource>,
                                                 ReadAndWrite<GachaConfig>,
                                                 ReadAndWrite<Inventory>,
                                                 ReadAndWrite<Item>,
                                                 ReadAndWrite<ItemPackage>,
                                                 ReadAndWrite<ItemUpgradeTransaction>,
                                                 ReadAndWrite<JSONSchema>,
                                                 ReadAndWrite<LeaguesConfiguration>,
                                                 ReadAndWrite<Message>,
                                                 ReadAndWrite<PartyConfiguration>,
                                                 ReadAndWrite<PeriodicRewardConfiguration>,
                                                 ReadAndWrite<PlayerLeagueInfo>,
                                                 ReadAndWrite<Profile>,
                                                 ReadAndWrite<PromotionPackage>,
                                                 ReadAndWrite<RefillAndProducersStatusTransaction>,
                                                 ReadAndWrite<Relation>,
                                                 ReadAndWrite<ScheduledLeaderboard>,
                                                 ReadAndWrite<Score>,
                                                 ReadAndWrite<Entities::Setting>,
                                                 ReadAndWrite<SpinResultEntity>,
                                                 ReadAndWrite<TournamentsConfiguration>};
    const Value dictionary = ParseJson(json);
    READERS[kind % std::size(READERS)](dictionary);
    EntityFactories::FileHandlerFactory("https").FromDictionary(dictionary);
}

// Each line "NAME JSON" is an entry.
static void ReadPack(Game& game, std::string_view lines) {
    std::map<std::string, std::string> entries;
    for (const std::string& line : Split(lines, '\n')) {
        const std::size_t blank = std::min(line.find(' '), line.size());
        if (IsPlainFileName(line.substr(0, blank)) && IsUtf8(line))
            entries[line.substr(0, blank)] = line.substr(blank);
    }
    Larkvane::Resources::ResourcesInitializer catalogue(
        Registry::FileResourceRequestFactory.Shared(),
        Registry::ExternalDownloadRequestFactory.Shared(), Registry::ProtocolSerializer.Shared(),
        "https", Registry::FileStore.Shared());
    game.Run(catalogue.InitializeFromZip(MakeZip({entries.begin(), entries.end()})));
    ASSERT(catalogue.IsFinished(), "the pack threw instead of failing");
}

// Both ends must mean the same, whatever a player types.
static void SendText(const std::string& text) {
    Criteria criteria;
    criteria.SetPropertyFilter("first", text, &FilterOperators::Equals);
    criteria.Parameters["second"] = text;
    criteria.Limit = 7;
    const std::string query = Services::QueryStringFactory().FromCriteria(criteria);
    const LocalBackend::Query read(query);
    ASSERT(read.Wanted("first") == std::vector{text}, "a filter arrives differently");
    ASSERT(read.Others().size() == 1 && read.Others()[0].second == text,
           "a parameter arrives differently");
    ASSERT(read.Limit() == 7, "a text has changed another parameter");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static Game game;
    if (size < 2)
        return 0;
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 2, size - 2);
    try {
        switch (data[0]) {
        case 'a':
            ReadAnswers(game, char(data[1]), bytes);
            break;
        case 'e':
            ReadEntity(data[1] - std::size_t('A'), bytes);
            break;
        case 'p':
            ReadPack(game, bytes);
            break;
        case 'q':
            SendText(std::string(bytes));
            break;
        }
    } catch (const TypeError&) { // the only errors that a reader may throw for an entity
    } catch (const FormatError&) {
    } catch (const ArgumentError&) {
    } catch (const OverflowError&) {
    } catch (const MissingKeyError&) {
    } catch (const ProtocolBrokenException&) {
    }
    return 0;
}
