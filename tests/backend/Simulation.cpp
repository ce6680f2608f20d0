#include "backend/Simulation.h"

#include "backend/SimulatedBackend.h"
#include "backend/TestClient.h"
#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Boards.h"
#include "backend/model/Errors.h"
#include "backend/model/LoginData.h"
#include "backend/model/Message.h"
#include "backend/model/Profile.h"
#include "backend/model/Resources.h"
#include "backend/model/Transactions.h"
#include "base/Clock.h"
#include "base/Ids.h"
#include "base/Random.h"

#include <fmt/format.h>

#include <optional>
#include <set>

namespace Kwy {

using namespace Larkvane::Orbitune;
using namespace Larkvane::Orbitune::Services;
using Entities::ItemsCollection;

namespace {

constexpr int PLAYERS = 2, PHONES = 3, ROUNDS = 3, STEPS_A_ROUND = 12;
constexpr int MOST_BEFORE_A_LATE_ONE = 10; // requests
constexpr double FRAME = 0.25;
constexpr int GIFT = 60, SLOT_PRICE = 100, TRAINING_PRICE = 50, CHEST = 40, SEASON_REWARD = 7;
constexpr int SNACK = 7; // divides no other amount of coins
constexpr int FIRST_COINS = 500, FIRST_CASH = 50;
constexpr const char* BOARD = "Highest";

// How often something took effect: surely, and perhaps, where the phone never got an answer.
struct Tally {
    int sure = 0, maybe = 0;
    bool Allows(std::int64_t count) const { return sure <= count && count <= sure + maybe; }
};

// A value that one phone writes again and again: in the end it is one of these.
struct LastWrites {
    std::vector<int> possible = {0};
    bool Allow(std::int64_t value) const {
        return std::find(possible.begin(), possible.end(), value) != possible.end();
    }
};

// The best score counts, in whatever order they arrive.
struct BestScore {
    int sure = 0;
    std::vector<int> maybe;
    bool Allows(std::int64_t value) const {
        return value == sure ||
               (value > sure && std::find(maybe.begin(), maybe.end(), value) != maybe.end());
    }
};

struct Player {
    LocalBackend::Player account;
    Tally slots, gifts, snacks, sales, trainings, chests;
    BestScore score;
    std::set<std::string> rewards; // that somebody has tried to claim
};

struct Phone {
    int number = 0, player = 0;
    std::unique_ptr<TestClient> client;
    TaskHandle action;
    LastWrites saved;
    int saves = 0;
};

class Simulation : SimulatedBackend {
public:
    explicit Simulation(std::uint64_t seed) : SimulatedBackend("simulation", seed) {
        for (Player& player : players)
            player.account = NewPlayer(R"({"LeagueLevel": 5000})");
        for (int i = 0; i < PHONES; ++i) {
            phones[i].number = i;
            phones[i].player = i % PLAYERS;
            Restart(phones[i]);
        }
    }

    std::string Run() {
        for (int round = 0; round < ROUNDS; ++round) {
            log.clear();
            Play();
            Settle();
            for (Phone& phone : phones)
                if (const std::string difference = Compare(phone); !difference.empty())
                    return difference + "\n" + Steps();
            // Overnight sessions end, trainings too, and sometimes a season.
            now = now + TimeSpan::FromHours(random.Between(1, 200));
            areAnyLate = false;
        }
        return "";
    }

    using SimulatedBackend::Steps;

private:
    // --- The phones

    void Restart(Phone& phone) {
        phone.client.reset(); // whatever it was doing is cut off
        phone.client = std::make_unique<TestClient>(
            [this](const LocalBackend::Request& request) { return Answer(request); });
        const RunScope scope(phone.client->run);
        DeviceClock::SetSource([this] { return now; });
        SeedRun(random.Bits());
        const LocalBackend::Player& account = players[phone.player].account;
        Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
            account.email, account.password, LocalBackend::APPLICATION));
        phone.action = {};
    }

    void Frame() {
        now = now + TimeSpan::FromSeconds(FRAME);
        for (Phone& phone : phones)
            phone.client->Frame(FRAME);
    }

