#include "player/PlayerSimulation.h"

#include "app/startup/LocalStore.h"
#include "backend/SimulatedBackend.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Transactions.h"
#include "base/Clock.h"
#include "base/Find.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "engine/Input.h"
#include "engine/phone/PhoneSheet.h"
#include "events/SimulatedEvents.h"
#include "player/OwedRewards.h"
#include "player/PlayerPhone.h"
#include "player/PlayerStateData.h"
#include "rewards/DailyRewards.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/Wheel.h"
#include "runtime/ServerTime.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/offers/PromotionData.h"
#include "shop/packs/Chance.h"
#include "shop/packs/OpenedPack.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"
#include "shop/purchases/IAPManager.h"
#include "team/BikeManager.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

#include <deque>
#include <map>
#include <set>
#include <utility>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;
using Player::Payment;

namespace {

constexpr int PHONES = 3, DAYS = 3, STEPS_A_DAY = 60;
constexpr double FRAME = 0.25, QUIET_FRAME = 1;
constexpr int FRAMES_TO_TAKE = 16; // to lay one phone aside, and to find a button on the other
constexpr int SECONDS_IN_HAND = 60, SECONDS_TO_START = 20; // in the evening, when all works again
constexpr int SECONDS_TO_SETTLE = 1200, SECONDS_TO_NOTE = 5, SECONDS_IN_TUNNEL = 100;
constexpr int SLOT_COINS = 100, SLOT_CASH = 5, REFILL_CASH = PlayerPhone::REFILL_CASH,
              POSTCARD_CASH = 1, RACE_COINS = 26;
constexpr int TOKENS = 3; // for the golden wheel: each prize and each race brings some
constexpr int FIRST_COINS = 500, FIRST_CASH = 50, FIRST_RIDERS = 6;
constexpr int PACK_CASH = 1, JERSEY_CASH = 1, BOOSTER_CASH = 1, PURSE_CASH = 40;
constexpr int OFFER = 1, BOOSTERS_IN_OFFER = 4; // at their normal price
constexpr const char* JERSEY = "Jersey_";
constexpr int FIRST_JERSEY = 101, JERSEYS = 30; // those for sale
const std::string TOKEN_OF = "TokenOf";         // begins the name of the order that takes one
constexpr const char *PACK = "ID_SMALL_PACK", *BIKE_PACK = "ID_BIKE_PACK";
constexpr int FIRST_BOUGHT_BIKE = 1'000'000; // smaller numbers are those of the first riders' bikes

// What daily rewards and events pay, by the beginning of the order's name.
constexpr int DAY_COINS = 7, PICK_COINS = 3, TASK_COINS = 11, WHEEL_COINS = 13;
constexpr struct {
    const char* order;
    int coins;
    bool hasDay; // the number in its name is a day
} EARNED[] = {{"DailyReward_", DAY_COINS, true},
              {"DailyExtra_", PICK_COINS, true},
              {"Task_", TASK_COINS, false},
              {"Wheel_", WHEEL_COINS, true},
              {SimulatedEvents::WORKSHOP, SimulatedEvents::WORKSHOP_COINS, false},
              {SimulatedEvents::CUP, SimulatedEvents::CUP_COINS, false},
              {SimulatedEvents::HUNT, 0, false}}; // a pack

// All rewards are fixed, so the sum says what has arrived.
void FillDays() {
    GameDataManager& data = GameDataManager::Instance();
    DailyRewardData row;
    row.softCurrency = DAY_COINS;
    row.ExtraSoftCurrencyToSelect = PICK_COINS;
    row.Slot1Probabilities = {ExtraReward::COINS};
    data.DailyRewardsList.assign(7, row);
    for (int day = 0; day < 7; ++day)
        data.DailyRewardsList[std::size_t(day)].DayInRow = day + 1;
    data.RewardConfigStaticDataList = {{.Id = 1, .SoftAmount = TASK_COINS, .XPAmount = 9}};
    DailyTasksStaticData tasks;
    tasks.FinishAllAbove = true;
    tasks.PlayXCareer = tasks.SpentXStamina = 1;
    tasks.CollectXSoft = 40;
    tasks.FinishAllAboveRewardId = tasks.PlayXCareerRewardId = tasks.SpentXStaminaRewardId =
        tasks.CollectXSoftRewardId = 1;
    data.DailyTasksStaticDataList = {tasks};
    const std::vector<WoFRewardKwy> segments = {WoFRewardKwy(1, "C_SOFT", WHEEL_COINS, 100, true)};
    data.WheelOfFortuneConfigs = {WoFConfiguration(1, segments, 0, 1, 1, 1),
                                  WoFConfiguration(2, segments, 1, 2, 1, 1)}; // takes one token
}

void FillOffers() {
    PromotionStaticData offer;
    offer.Id = offer.Type = OFFER;
    offer.IsActive = true;
    offer.TimeInMinutes = 60;
    offer.PriceItemType = "C_HARD";
    offer.PriceQuantity = BOOSTERS_IN_OFFER * BOOSTER_CASH;
    GameDataManager::Instance().PromotionsStaticDataList = {offer};
}

// A feature that src/player does not know: a stall that sells postcards.
constexpr const char* STALL = "Stall";
PerRun<std::set<std::string>*> savedStalls; // notes all that is saved
class Stall : public Player::StateRecord {
public:
    int visits = 0, lastPhone = 0;
    std::set<std::string> sold, claimed;

protected:
    Value Save(bool) const override {
        Value names[2] = {Value::List(), Value::List()};
        for (const std::string& name : sold)
            names[0].Add(name);
        for (const std::string& name : claimed)
            names[1].Add(name);
        const Value record = Value::Object(
            {{"Visits", visits}, {"Phone", lastPhone}, {"Sold", names[0]}, {"Claimed", names[1]}});
        if (*savedStalls)
            (*savedStalls)->insert(WriteJson(record));
        return record;
    }
    void Load(const Value& record) override {
        visits = record.At("Visits").ToInt();
        lastPhone = record.At("Phone").ToInt();
        for (const Value& name : record.At("Sold").Items())
            sold.insert(name.Text());
        for (const Value& name : record.At("Claimed").Items())
            claimed.insert(name.Text());
    }
};
PLAYER_RECORD(Stall, STALL);

Stall& OwnStall() {
    return static_cast<Stall&>(*PlayerProfile::Instance().Record(STALL));
}

WHEN_PAID("Stall") {
    OwnStall().sold.insert(reward.name);
    PlayerProfile::Instance().SaveRecord(STALL, PlayerProfile::Push::BATCHED);
    co_return;
}

// The numbers only grow, so a loss shows.
struct Progress {
    int xp = 0, trainings = 0, bike = 0, visits = 0;
    std::vector<std::string> owed;
    std::set<std::string> won; // in events, by the names of their orders
};

struct Phone;

struct Account {
    LocalBackend::Player player;
    bool isShared = false;
    std::map<std::string, int> prizes; // the coins of each
    std::set<std::string> owed;        // orders that some phone has surely kept
    std::set<std::string> won;         // orders of events, surely kept as well
    std::set<std::string> usedUp;      // the orders that take boosters away
    int refills = 0;
    std::set<std::string> stalls;                 // all records that were ever saved
    std::map<std::string, ItemsCollection> draws; // of packs, by the name of the order
    int charges = 0;                // purchases with money, by the stores of his phones
    int trainings = 0;              // at the end of the last day
    int trainingsSure = 0;          // trainings that have arrived this morning
    const Phone* atWheel = nullptr; // the phone on which he spins or claims right now
};

struct Phone {
    int number = 0;
    Account* account = nullptr;
    std::unique_ptr<PlayerPhone> player;
    TimeSpan clockError;
    std::optional<std::string> stamp; // of the last save of the player's record
    Progress written, kept;           // as the game has set it, and as the disk has kept it
    std::deque<std::pair<std::uint64_t, Progress>> onTheWay;
    std::vector<std::string> claimed; // in this run
    bool isBusy = false; // phones often die in busy moments: then several saves share a second
    bool isPaying = false;
    enum { LIVES, DIES_AFTER_PUSH, IS_DYING } fate = LIVES;
    std::vector<int> jerseys; // all that he has ever chosen, and how many have surely arrived
    std::size_t jerseysSure = 0;
};

class Simulation : SimulatedBackend {
public:
    explicit Simulation(std::uint64_t seed) : SimulatedBackend("player", seed) {
        accounts[1].isShared = true;
        for (Account& account : accounts)
            account.player = NewPlayer();
        for (int i = 0; i < PHONES; ++i) {
            Phone& phone = phones[i];
            phone.number = i;
            phone.account = &accounts[i > 0];
            phone.player = std::make_unique<PlayerPhone>(
                [this, &phone](const LocalBackend::Request& request) {
                    if (phone.fate == Phone::DIES_AFTER_PUSH && request.method == "PUT")
                        phone.fate = Phone::IS_DYING;
                    return areInTunnel ? LocalBackend::Response() : Answer(request);
                },
                phone.account->player, [this, &phone] { return now + phone.clockError; });
            GiveIds(phone);
        }
    }
    // Each phone restores the log that it found, so the last one goes first.
    ~Simulation() {
        for (int i = PHONES; i-- > 0;)
            phones[i].player.reset();
    }

