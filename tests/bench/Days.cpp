#include "Figure.h"

#include "camp/CampDataHandler.h"
#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "career/TeamBuyer.h"
#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/DailyRewards.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"
#include "shop/offers/PromotionData.h"
#include "sponsors/SponsorsHandler.h"
#include "team/TeamGame.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>
#include <map>
#include <stdexcept>

namespace Kwy {
namespace {

using enum DailyTaskType;

constexpr int STAMINA_OF_RACE = 4, EXPERIENCE_OF_RACE = 12, TWO_BOTTLES = 40;
constexpr int COINS_OF_RACE = 300; // times the season's factor, without end rewards
constexpr int COIN_FACTORS[] = {1, 3, 8, 22, 55};
constexpr double TIME_FOR_RACES = DAY / 3; // seconds
constexpr int MOST_OFFERS_A_WEEK = 3;      // that have a price

struct Income {
    int coins = 0, cash = 0, parts = 0;
};

// A player who looks in each morning and takes what there is, by the game's own rules and with the
// real backend. His races are not ridden: each counts as the next stage won. He buys no offers.
class Visitor {
public:
    Visitor(int racesADay, int lastSeason) : racesADay(racesADay), lastSeason(lastSeason) {}

    void LiveDay() {
        const bool isFirstDay = std::exchange(isNew, false);
        if (!isFirstDay)
            game.Wait(DAY - TIME_FOR_RACES);
        pricesToday = 0;
        sponsor = Add(sponsor, Taken([this] {
                          game.KillAndStart();
                          game.Step(2); // the hub asks the sponsor
                      }));
        ShowCareer();
        LookForOffers("", PromotionWhenToStart::GAME_LAUNCH);
        KeepHouses();
        KeepSponsor();
        LookAtTasks();
        reward =
            Add(reward, Taken([] {
                    ExtraRewards::Current().Pick(DailyRewards::GetCurrentDay(), 1); // mostly coins
                    DailyRewards::Claim({});
                }));
        wheel = Add(wheel, Taken([this] { Spin(); }));
        for (int race = 0; race < racesADay; ++race) {
            Ride();
            LookForOffers("", PromotionWhenToStart::AFTER_GAMEPLAY);
            LookForOffers("Stages", PromotionWhenToStart::SCREEN_EXIT);
            game.Wait(TIME_FOR_RACES / racesADay);
        }
        if (pricesToday > (isFirstDay ? 0 : 1))
            throw std::runtime_error(fmt::format("{} offers with a price opened on {} day",
                                                 pricesToday, isFirstDay ? "the first" : "one"));
        DailyTasks::Count(TRAIN_X_CYCLISTS, 3);
        while (PlayerDailyTasks::Current().AmountOfDailyTaskRewardToClaim() > 0)
            tasks = Add(tasks, Taken([] {
                            auto& all = PlayerDailyTasks::Current();
                            for (const DailyTaskData& task : std::vector(all.CurrentDailyTasks))
                                if (task.IsAchieved())
                                    return void(all.Claim(task, {}));
                        }));
    }

    // A line for the days since the last one. Throws if something in them is out of range.
    std::string TellWeek(int day, int days) {
        const int coins = reward.coins + wheel.coins + tasks.coins;
        const double races =
            double(coins) / (COINS_OF_RACE * COIN_FACTORS[std::min(season, 5) - 1]) / days;
        const std::string line = fmt::format(
            "{:4} {:6} {:7} {:6} {:8} {:7} {:7} {:9.1f} {:5} {:6} {:7} {:8} {:7} {:8}", day,
            PlayerState().Level(), season, won, reward.coins, wheel.coins, tasks.coins, races,
            reward.cash + wheel.cash + tasks.cash, reward.parts + wheel.parts + tasks.parts,
            goods.coins, goods.cash + sponsor.cash, offers, mostStamina);
        if (pricesThisWeek > MOST_OFFERS_A_WEEK)
            throw std::runtime_error(line + "\ntoo many offers with a price opened in a week");
        reward = wheel = tasks = goods = sponsor = {};
        offers = pricesThisWeek = 0;
        if (mostStamina > TWO_BOTTLES)
            throw std::runtime_error(line + "\nthe tasks of a day want more than two full bottles");
        // Luck at the wheel may bring more than three, and in less than a week even more than four.
        if (races > 4 && days == 7)
            throw std::runtime_error(line + "\na day's presents are worth more than four races");
        allRaces += races * days;
        mostStamina = 0;
        return line;
    }