    void Play() {
        for (int left = STEPS_A_ROUND * PHONES; left > 0;) {
            AddTrouble();
            for (Phone& phone : phones) {
                if (phone.action.IsRunning()) {
                    if (random.Chance(0.003)) {
                        Note(fmt::format("phone {} dies", phone.number));
                        Restart(phone);
                    }
                } else if (random.Chance(0.3)) {
                    // Most deaths come in the middle of what a phone has just begun.
                    if (random.Chance(0.1))
                        DieInTheNextOrder();
                    Start(phone, ChooseAction(phone));
                    --left;
                }
            }
            Frame();
        }
    }

    void Start(Phone& phone, Task action) {
        const RunScope scope(phone.client->run);
        App::Current().Runner().Start(phone.action, std::move(action));
    }

    Task ChooseAction(Phone& phone) {
        const RunScope scope(phone.client->run);
        switch (random.Between(0, 12)) {
        case 0:
        case 1:
            return Buy(phone);
        case 2:
            return TakeGift(phone);
        case 3:
            return Sell(phone);
        case 4:
            return StartTraining(phone);
        case 5:
        case 6:
            return EndTraining(phone);
        case 7:
            return OpenChest(phone);
        case 8:
            return ClaimReward(phone);
        case 9:
            return EatSnack(phone);
        case 10:
            return SubmitScore(phone);
        case 11:
            return ChangeLeagueScore(phone);
        default:
            return Save(phone);
        }
    }

    // Sends one order. It counts as possible while it is on its way, and for good if its phone dies
    // or never hears how it ended.
    template <typename T>
    Task Order(Phone& phone, const char* what, Tally& tally, RequestPtr<T> request) {
        const int number = ++steps;
        Note(fmt::format("{}: phone {} wants to {}", number, phone.number, what));
        ++tally.maybe;
        co_await request->Send();
        const ErrorPtr error = request->Error();
        if (!error) {
            --tally.maybe;
            ++tally.sure;
        } else if (IsRefusal(error) && !areAnyLate) { // else a late copy may take effect
            --tally.maybe;
        }
        Note(fmt::format("{}: {}", number, error ? error->Message() : "done"));
    }

    // Whether the backend has refused, and not just failed to answer.
    bool IsRefusal(const ErrorPtr& error) {
        if (IsA<InsufficientFundsException>(error) || IsA<NotFinishedException>(error) ||
            IsA<InvalidPriceException>(error))
            return true;
        // If the backend dies, a postponed answer is lost, with the address to fetch it from.
        const bool isTrouble =
            IsA<UndefinedObjectException>(error) || IsA<ServerUnreachableException>(error) ||
            IsA<ServerIsBusyException>(error) || IsA<IllegalSessionException>(error) ||
            IsA<ProtocolBrokenException>(error);
        if (!isTrouble && unexpected.empty())
            unexpected = "an honest order was refused: " + error->FullText();
        return false;
    }

    std::string NewId() { return fmt::format("order-{}", ++orders); }

    Task Buy(Phone& phone) {
        BuyOrder order = BuyOrder::CreateItemBuyOrder();
        order.ProfileId = Of(phone).account.profile;
        order.PurchasableLabel = "TeamSlot_1";
        order.RequestedPrice = Entities::Price{{"C_SOFT", SLOT_PRICE}};
        return Order(phone, "buy a slot", Of(phone).slots,
                     Registry::ExchangeRequestFactory().PrepareBuyRequest(order, NewId()));
    }

    Task Modify(Phone& phone, const char* what, Tally& tally, std::optional<ItemsCollection> add,
                std::optional<ItemsCollection> remove) {
        ModificationOrder order;
        order.ProfileId = Of(phone).account.profile;
        order.IdempotencyId = NewId();
        order.ToAdd = std::move(add);
        order.ToRemove = std::move(remove);
        return Order(phone, what, tally,
                     Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(order));
    }
    Task TakeGift(Phone& phone) {
        return Modify(phone, "take a gift", Of(phone).gifts,
                      ItemsCollection{{"C_SOFT", GIFT}, {"Gift", 1}}, {});
    }
    Task Sell(Phone& phone) {
        return Modify(phone, "sell a slot", Of(phone).sales, ItemsCollection{{"Sale", 1}},
                      ItemsCollection{{"TeamSlot_1", 1}});
    }