    std::string Run() {
        StartFirstPhone(phones[1]);
        for (int day = 0; day < DAYS; ++day) {
            log.clear();
            ChangeHands();
            Play();
            Settle();
            for (Phone& phone : phones) {
                Push(phone);
                Compare(phone);
            }
            if (!difference.empty())
                return difference + "\n" + Steps();
            for (Phone& phone : phones) // the last one has pushed last, so its number stays
                phone.account->trainings = CountTrainings(phone);
            now = now + TimeSpan::FromHours(random.Between(1, 200));
        }
        return "";
    }
    using SimulatedBackend::Steps;

private:
    void Expect(bool holds, const Phone& phone, const std::string& sentence) {
        if (holds || !difference.empty())
            return;
        difference = fmt::format("phone {}: {}", phone.number, sentence);
        Note(difference);
    }
    void Note(const Phone& phone, const std::string& what) {
        SimulatedBackend::Note(
            fmt::format("{:7.2f} phone {} {}", (now - START).TotalSeconds(), phone.number, what));
    }
    using SimulatedBackend::Note;

    // The player's second phone joins an account in which everything that is made once exists
    // already.
    void StartFirstPhone(Phone& phone) {
        Begin(phone);
        const auto isReady = [&phone] {
            const auto scope = phone.player->Scope();
            return !BikeManager::Instance().BikesDataList().empty();
        };
        while (!isReady())
            Frame(FRAME);
    }

    // --- The day

    void Play() {
        for (int left = STEPS_A_DAY; left > 0;) {
            AddTrouble();
            if (random.Chance(0.02))
                DieInTheNextOrder();
            if (random.Chance(0.01))
                RideThroughTunnel();
            for (Phone& phone : phones) {
                if (!phone.player->IsLoaded()) {
                    if (!phone.player->IsStarting() && random.Chance(0.2))
                        Begin(phone);
                    continue;
                }
                if (random.Chance(phone.isBusy ? 0.2 : 0.04))
                    phone.isBusy = !phone.isBusy;
                Disturb(phone);
                if (phone.player->IsLoaded() && random.Chance(phone.isBusy ? 0.6 : 0.05)) {
                    const auto scope = phone.player->Scope();
                    Touch();
                    Act(phone);
                    --left;
                }
            }
            Frame(FRAME);
        }
    }