    // Luck makes single weeks poor, so this counts for all days together.
    void Judge(int days) const {
        if (allRaces < days)
            throw std::runtime_error("a day's presents are worth less than one race");
    }

private:
    static Income Owned() {
        const PlayerInventory& inventory = PlayerInventory::Instance();
        int parts = 0;
        for (int type = 0; type < BIKE_PARTS; ++type)
            for (const auto& part : *inventory.GetBikePartsList(BikePartType(type)))
                parts += inventory.GetAmountOfItems(part->Label());
        return {inventory.SoftCurrencyAmount(), inventory.HardCurrencyAmount(), parts};
    }
    static Income Add(const Income& a, const Income& b) {
        return {a.coins + b.coins, a.cash + b.cash, a.parts + b.parts};
    }
    template <typename Claim>
    Income Taken(Claim claim) {
        const Income before = Owned();
        claim();
        Settle();
        const Income after = Owned();
        return {after.coins - before.coins, after.cash - before.cash, after.parts - before.parts};
    }
    // Packs stay owed until their cards are turned, which nobody does here.
    void Settle() {
        game.WaitUntil(
            [] {
                const auto& owed = PlayerState().Owed.entries;
                return std::all_of(owed.begin(), owed.end(),
                                   [](const auto& reward) { return reward.source == "Pack"; });
            },
            120);
        game.Step(0.1);
    }
    void Spin() {
        DailyTasks::Count(SPIN_WHEEL_OF_FORTUNE);
        game.Do([](const Callback<>& done, const ErrorCallback&) {
            Wheel::Spin(App::Current().Runner().Bind([done](bool) { done(); }));
        });
        if (const auto prize = Wheel::PendingPrize())
            Wheel::Claim(*prize, {});
    }
    void Ride() {
        ++won;
        DailyTasks::Count(PLAY_X_CAREER);
        DailyTasks::Count(WIN_X_CAREER_STAGES);
        DailyTasks::Count(SPENT_X_STAMINA, STAMINA_OF_RACE);
        Player::PlayerStateData& state = PlayerState();
        state.GrantXP(EXPERIENCE_OF_RACE, {}, false);
        state.HandleGameplay(true);
        game.Give({{"C_SOFT", COINS_OF_RACE * COIN_FACTORS[std::min(season, 5) - 1]}});
    }

    // Each offer opens by itself once, when it starts, except the starter offer.
    void LookForOffers(const char* screenLeft, PromotionWhenToStart moment) {
        Player::PlayerStateData& state = PlayerState();
        state.CheckForPromotions(screenLeft, moment, true);
        for (const PromotionPtr& offer : state.CurrentPlayerPromotions) {
            DateTime& end = seenUntil[offer->PromotionId];
            if (offer->PromotionEndTime <= end)
                continue;
            end = offer->PromotionEndTime;
            if (offer->PromotionId == Globals::STARTER_PROMOTION_ID)
                continue;
            const bool hasPrice = offer->StaticData()->PriceQuantity > 0 || offer->IsSoldForMoney();
            ++offers;
            pricesToday += hasPrice;
            pricesThisWeek += hasPrice;
        }
    }

    // He takes what his houses have made, and improves them as soon as he can pay. The academy
    // makes nothing, but the others need it.
    void KeepHouses() {
        using namespace CampBuilder;
        const auto camp = TheCamp();
        for (const char* type : {CAMP_ACADEMY_TYPE, CAMP_MERCH_SHOP_TYPE, CAMP_CLUB_HOUSE_TYPE}) {
            const auto house = camp->GetBuilding(type);
            const auto isDone = [&house] { return !house->IsWaitingForServerResponse(); };
            goods = Add(goods, Taken([&] {
                            house->ClaimProducedItems();
                            game.WaitUntil(isDone);
                        }));
            if (house->IsWaitingForClaim())
                house->SpeedupUpgrade();
            game.WaitUntil(isDone);
            const auto next = house->GetNextConfig();
            if (next && !camp->GetOngoingBuildingUpgrade() && CanBuild(*next))
                house->StartUpgrade();
            game.WaitUntil(isDone);
        }
    }
    static bool CanBuild(const CampBuilder::UpgradableEntityConfig& level) {
        const Price price = level.GetUpgradeCost();
        return std::all_of(price.begin(), price.end(),
                           [](const auto& part) {
                               return PlayerInventory::Instance().GetAmountOfItems(part.first) >=
                                      int(part.second);
                           }) &&
               std::all_of(level.Requirements.begin(), level.Requirements.end(),
                           [](const auto& house) {
                               return CampBuilder::TheCamp()->HasBuildingLevelOrHigher(house.first);
                           });
    }