    Task EatSnack(Phone& phone) {
        return Modify(phone, "eat a snack", Of(phone).snacks, {},
                      ItemsCollection{{"C_SOFT", SNACK}});
    }

    Task SubmitScore(Phone& phone) {
        BestScore& best = Of(phone).score;
        const int value = random.Between(1, 1000);
        const auto board =
            Registry::LeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest(BOARD);
        co_await board->Send();
        if (board->Error())
            co_return;
        best.maybe.push_back(value);
        Tally once;
        co_await Order(phone, "submit a score", once,
                       Registry::ScoreRequestFactory().PrepareSubmitScoreRequest(
                           *board->Result().Id, Of(phone).account.profile, value));
        if (once.sure)
            best.sure = std::max(best.sure, value);
    }

    // A change that arrives twice counts twice, until the profile says the rating itself.
    Task ChangeLeagueScore(Phone& phone) {
        Tally either;
        co_await Order(phone, "win fans", either,
                       Registry::LeaguesRequestFactory().PrepareSubmitScoreChangeRequest(
                           Of(phone).account.profile, random.Between(-50, 50)));
    }

    Task StartTraining(Phone& phone) {
        UpgradeOrder order;
        order.ProfileId = Of(phone).account.profile;
        order.ItemLabel = "Training";
        order.UpgradePrice.emplace();
        order.UpgradePrice->DurationSeconds = 3600;
        order.UpgradePrice->Price = Entities::Price{{"C_SOFT", TRAINING_PRICE}};
        order.UpgradePrice->BaseSpeedupPrice = Entities::Price{{"C_HARD", 2}};
        return Order(
            phone, "train", Of(phone).trainings,
            Registry::ItemUpgradeRequestFactory().PrepareStartUpgradeRequest(order, NewId()));
    }

    Task EndTraining(Phone& phone) {
        auto& upgrades = Registry::ItemUpgradeRequestFactory();
        const auto list = upgrades.PrepareGetOngoingItemUpgradesRequest(OwnOnly(phone));
        co_await list->Send();
        if (list->Error() || list->Result().empty())
            co_return;
        const std::string id = *list->Result()[random.Index(list->Result().size())].Id;
        // Two phones may end the same one; the second gets the first one's result.
        const auto request =
            random.Chance(0.5)
                ? upgrades.PrepareFinishUpgradeRequest(id)
                : upgrades.PrepareSpeedupUpgradeRequest(id, Entities::Price{{"C_HARD", 50}});
        Tally either; // counted by the backend's own list
        co_await Order(phone, "end a training", either, request);
    }

    Task OpenChest(Phone& phone) {
        auto& store = Registry::IAPGoogleRequestFactory();
        const auto packages =
            Registry::IAPPackageResourceRequestFactory().PrepareGetResourcesRequest(
                std::make_shared<ResourceCriteria>());
        co_await packages->Send();
        if (packages->Error())
            co_return;
        const auto start =
            store.PrepareStartRequest(Of(phone).account.profile, *packages->Result().at(0).Id);
        co_await start->Send();
        if (start->Error())
            co_return;
        if (!backend)
            co_return;
        const std::string paid = NewId();
        co_await Order(phone, "open a chest", Of(phone).chests,
                       store.PreparePurchaseRequest(*start->Result().Id, "kwy.chest",
                                                    paid + "." + backend->Sign("kwy.chest/" + paid),
                                                    "4,99 EUR"));
    }