    // In the morning nothing fails yet, and the second player uses his phones in turn, each for ten
    // seconds or more. What has surely arrived from one must be on the other, too.
    void ChangeHands() {
        accounts[1].trainingsSure = 0;
        for (int change = random.Between(2, 6); change > 0; --change) {
            Phone& phone = phones[1 + change % 2];
            Note(phone, "is taken");
            const int frames = random.Between(41, 100);
            for (int frame = 0; frame < frames; ++frame) {
                if (!phone.player->IsLoaded() && !phone.player->IsStarting())
                    Begin(phone);
                if (frame >= FRAMES_TO_TAKE && phone.player->IsLoaded() && random.Chance(0.2)) {
                    const auto scope = phone.player->Scope();
                    Touch();
                    if (random.Chance(0.5))
                        TrainSurely(phone);
                    else
                        Act(phone);
                }
                Frame(FRAME);
            }
        }
    }

    void TrainSurely(Phone& phone) {
        Player::PlayerStateData& state = PlayerState();
        const int trainings = state.TotalTrainingsDone() + 1;
        Note(phone, fmt::format("ends training {}", trainings));
        state.SetTotalTrainingsDone(trainings);
        PlayerProfile& profile = PlayerProfile::Instance();
        profile.SavePlayerStateData(profile.Bind([this, &phone, trainings] {
            int& sure = phone.account->trainingsSure;
            Expect(trainings > sure, phone,
                   fmt::format("{} trainings, and {} before", trainings, sure));
            sure = trainings;
        }));
    }

    static void Touch() {
        App::Current().Input().PointerPressed({});
        App::Current().Input().PointerReleased({});
    }

    // The tunnel lasts longer than any request is repeated.
    void RideThroughTunnel() {
        Note("--- a long tunnel");
        areInTunnel = true;
        for (int second = 0; second < SECONDS_IN_TUNNEL; ++second)
            Frame(QUIET_FRAME);
        areInTunnel = false;
    }

    void Begin(Phone& phone) {
        Note(phone, "starts");
        if (!phone.player->IsOn()) {
            phone.player->SwitchOn();
            GiveIds(phone);
        }
        phone.player->Begin();
    }

    // Phones must not invent the same ids. Opened packs show their cards at once.
    void GiveIds(Phone& phone) {
        const auto scope = phone.player->Scope();
        SeedRun(random.Bits());
        *savedStalls = &phone.account->stalls;
        *TeamFreshness::IS_BACKEND_SHARED = phone.account->isShared;
        SimulatedEvents::Fill(START - TimeSpan::FromHours(4), PACK);
        Chance::Current().share = [this] { return double(random.Between(0.0f, 0.9999f)); };
        *TurnCards = [this, &phone](OpenedPack pack) -> Task {
            CheckCards(phone, pack.reward.GenerateItemCollection());
            co_return;
        };
        Kwy::Phone& device = phone.player->Phone();
        device.store = MakeLocalStore(
            device,
            [this, &phone](const std::string& identity) {
                if (!identity.empty()) {
                    ++phone.account->charges;
                    Note(phone, "pays for " + identity);
                }
                return Sign(identity);
            },
            [&phone] { phone.fate = Phone::IS_DYING; });
    }

    void Frame(double seconds) {
        now = now + TimeSpan::FromSeconds(seconds);
        for (Phone& phone : phones) {
            if (!phone.player->IsOn())
                continue;
            const bool wasLoaded = phone.player->IsLoaded();
            phone.player->Client().Frame(seconds);
            if (phone.fate == Phone::IS_DYING)
                Die(phone);
            if (!phone.player->IsLoaded())
                continue;
            const auto scope = phone.player->Scope();
            if (!wasLoaded) {
                PlayerProfile::Instance().LoadRecord(STALL);
                FillDays();
                FillOffers();
                CheckStart(phone);
                IAPManager::Instance().InitializePurchasing();
            }
            Remember(phone);
        }
    }

    void Die(Phone& phone) {
        Note(phone, "dies");
        phone.player->Die();
        phone.onTheWay.clear();
        phone.claimed.clear();
        phone.isPaying = false;
        if (phone.account->atWheel == &phone)
            phone.account->atWheel = nullptr;
        phone.fate = Phone::LIVES;
    }

    void Disturb(Phone& phone) {
        SilentPhone::Facts& facts = *phone.player->Phone().facts;
        if (random.Chance(phone.isBusy ? 0.03 : 0.004)) {
            Die(phone);
        } else if (random.Chance(facts.diskIsFull ? 0.05 : 0.005)) {
            facts.diskIsFull = !facts.diskIsFull;
            Note(phone, facts.diskIsFull ? "is full" : "has room again");
        } else if (random.Chance(0.003)) {
            phone.clockError = TimeSpan::FromMinutes(random.Between(-600'000, 600'000));
            const auto scope = phone.player->Scope();
            DeviceClock::SetZoneOffset(TimeSpan::FromHours(random.Between(-12, 14)));
            ServerTime::InvalidateServerTime(); // he has left the game to set the clock
            Note(phone, "has another clock");
        } else if (random.Chance(0.005)) {
            Note(phone, "goes to the background and back");
            const auto scope = phone.player->Scope();
            App::Current().Pause(true);
            App::Current().Pause(false);
        }
    }