    void KeepSponsor() {
        const auto sponsors = Sponsors::TheSponsors();
        if (sponsors->GetSigned())
            return;
        sponsor = Add(sponsor, Taken([&] { sponsors->Sign(*BestSponsor()); }));
    }

    // Brings the career to where so many stages are won.
    void ShowCareer() {
        int left = won;
        for (const auto& races : Career().CompetitionStateDataList)
            for (const CompetitionStatePtr& race : races) {
                const int stages = int(race->StageObjectives.size());
                const bool isStuck = race->SeasonNumber == lastSeason && race == races.back();
                if (left < stages || isStuck) {
                    season = race->SeasonNumber;
                    ReachStage(season, race->StaticData->CompetitionId, std::min(left + 1, stages),
                               3);
                    return;
                }
                left -= stages;
            }
    }

    void LookAtTasks() {
        PlayerDailyTasks& today = PlayerDailyTasks::Current();
        today.CheckIfDailyTasksShouldReset();
        std::vector<std::pair<int, int>> goals;
        int races = 0, stamina = 0;
        for (const DailyTaskData& task : today.CurrentDailyTasks) {
            goals.emplace_back(int(task.DailyTaskType), task.Goal);
            if (task.DailyTaskType == PLAY_X_CAREER || task.DailyTaskType == PLAY_X_MULTI_EVENTS ||
                task.DailyTaskType == PLAY_X_DAILY_CHALLENGE)
                races += task.Goal;
            if (task.DailyTaskType == SPENT_X_STAMINA)
                stamina = task.Goal;
        }
        mostStamina = std::max({mostStamina, stamina, races * STAMINA_OF_RACE});
        if (goals == yesterday)
            throw std::runtime_error("two days in a row have the same tasks");
        yesterday = goals;
    }

    TeamGame game;
    const int racesADay, lastSeason;
    int won = 0, season = 1, mostStamina = 0;
    double allRaces = 0;                                 // that the presents of all days were worth
    Income reward, wheel, tasks, goods, sponsor;         // of this week
    int offers = 0, pricesThisWeek = 0, pricesToday = 0; // that opened by themselves
    std::map<int, DateTime> seenUntil;                   // the offers that he has met
    bool isNew = true;
    std::vector<std::pair<int, int>> yesterday;
};

} // namespace

// `./bench days` plays a hundred days of a player who rides three races a day, `./bench days 30 10`
// thirty of one who rides ten, `./bench days 60 10 2` sixty of one who never leaves the second
// season. Among all figures it plays one week.
FIGURE("days", "s") {
    const bool isWanted = FigureWord() == "days";
    const auto number = [](std::size_t place, int otherwise) {
        const int given = std::atoi(std::string(FigureArgument(place)).c_str());
        return given > 0 ? given : otherwise;
    };
    const int days = isWanted ? number(0, 100) : 7;
    const double begin = CpuMilliseconds();
    Visitor visitor(isWanted ? number(1, 3) : 3,
                    isWanted ? number(2, Globals::SEASONS_COUNT) : Globals::SEASONS_COUNT);
    if (isWanted)
        fmt::print(" day  level  season  races   reward   wheel   tasks  in races  cash  parts   "
                   "goods  sponsor  offers  "
                   "stamina for tasks\n");
    for (int day = 1; day <= days; ++day) {
        visitor.LiveDay();
        if (day % 7 != 0 && day != days)
            continue;
        const std::string line = visitor.TellWeek(day, day % 7 == 0 ? 7 : day % 7);
        if (isWanted)
            fmt::print("{}\n", line);
        std::fflush(stdout);
    }
    if (isWanted)
        visitor.Judge(days);
    return (CpuMilliseconds() - begin) / 1000;
}

} // namespace Kwy