    // Claims the reward for a place in an earlier season, if there is one.
    Task ClaimReward(Phone& phone) {
        const std::string profile = Of(phone).account.profile;
        const auto league =
            Registry::LeaguesRequestFactory().PrepareGetCurrentLeagueRequest(profile);
        co_await league->Send();
        const auto rewards = std::make_shared<Criteria>();
        rewards->SetPropertyFilter("type", "league_reward");
        const auto list =
            Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(rewards);
        co_await list->Send();
        if (list->Error() || list->Result().empty())
            co_return;
        const std::string id = *list->Result()[random.Index(list->Result().size())].Id;
        Of(phone).rewards.insert(id);
        Tally either; // a claimed one may be claimed again, and gives nothing more
        co_await Order(phone, "claim a reward", either,
                       Registry::InventoryRequestFactory().PrepareClaimRewardRequest(id, profile));
    }

    Task Save(Phone& phone) {
        const int value = ++phone.saves;
        Entities::Profile change;
        change.Properties = LocalBackend::Object({{fmt::format("Phone{}", phone.number), value}});
        phone.saved.possible.push_back(value);
        Tally once;
        const auto request = Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(
            Of(phone).account.profile, change);
        request->Handler()->RequestHeaders[HttpConstants::IdempotencyHeader] =
            std::to_string(now.ticks); // or an older one that arrives late would win
        co_await Order(phone, "save", once, request);
        if (once.sure)
            phone.saved.possible = {value};
    }

    // --- The ledger

    // All troubles end, and all requests under way finish.
    void Settle() {
        Mend();
        const auto isBusy = [](const Phone& phone) { return phone.action.IsRunning(); };
        while (std::any_of(std::begin(phones), std::end(phones), isBusy))
            Frame();
        const RunScope scope(phones[0].client->run);
        for (int i = 0; i < MOST_BEFORE_A_LATE_ONE; ++i) // late requests arrive now, not tomorrow
            ScoreOn(phones[0], BOARD);
    }

    template <typename T>
    T Read(Phone& phone, const RequestPtr<T>& request) {
        Start(phone, request->Send());
        while (phone.action.IsRunning())
            Frame();
        if (request->Error())
            throw std::runtime_error("a quiet backend refuses: " + request->Error()->FullText());
        return request->Result();
    }