    void Act(Phone& phone) {
        PlayerProfile& profile = PlayerProfile::Instance();
        Player::PlayerStateData& state = profile.PlayerStateData();
        const bool push = random.Chance(0.5);
        if (random.Chance(0.25))
            return TurnWheel(phone);
        switch (random.Between(0, 29)) {
        case 0:
        case 1:
        case 2: {
            const int xp = random.Between(1, 60);
            Note(phone, fmt::format("earns {} XP", xp));
            return state.GrantXP(xp, {}, push);
        }
        case 3:
        case 4:
            return ClaimLevels(phone);
        case 5:
        case 6:
            if (phone.claimed.empty())
                return;
            return Tap(phone, phone.claimed[random.Index(phone.claimed.size())]);
        case 7:
        case 8: {
            const std::string name = fmt::format("Prize_{}", ++things);
            const int coins = random.Between(1, 30);
            Note(phone, "wins " + name);
            phone.account->prizes[name] = coins;
            Player::Owe(
                {name, {{"C_SOFT", std::uint32_t(coins)}, {name, 1}, {"SPIN_TOKEN", TOKENS}}});
            return phone.claimed.push_back(name);
        }
        case 9: {
            // "Claimed" is in another record than the owed reward, and the first push may be the
            // last.
            const std::string name = fmt::format("Race_{}", ++things);
            Note(phone, "claims the reward of " + name);
            phone.account->prizes[name] = RACE_COINS;
            OwnStall().claimed.insert(name);
            profile.SaveRecord(STALL, PlayerProfile::Push::NOW);
            if (random.Chance(0.3))
                phone.fate = Phone::DIES_AFTER_PUSH;
            return Player::Owe({name, {{"C_SOFT", RACE_COINS}, {name, 1}, {"SPIN_TOKEN", TOKENS}}});
        }
        case 15: {
            const std::string name = fmt::format("Postcard_{}", ++things);
            Note(phone, "buys " + name);
            return Player::Owe({name, {{name, 1}}, {{"C_HARD", POSTCARD_CASH}}, "Stall"});
        }
        case 16:
            return BuyPack(phone);
        case 17:
            return BuyPurse(phone);
        case 18:
            return BuyJersey(phone);
        case 19:
            return BuyBoosters(phone, random.Between(1, 3));
        case 20:
        case 21:
        case 22:
            return TakeDailies(phone);
        case 23:
            return BuyOffer(phone);
        case 24:
        case 25:
            return UseBooster(phone);
        case 26:
        case 27:
        case 28:
        case 29:
            return RideEvent(phone);
        case 10:
            return BuySlot(phone);
        case 11:
            if (random.Chance(0.3)) {
                Note(phone, "refills his stamina");
                ++phone.account->refills;
                return state.RefillTourTickets();
            }
            Note(phone, "spends stamina");
            return state.ConsumeTourTicket(1, push);
        case 12: {
            Note(phone, "has a better bike and another jersey");
            const auto& jerseys = GameDataManager::Instance().JerseysStaticDataList;
            const JerseyStaticData& jersey = *jerseys[random.Index(jerseys.size())];
            state.SetPlayerDefinedTeamJersey(jersey);
            phone.jerseys.push_back(jersey.JerseyDataId);
            if (push)
                profile.UpdateProfile(profile.Bind([&phone, count = phone.jerseys.size()] {
                    phone.jerseysSure = std::max(phone.jerseysSure, count);
                }));
            return profile.SetBikeLevel(profile.GetPropertyAsInt("BikeLevel") + 1);
        }
        case 13:
            Note(phone, "visits the stall");
            ++OwnStall().visits;
            OwnStall().lastPhone = phone.number;
            return profile.SaveRecord(STALL, PlayerProfile::Push(random.Between(0, 2)));
        default:
            Note(phone, "ends a training");
            state.SetTotalTrainingsDone(state.TotalTrainingsDone() + 1);
            if (random.Chance(0.7)) // otherwise the game saves by itself
                profile.SavePlayerStateData({}, push);
        }
    }

    // Takes one of the day's rewards, if there is one. All go by the backend's clock.
    void TakeDailies(Phone& phone) {
        if (!ServerTime::IsUpdated())
            return ServerTime::GetNetworkTime();
        PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
        tasks.CheckIfDailyTasksShouldReset();
        const auto achieved =
            std::find_if(tasks.CurrentDailyTasks.begin(), tasks.CurrentDailyTasks.end(),
                         [](const DailyTaskData& task) { return task.IsAchieved(); });
        if (random.Chance(0.4) && DailyRewards::AnythingToClaim()) {
            Note(phone, "claims the reward of the day");
            ExtraRewards::Current().Pick(DailyRewards::GetCurrentDay(), 1);
            DailyRewards::Claim({});
        } else if (achieved != tasks.CurrentDailyTasks.end()) {
            Note(phone, std::string("claims the task ") + NameOf(achieved->DailyTaskType));
            tasks.Claim(*achieved, {});
        } else {
            Note(phone, "rides a stage");
            DailyTasks::Count(DailyTaskType::PLAY_X_CAREER, 1);
        }
    }

    // He waits for each spin and claim to end before he uses his other phone.
    void TurnWheel(Phone& phone) {
        if (!ServerTime::IsUpdated())
            return ServerTime::GetNetworkTime();
        if (phone.account->atWheel)
            return;
        const auto answered = App::Current().Runner().Bind([this, &phone](bool isDone) {
            phone.account->atWheel = nullptr;
            Note(phone, isDone ? "is done at the wheel" : "gets nothing at the wheel");
        });
        if (const auto prize = Wheel::PendingPrize()) {
            Note(phone, "claims " + prize->payment);
            phone.account->atWheel = &phone;
            Wheel::Claim(*prize, answered);
        } else if (Wheel::CanSpin(Wheel::Current())) {
            Note(phone, "spins the wheel");
            phone.account->atWheel = &phone;
            Wheel::Spin(answered);
        }
    }

    // Special events: he rides a race, or claims the reward if there is one.
    void RideEvent(Phone& phone) {
        if (!ServerTime::IsUpdated())
            return ServerTime::GetNetworkTime();
        const std::size_t kind = random.Index(SimulatedEvents::KINDS);
        std::string done = random.Chance(0.5) ? ClaimEvent(kind) : "";
        if (done.empty())
            done = SimulatedEvents::Ride(kind);
        if (!done.empty())
            Note(phone, done);
    }
    // The reward of a hunt must wait until there are enough riders for its pack.
    std::string ClaimEvent(std::size_t kind) {
        const bool canOpenPack =
            RidersToWin(*ItemDatabase::Instance().FindShopPack(PACK)).size() >= 10;
        return kind > 0 || canOpenPack ? SimulatedEvents::Claim(kind) : "";
    }

    void BuyPack(Phone& phone) {
        const bool isTen = random.Chance(0.2), hasBikes = random.Chance(0.4);
        const int cash = isTen ? 10 * PACK_CASH : PACK_CASH;
        const char* const name = hasBikes ? BIKE_PACK : PACK;
        if (PlayerInventory::Instance().HardCurrencyAmount() < cash ||
            (!hasBikes && RidersToWin(*ItemDatabase::Instance().FindShopPack(name)).size() < 10))
            return;
        Note(phone, fmt::format("buys {} of {}", isTen ? "ten packs" : "a pack",
                                hasBikes ? "bikes" : "riders"));
        PacksController::GiveCyclistPack(
            name, false, "", {}, {.buy10 = isTen, .price = {{"C_HARD", std::uint32_t(cash)}}});
    }

    // Each is for sale on all his phones until he has it.
    void BuyJersey(Phone& phone) {
        const std::vector<int> owned = PlayerProfile::Instance().GetBoughtJerseysIds();
        const int id = FIRST_JERSEY + int(random.Index(JERSEYS));
        if (std::find(owned.begin(), owned.end(), id) != owned.end())
            return;
        Note(phone, fmt::format("buys jersey {}", id));
        Player::Owe({fmt::format("{}{}", JERSEY, id), {}, {{"C_HARD", JERSEY_CASH}}, "Jersey", id});
    }

    void BuyBoosters(Phone& phone, int amount) {
        if (PlayerInventory::Instance().HardCurrencyAmount() < amount * BOOSTER_CASH)
            return;
        Note(phone, fmt::format("buys {} boosters", amount));
        BoostersManager::Instance().GiveBoosters(BoosterType::BOOSTER_TYPE_1_CANNONBALL, amount,
                                                 amount * BOOSTER_CASH, {}, {});
    }

    // An offer runs until he has bought it, and then the next one begins.
    void BuyOffer(Phone& phone) {
        if (!ServerTime::IsUpdated())
            return ServerTime::GetNetworkTime();
        auto& running = PlayerState().CurrentPlayerPromotions;
        if (running.empty()) {
            const auto offer = std::make_shared<PromotionData>();
            offer->PromotionId = OFFER;
            offer->PromotionEndTime = ServerTime::Now() + TimeSpan::FromHours(1);
            offer->BoostersSpecialData = {
                {BoosterType::BOOSTER_TYPE_1_CANNONBALL, BOOSTERS_IN_OFFER}};
            PlayerState().StartPromotion(offer);
        }
        if (PlayerInventory::Instance().HardCurrencyAmount() < BOOSTERS_IN_OFFER * BOOSTER_CASH)
            return;
        Note(phone, "buys an offer");
        const PromotionPtr offer = running.front();
        offer->PurchaseConfirmed({}, true, false, false);
        if (random.Chance(0.3)) // an impatient tap
            offer->PurchaseConfirmed({}, true, false, false);
    }

    void UseBooster(Phone& phone) {
        BoostersManager& boosters = BoostersManager::Instance();
        if (boosters.HowMany(BoosterType::BOOSTER_TYPE_1_CANNONBALL) == 0)
            return;
        boosters.RemoveBoosterItem(BoosterType::BOOSTER_TYPE_1_CANNONBALL);
        const std::string& order = PlayerState().Owed.entries.back().name;
        phone.account->usedUp.insert(order);
        Note(phone, "uses a booster up: " + order);
    }

    void BuyPurse(Phone& phone) {
        IAPManager& store = IAPManager::Instance();
        const auto* purses = ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::HardCurrency);
        if (phone.isPaying || !store.IsInitialized() || !purses || HasPaid())
            return;
        Note(phone, "buys a purse");
        phone.isPaying = true;
        PhoneSheet::AnswerNext({random.Chance(0.6) ? 0 : random.Between(1, 3)});
        const auto ended = [this, &phone](const char* how) {
            phone.isPaying = false;
            Note(phone, how);
        };
        store.BuyIAP(purses->front(), store.Bind([ended] { ended("has his purse"); }),
                     store.Bind([ended] { ended("gets no purse"); }));
    }

    static bool HasPaid() {
        const StoreProduct* purse = IAPManager::Instance().GetStoreProduct("kwy.cash_1");
        return purse && purse->hasReceipt;
    }

    // As the hub does when it opens. He taps the popup, too.
    void ClaimPurses(Phone& phone) {
        IAPManager& store = IAPManager::Instance();
        store.Start(store.CheckIfThereIsAnythingToGiveToPlayer(store.Bind([this, &phone, &store] {
            for (const auto& purchase : std::exchange(store.BoughtItemsButNotGiven, {})) {
                Note(phone, "claims a purse");
                store.Claim(purchase, {}, {});
            }
        })));
    }

    void ClaimLevels(Phone& phone) {
        for (const std::string& name : PlayerState().ClaimLevelRewards()) {
            phone.claimed.push_back(name);
            Tap(phone, name);
        }
    }

    void Tap(Phone& phone, const std::string& name) {
        Note(phone, "claims " + name);
        Player::Owe({name}, PlayerProfile::Instance().Bind([&phone, name](Payment payment) {
            if (payment == Payment::ARRIVED || payment == Payment::CAME_BEFORE)
                phone.account->owed.insert(name);
        }));
    }