    std::string Compare(Phone& phone) {
        const RunScope scope(phone.client->run);
        Player& player = Of(phone);
        const std::string& profile = player.account.profile;
        // A player who does not know whether he has his reward asks for it again.
        for (const std::string& id : player.rewards)
            Read(phone, Registry::InventoryRequestFactory().PrepareClaimRewardRequest(id, profile));
        const ItemsCollection items =
            Read(phone, Registry::InventoryRequestFactory().PrepareGetInventoryRequest(profile))
                .Items.value();
        const auto owned = [&](const char* label) -> std::int64_t {
            const auto* count = items.Find(label);
            return count ? *count : 0;
        };
        const std::int64_t ongoing =
            Read(phone, Registry::ItemUpgradeRequestFactory().PrepareGetOngoingItemUpgradesRequest(
                            OwnOnly(phone)))
                .size();
        std::int64_t fees = 0, ended = 0;
        for (const auto& transaction :
             Read(phone,
                  Registry::ItemUpgradeHistoryRequestFactory().PrepareGetPlayersTransactionsRequest(
                      profile))) {
            ++ended;
            if (transaction.Properties && transaction.Properties->SpeedupFee)
                if (const auto* fee = transaction.Properties->SpeedupFee->Find("C_HARD"))
                    fees += *fee;
        }
        const Entities::Profile saved =
            Read(phone, Registry::ProfileRequestFactory().PrepareGetProfileRequest(profile));
        const std::int64_t score = ScoreOn(phone, BOARD);
        const int rating = random.Between(2000, 8000);
        const std::int64_t rated = RatingAfterUpdate(phone, rating);

        std::string difference = unexpected;
        const auto expect = [&](bool holds, const std::string& sentence) {
            if (!holds && difference.empty())
                difference = fmt::format("player {}: {}", phone.player, sentence);
        };
        const auto count = [&](const char* what, std::int64_t is, Tally& tally) {
            expect(tally.Allows(is), fmt::format("{} {}, not {} to {}", is, what, tally.sure,
                                                 tally.sure + tally.maybe));
            tally = {int(is), 0};
        };
        const std::int64_t sales = owned("Sale"), slots = owned("TeamSlot_1") + sales,
                           gifts = owned("Gift"), trainings = owned("Training") + ongoing;
        count("gifts taken", gifts, player.gifts);
        count("slots bought", slots, player.slots);
        count("slots sold", sales, player.sales);
        count("trainings paid", trainings, player.trainings);
        expect(owned("Training") == ended,
               fmt::format("{} trainings came of {} that ended", owned("Training"), ended));
        const std::int64_t coins =
            FIRST_COINS + gifts * GIFT - slots * SLOT_PRICE - trainings * TRAINING_PRICE;
        expect((coins - owned("C_SOFT")) % SNACK == 0,
               fmt::format("{} coins, not {} without snacks", owned("C_SOFT"), coins));
        count("snacks paid", (coins - owned("C_SOFT")) / SNACK, player.snacks);
        expect(player.score.Allows(score), fmt::format("{} is no score of {}", score, BOARD));
        player.score = {int(score), {}};
        expect(rated == rating, fmt::format("{} fans, not {}", rated, rating));

        const double seasons = (now - START).TotalDays() / 7 + 0.1; // START is half a day into one
        expect(double(player.rewards.size()) <= seasons,
               fmt::format("{} rewards of {:.1f} seasons", player.rewards.size(), seasons));
        // The rest of the cash must have come from chests.
        const std::int64_t cash = owned("C_HARD") - FIRST_CASH + fees -
                                  std::int64_t(player.rewards.size()) * SEASON_REWARD;
        expect(cash % CHEST == 0, fmt::format("{} cash, which no chests explain", owned("C_HARD")));
        count("chests opened", cash / CHEST, player.chests);
        const std::string property = fmt::format("Phone{}", phone.number);
        const std::int64_t value = saved.Properties.value()[property].LongOr(0);
        expect(phone.saved.Allow(value), fmt::format("{} is {}", property, value));
        return difference;
    }

    std::int64_t ScoreOn(Phone& phone, const char* name) {
        ScoreFilteringParameters own;
        own.LeaderboardId =
            Read(phone,
                 Registry::LeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest(name))
                .Id;
        own.ProfileIds = std::vector<std::string>{Of(phone).account.profile};
        const auto scores =
            Read(phone, Registry::ScoreRequestFactory().PrepareGetScoresRequest(own));
        return scores.empty() ? 0 : scores.at(0).Value.value();
    }

    // What the league shows once the profile has said the rating; -1 unless it shows it once.
    std::int64_t RatingAfterUpdate(Phone& phone, int rating) {
        const std::string& profile = Of(phone).account.profile;
        Entities::Profile change;
        change.Properties = LocalBackend::Object({{"LeagueLevel", rating}});
        Read(phone, Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(profile, change));
        std::vector<std::int64_t> own;
        for (const Entities::Score& score :
             Read(phone, Registry::LeaguesRequestFactory().PrepareGetScoresRequest(profile)))
            if (score.ProfileId == profile)
                own.push_back(score.Value.value());
        return own.size() == 1 ? own[0] : -1;
    }

    std::shared_ptr<Criteria> OwnOnly(const Phone& phone) {
        const auto own = std::make_shared<Criteria>();
        own->SetFieldFilter(Entities::ItemUpgradeFields::ProfileId, Of(phone).account.profile);
        return own;
    }
    Player& Of(const Phone& phone) { return players[phone.player]; }

    Player players[PLAYERS];
    Phone phones[PHONES];
    std::string unexpected;
    int steps = 0, orders = 0;
};

} // namespace

std::string SimulateBackend(std::uint64_t seed, std::string* steps) {
    Simulation simulation(seed);
    const std::string difference = simulation.Run();
    if (steps)
        *steps = simulation.Steps();
    return difference.empty() ? "" : fmt::format("seed {}: {}", seed, difference);
}

} // namespace Kwy