    // There is only one slot, however often he taps, and on however many phones.
    void BuySlot(Phone& phone) {
        if (PlayerInventory::Instance().LastUnlockedTeamSlot() > 0)
            return;
        Note(phone, "buys a slot");
        PlayerInventory::Instance().BuyTeamSlot(0, {}, {});
    }

    // A pack is drawn once, whatever dies in between: what is owed never changes, and he sees the
    // cards that came.

    void RememberDraws(Phone& phone) {
        for (const Player::OwedReward& reward : PlayerState().Owed.entries)
            if (reward.source == "Pack")
                Expect(phone.account->draws.emplace(reward.name, reward.items).first->second ==
                           reward.items,
                       phone, "the pack " + reward.name + " was drawn anew");
    }

    void CheckCards(Phone& phone, const ItemsCollection& shown) {
        RememberDraws(phone);
        const auto& draws = phone.account->draws;
        Expect(std::any_of(draws.begin(), draws.end(),
                           [&](const auto& draw) { return draw.second == shown; }),
               phone, "sees cards that were never drawn: " + WriteJson(shown.ToDictionary()));
    }

    // --- What a disk has taken

    Progress Now() const {
        PlayerProfile& profile = PlayerProfile::Instance();
        const Player::PlayerStateData& state = profile.PlayerStateData();
        Progress progress{state.XP(),
                          state.TotalTrainingsDone(),
                          profile.GetPropertyAsInt("BikeLevel"),
                          OwnStall().visits,
                          {},
                          SimulatedEvents::Won()};
        for (const Player::OwedReward& reward : state.Owed.entries)
            if (reward.price.Empty() || reward.items.Empty())
                progress.owed.push_back(reward.name);
        return progress;
    }

    void Remember(Phone& phone) {
        const Progress progress = Now();
        SaveStore& saves = *phone.player->Phone().saves;
        const auto& stamp = PlayerState().Timestamp;
        phone.written.bike = progress.bike;
        phone.written.visits = progress.visits;
        phone.written.won = progress.won;
        if (phone.stamp != stamp) {
            phone.stamp = stamp;
            phone.written = progress;
        }
        RememberDraws(phone);
        phone.onTheWay.emplace_back(saves.Frame(), phone.written);
        while (!phone.onTheWay.empty() &&
               saves.FateOf(phone.onTheWay.front().first) == SaveStore::Fate::KEPT) {
            phone.kept = std::move(phone.onTheWay.front().second);
            phone.account->owed.insert(phone.kept.owed.begin(), phone.kept.owed.end());
            phone.account->won.insert(phone.kept.won.begin(), phone.kept.won.end());
            phone.onTheWay.pop_front();
        }
    }

    void CheckStart(Phone& phone) {
        Note(phone, "has started");
        phone.written = Now();
        if (phone.account->isShared)
            return;
        const Progress &is = phone.written, &was = phone.kept;
        const auto check = [&](const char* what, int now, int before) {
            Expect(now >= before, phone,
                   fmt::format("{} {} after a death, {} before", now, what, before));
        };
        check("XP", is.xp, was.xp);
        check("trainings", is.trainings, was.trainings);
        check("bike levels", is.bike, was.bike);
        check("visits", is.visits, was.visits);
        if (phone.jerseysSure == 0)
            return;
        const int jersey = PlayerState().PlayerDefinedTeamJersey()->JerseyDataId;
        Expect(std::find(phone.jerseys.begin() + std::ptrdiff_t(phone.jerseysSure) - 1,
                         phone.jerseys.end(), jersey) != phone.jerseys.end(),
               phone, fmt::format("jersey {} is back", jersey));
    }

    // --- The evening: everything works, and each player takes what he is owed

    // A request is tried for up to 85 seconds, so some time must pass before nothing is on its way.
    void Settle() {
        Note("--- all mends");
        Mend();
        for (Phone& phone : phones)
            phone.player->Phone().facts->diskIsFull = false;
        bool isQuiet[PHONES] = {};
        const auto areQuiet = [&isQuiet] {
            return std::all_of(isQuiet, isQuiet + PHONES, std::identity());
        };
        for (int second = 1; second < SECONDS_TO_SETTLE && !areQuiet(); ++second) {
            for (Phone& phone : phones)
                if (!phone.player->IsLoaded() && !phone.player->IsStarting())
                    Begin(phone);
            Frame(QUIET_FRAME);
            // The second player uses his phones in turn, each for a minute.
            const int turn = second / SECONDS_IN_HAND, taken = 1 + turn % 2;
            for (Phone& phone : phones)
                if (phone.player->IsLoaded() && (phone.number == 0 || phone.number == taken)) {
                    const auto scope = phone.player->Scope();
                    Touch();
                    if (turn > 1 && second % SECONDS_IN_HAND == SECONDS_TO_START)
                        isQuiet[phone.number] = TakeAll(phone);
                }
        }
        // Waits for the last looks, and for the restarts if they find news from other phones.
        const auto isReady = [](const Phone& phone) { return phone.player->IsLoaded(); };
        for (int second = 0;
             second < SECONDS_TO_NOTE ||
             (second < SECONDS_TO_SETTLE && !std::all_of(phones, phones + PHONES, isReady));
             ++second)
            Frame(QUIET_FRAME);
        for (Phone& phone : phones)
            Expect(phone.player->IsLoaded(), phone, "cannot start in a quiet evening");
        Expect(areQuiet(), phones[0], "or another one never comes to rest");
    }

    // False when there was something to take.
    bool TakeAll(Phone& phone) {
        const auto scope = phone.player->Scope();
        Touch();
        Player::PlayerStateData& state = PlayerState();
        state.GrantXP(0); // notices new levels that have come with the profile
        for (const Player::OwedReward& reward : state.Owed.entries)
            Note(phone, "is still owed " + reward.name);
        bool isDone = state.Owed.entries.empty() && state.LevelsToClaim() < 1 && !HasPaid() &&
                      !Wheel::PendingPrize();
        for (std::size_t kind = 0; kind < SimulatedEvents::KINDS; ++kind)
            if (const std::string claim = ClaimEvent(kind); !claim.empty()) {
                Note(phone, claim);
                isDone = false;
            }
        ClaimPurses(phone);
        ClaimLevels(phone);
        if (const auto prize = Wheel::PendingPrize()) {
            Note(phone, "claims " + prize->payment);
            Wheel::Claim(*prize, {});
        }
        Player::PayOwed();
        return isDone;
    }

    // If another phone has written since, this one restarts first.
    void Push(Phone& phone) {
        bool isDone = false, isAsked = false;
        for (int second = 0; second < SECONDS_TO_SETTLE && !isDone; ++second) {
            if (phone.player->IsLoaded() && !std::exchange(isAsked, true)) {
                const auto scope = phone.player->Scope();
                Touch();
                PlayerProfile& profile = PlayerProfile::Instance();
                // Events that he has not begun are only in memory until something saves them.
                profile.SaveRecord(PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG,
                                   PlayerProfile::Push::BATCHED);
                profile.SavePlayerStateData(profile.Bind([&] { isDone = true; }), true,
                                            profile.Bind([&](ErrorPtr) { isAsked = false; }));
            }
            Frame(QUIET_FRAME);
        }
        Expect(isDone, phone, "cannot push in a quiet evening");
    }

    static int CountTrainings(Phone& phone) {
        const auto scope = phone.player->Scope();
        return PlayerState().TotalTrainingsDone();
    }

    void Compare(Phone& phone) {
        const auto scope = phone.player->Scope();
        const int trainings = CountTrainings(phone), before = phone.account->trainings;
        Expect(trainings >= before, phone,
               fmt::format("{} trainings, {} the day before", trainings, before));
        TestClient& client = phone.player->Client();
        const std::string& profile = phone.account->player.profile;
        CompareItems(
            phone,
            *client.Ask(Registry::InventoryRequestFactory().PrepareGetInventoryRequest(profile))
                 .Items);
        const Value saved =
            *client.Ask(Registry::ProfileRequestFactory().PrepareGetProfileRequest(profile))
                 .Properties;
        Expect(!saved.Has(STALL) || phone.account->stalls.contains(WriteJson(saved[STALL])), phone,
               "the stall is a mixture of several: " + WriteJson(saved[STALL]));
        if (!phone.account->isShared)
            CompareProfiles(phone, saved);
    }

    // The right number of coins and cash follows from what was bought and won.
    void CompareItems(Phone& phone, const ItemsCollection& items) {
        Account& account = *phone.account;
        const auto owned = [&](const std::string& name) { return int(items.ValueOr(name, 0)); };
        int coins = FIRST_COINS, cash = FIRST_CASH;
        const auto prize = [&](const std::string& order, const std::string& name, int worth) {
            const bool isSure = account.owed.contains(order);
            Expect(owned(name) == 1 || (owned(name) == 0 && !isSure), phone,
                   fmt::format("{} of {}, {}", owned(name), name, isSure ? "owed" : "not owed"));
            coins += owned(name) * worth;
        };
        for (const auto& [name, worth] : account.prizes)
            prize(name, name, worth);
        const int level = PlayerState().Level();
        for (int row = 1; row <= PlayerPhone::LEVELS; ++row) {
            const std::string order = fmt::format("LevelReward_{}", row);
            if (!account.isShared && row < level)
                account.owed.insert(order);
            prize(order, fmt::format("Level_{}", row), row);
        }

        coins += CountEarned(phone);
        CheckTokens(phone, items);

        const int slots = owned("TeamSlot_1");
        Expect(slots <= 1, phone, fmt::format("{} slots", slots));
        const int paid = coins - owned("C_SOFT"), forCoins = paid / SLOT_COINS;
        Expect(paid % SLOT_COINS == 0 && forCoins >= 0 && forCoins <= slots, phone,
               fmt::format("{} coins and {} slots, of {} coins", owned("C_SOFT"), slots, coins));
        cash -= (slots - forCoins) * SLOT_CASH;
        cash -= (owned("Booster_1") + CountUsedBoosters(phone)) * BOOSTER_CASH;
        for (const auto& [name, count] : items)
            if (name.starts_with("Postcard_")) {
                Expect(count == 1, phone, fmt::format("{} of {}", count, name));
                cash -= POSTCARD_CASH;
                if (!account.isShared)
                    Expect(OwnStall().sold.contains(name), phone, name + " was never sold");
            }
        if (!account.isShared)
            for (const std::string& race : OwnStall().claimed)
                Expect(owned(race) == 1, phone, race + " was claimed and never paid");
        cash += account.charges * PURSE_CASH -
                (CountRiders(phone, items) + CountBikes(phone) - CountFreePacks(phone, items)) *
                    PACK_CASH;
        cash -= CountJerseys(phone) * JERSEY_CASH;
        const int refills = cash - owned("C_HARD");
        Expect(refills % REFILL_CASH == 0 && refills >= 0 &&
                   refills <= account.refills * REFILL_CASH,
               phone,
               fmt::format("{} cash, of {} before {} refills", owned("C_HARD"), cash,
                           account.refills));
    }

    // Boosters that a phone has noted as used are gone, unless another phone was first.
    int CountUsedBoosters(Phone& phone) {
        const Account& account = *phone.account;
        const std::vector<std::string> orders = OrdersOf(account.player.profile);
        int used = 0;
        for (const std::string& order : account.usedUp) {
            const bool isGone = std::find(orders.begin(), orders.end(), order) != orders.end();
            Expect(isGone || account.isShared || !account.owed.contains(order), phone,
                   "a booster is back: " + order);
            used += isGone;
        }
        return used;
    }

    // In coins. All that some phone has noted has arrived, and nothing for days that never were.
    int CountEarned(Phone& phone) {
        const std::vector<std::string> orders = OrdersOf(phone.account->player.profile);
        const auto find = [](const std::string& order) {
            return std::find_if(std::begin(EARNED), std::end(EARNED),
                                [&](const auto& kind) { return order.starts_with(kind.order); });
        };
        std::set<std::string> due = phone.account->owed;
        if (!phone.account->isShared)
            due.insert(phone.account->won.begin(), phone.account->won.end());
        for (const std::string& unclaimed : SimulatedEvents::Won())
            due.erase(unclaimed);
        for (const std::string& order : due)
            Expect(find(order) == std::end(EARNED) ||
                       std::find(orders.begin(), orders.end(), order) != orders.end(),
                   phone, order + " never came");
        int coins = 0;
        for (const std::string& order : orders) {
            const auto kind = find(order);
            if (kind == std::end(EARNED))
                continue;
            coins += kind->coins;
            const int day = TryParseInt(order.substr(order.find('_') + 1)).value_or(-1);
            Expect(!kind->hasDay || Contains(orders, TOKEN_OF + order) ||
                       (day >= DayOf(START) - 1 && day <= DayOf(now) + 1),
                   phone, order + " is of no day that was");
        }
        return coins;
    }
    // Each token that was taken has brought a prize.
    void CheckTokens(Phone& phone, const ItemsCollection& items) {
        int tokens = 0;
        for (const auto& [name, worth] : phone.account->prizes)
            tokens += int(items.ValueOr(name, 0)) * TOKENS;
        const std::vector<std::string> orders = OrdersOf(phone.account->player.profile);
        for (const std::string& order : orders)
            if (order.starts_with(TOKEN_OF)) {
                --tokens;
                const std::string prize = order.substr(TOKEN_OF.size());
                Expect(Contains(orders, prize), phone, prize + " took its token and never came");
            }
        Expect(int(items.ValueOr("SPIN_TOKEN", 0)) == tokens, phone,
               fmt::format("{} tokens, of {}", items.ValueOr("SPIN_TOKEN", 0), tokens));
    }
    int CountJerseys(Phone& phone) {
        const std::vector<int> owned = PlayerProfile::Instance().GetBoughtJerseysIds();
        int paid = 0;
        for (const std::string& order : OrdersOf(phone.account->player.profile))
            if (order.starts_with(JERSEY)) {
                const int id = TryParseInt(order.substr(order.find('_') + 1)).value_or(0);
                Expect(phone.account->isShared ||
                           std::find(owned.begin(), owned.end(), id) != owned.end(),
                       phone, order + " was paid and is not his");
                ++paid;
            }
        return paid;
    }
    // Packs that a hunt has paid and that he has opened.
    int CountFreePacks(Phone& phone, const ItemsCollection& items) {
        const std::vector<std::string> orders = OrdersOf(phone.account->player.profile);
        return int(std::count_if(orders.begin(), orders.end(),
                                 [](const std::string& order) {
                                     return order.starts_with(SimulatedEvents::HUNT);
                                 })) -
               int(items.ValueOr(ItemDatabase::Instance().FindShopPack(PACK)->Label(), 0));
    }
    static int DayOf(DateTime date) { return int(date.ticks / TimeSpan::FromDays(1).ticks); }

    int CountBikes(Phone& phone) {
        phone.player->Client().Run(BikeManager::Instance().Reload());
        const auto& bikes = BikeManager::Instance().BikesDataList();
        return int(std::count_if(bikes.begin(), bikes.end(), [](const BikeDataPtr& bike) {
            return bike->GeneratedBikeId >= FIRST_BOUGHT_BIKE;
        }));
    }

    // Riders that came out of packs.
    int CountRiders(Phone& phone, const ItemsCollection& items) {
        int riders = -FIRST_RIDERS;
        for (const auto& [name, count] : items)
            if (name.starts_with("I_Cyclist_")) {
                riders += int(count);
                Expect(count == 1 || phone.account->isShared, phone,
                       fmt::format("{} of {}", count, name));
            }
        return riders;
    }

    void CompareProfiles(Phone& phone, const Value& saved) {
        const Value& own = *PlayerProfile::Instance().GetProfile()->Properties;
        std::set<std::string> names;
        for (const Value* side : {&own, &saved})
            for (const auto& [name, value] : side->Pairs())
                names.insert(name);
        // A push of a killed phone may arrive after its next start, and bring an age that the game
        // has never read. It doesn't matter to the player.
        std::erase_if(names, [](const std::string& name) { return name.starts_with("PhoneAge_"); });
        for (const std::string& name : names)
            Expect(own[name] == saved[name], phone,
                   fmt::format("{} is {}, and {} on the backend", name, WriteJson(own[name]),
                               WriteJson(saved[name])));
        for (const char* tag : {PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG, STALL}) {
            const Value record = PlayerProfile::Instance().Record(tag)->SaveToJSONObject();
            Expect(!saved.Has(tag) || saved[tag] == record, phone,
                   fmt::format("{} is {}, and {} on the backend", tag, WriteJson(record),
                               WriteJson(saved[tag])));
        }
    }

    Account accounts[2];
    Phone phones[PHONES];
    std::string difference;
    int things = 0;
    bool areInTunnel = false;
};

} // namespace

std::string SimulatePlayers(std::uint64_t seed, std::string* steps) {
    Simulation simulation(seed);
    const std::string difference = simulation.Run();
    if (steps)
        *steps = simulation.Steps();
    return difference.empty() ? "" : fmt::format("seed {}: {}", seed, difference);
}

} // namespace Kwy
