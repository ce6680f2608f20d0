#include "career/TeamBuyer.h"

#include "app/hub/KWYScreenManager.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "modules/camp/CampDataHandler.h"
#include "modules/camp/UpgradePopup.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/ShopGame.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"
#include "shop/ui/MarketScreen.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "team/UpgradeRequirements.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace Kwy {

constexpr float SADDLE = 65; // a bike's skill counts for its weight and this
constexpr int MOST_SEARCHES = 12;
constexpr int SHARE_FOR_HOUSES = 2; // a house that finds offers may cost the half of what he has

static const TeamDataPtr& Team() {
    return GameDataManager::Instance().PlayerStateData().TeamDataList.front();
}

static int Coins() {
    return PlayerInventory::Instance().SoftCurrencyAmount();
}

// As the cards of the market show him.
static float ValueWhenTrained(const CyclistPtr& rider, int level) {
    CyclistData trained(rider);
    trained.SetPredefinedTrainingData(
        TrainingManager::Instance().GetBenefitsForCyclistCard(rider->LeagueLevel, level));
    return trained.GetOverallValue_RiderOnly();
}

static int CoinsOf(const Price& price) {
    return int(price.ValueOr(Globals::SOFT_KEY, 0));
}

// Of a house's level, and of its door, while that is closed.
static int PriceOf(const CampBuilder::UpgradableEntityConfig& level) {
    const auto camp = CampBuilder::TheCamp();
    const bool isClosed = !camp->IsBuildingUnlocked(level.Type) &&
                          level.Level == camp->PlayerOwnedBuildingLevel(level.Type) + 1;
    return CoinsOf(level.GetUpgradeCost()) + (isClosed ? CoinsOf(level.UnlockPrice) : 0);
}

static int TrainingPrice(LeagueCategory league, int toLevel) {
    return int(TrainingManager::Instance()
                   .TrainingStaticDataList[std::size_t(league) - 1][std::size_t(toLevel) - 1]
                   .SoftCurrencyPrice());
}

float TeamBuyer::TeamValue() {
    Team()->ResetCache();
    return Team()->GetValue();
}

void TeamBuyer::Reach(float value) {
    int searches = 0, inVain = 0; // a house alone makes nobody better
    while (TeamValue() < value && inVain < MOST_SEARCHES) {
        const float before = TeamValue();
        LookAtMarkets();
        const std::vector<Purchase> offers = Offers();
        const auto best = std::max_element(
            offers.begin(), offers.end(), [](const Purchase& a, const Purchase& b) {
                return a.gain * float(b.coins) < b.gain * float(a.coins);
            });
        if (best != offers.end() && best->coins <= Coins())
            best->make();
        else if (best != offers.end() || ++searches > MOST_SEARCHES || !FindOthers())
            return;
        inVain = TeamValue() > before ? 0 : inVain + 1;
    }
}

std::vector<TeamBuyer::Purchase> TeamBuyer::Offers() {
    std::vector<Purchase> offers;
    for (std::size_t place = 0; place < Team()->Cyclists.size(); ++place) {
        const CyclistDataPtr& rider = Team()->Cyclists[place];
        OfferTrainings(rider, offers);
        OfferNewRiders(place, offers);
        OfferParts(rider, offers);
        OfferBikes(rider, offers);
    }
    std::erase_if(offers, [](const Purchase& one) { return one.gain <= 0; });
    std::vector<Purchase> possible;
    for (Purchase& offer : offers)
        AddHouse(offer, possible);
    return possible;
}

// Instead of what it makes possible he then gets the house first. While his own level still closes
// that, he does without.
void TeamBuyer::AddHouse(Purchase& purchase, std::vector<Purchase>& offers) {
    Levels levels;
    if (!PlanHouse(purchase.house, levels))
        return;
    for (const auto& level : levels)
        purchase.coins += PriceOf(*level);
    if (!levels.empty())
        purchase.make = [this, levels] { Build(levels); };
    offers.push_back(std::move(purchase));
}

// All levels that he lacks up to this one, in the order in which he can build them.
bool TeamBuyer::PlanHouse(const std::string& label, Levels& levels) {
    const auto camp = CampBuilder::TheCamp();
    const auto wished = camp->GetBuildingConfig(label);
    if (!wished || camp->HasBuildingLevelOrHigher(label))
        return true;
    if (GameDataManager::Instance().PlayerStateData().Level() <
        camp->GetBuildingRequiredXPLevel(wished->Type))
        return false;
    for (int number = camp->PlayerOwnedBuildingLevel(wished->Type) + 1; number <= wished->Level;
         ++number) {
        const auto level =
            camp->GetBuildingConfig(fmt::format("camp_b_{}_lvl{}", wished->Type, number));
        if (std::find(levels.begin(), levels.end(), level) != levels.end())
            continue;
        for (const auto& [needed, amount] : level->Requirements)
            if (!PlanHouse(needed, levels))
                return false;
        levels.push_back(level);
    }
    return true;
}

// Several levels at once where his coins reach.
void TeamBuyer::OfferTrainings(const CyclistDataPtr& rider, std::vector<Purchase>& offers) {
    const CyclistPtr& row = rider->StaticData;
    TrainingManager& trainings = TrainingManager::Instance();
    const int level = trainings.GetCurrentBenefitsForCyclist(row->CyclistId)->CardLevel;
    for (const bool isMulti : {true, false}) {
        const TrainingStaticData* next =
            trainings.NextTraining(row->CyclistId, row->LeagueLevel, isMulti);
        const TrainingBenefitsPtr target =
            trainings.GetNextLevelBenefitsForCyclist(row->CyclistId, isMulti);
        if (!next || !target || int(next->SoftCurrencyPrice()) > Coins())
            continue;
        offers.push_back({int(next->SoftCurrencyPrice()),
                          ValueWhenTrained(row, target->CardLevel) - ValueWhenTrained(row, level),
                          [this, row, isMulti] { Train(row, isMulti); },
                          MissingForTraining(ValueWhenTrained(row, level))});
        return;
    }
}

// A better one of his speciality, and the training without which he would be none.
void TeamBuyer::OfferNewRiders(std::size_t place, std::vector<Purchase>& offers) {
    const CyclistPtr now = Team()->Cyclists[place]->StaticData;
    const float value = Team()->Cyclists[place]->GetOverallValue_RiderOnly();
    for (const auto& candidate : Riders()) {
        const CyclistPtr& rider = candidate.row;
        if (rider->Type != now->Type)
            continue;
        int coins = candidate.coins;
        const int levels =
            TrainingManager::Instance().MaxLevelOfTrainingForLeague(rider->LeagueLevel);
        for (int level = 1; level <= levels; ++level) {
            coins += level > 1 ? TrainingPrice(rider->LeagueLevel, level) : 0;
            offers.push_back(
                {coins, ValueWhenTrained(rider, level) - value,
                 [=, this] { HireInstead(place, candidate, level); },
                 level > 1 ? MissingForTraining(ValueWhenTrained(rider, level - 1)) : ""});
        }
    }
}

void TeamBuyer::OfferParts(const CyclistDataPtr& rider, std::vector<Purchase>& offers) {
    BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr bike = bikes.GetCurrentBikeForCyclistAllowNull(rider->CyclistId());
    for (int i = 0; bike && i < BIKE_PARTS; ++i) {
        const BikePartType part = BikePartType(i);
        const BikeUpgradeStaticData* next = bikes.GetNextUpgrade(bike, part);
        if (!next || !bikes.HaveEnoughPartsForUpgrade(next))
            continue;
        const BikeUpgradeStaticData* now =
            GetUpgradeDataOfSpecificLevel(part, next->Level - 1, next->Rarity);
        const float skill = next->Mean() - (now ? now->Mean() : 0);
        offers.push_back(
            {next->Price_SoftCurrency, skill * 100 / (bike->StaticData->Weight + SADDLE),
             [=, this] { Improve(bike->GeneratedBikeId, part); }, MissingForPart(bike, part)});
    }
}

void TeamBuyer::OfferBikes(const CyclistDataPtr& rider, std::vector<Purchase>& offers) {
    for (const auto& candidate : Bikes()) {
        const BikeStaticData& bike = *candidate.row;
        if (bike.Speciality == rider->StaticData->Type)
            offers.push_back(
                {candidate.coins,
                 bike.Mean() * 100 / (bike.Weight + SADDLE) - rider->GetOverallValue_BikeOnly(),
                 [=, this, row = rider->StaticData] { GiveBike(candidate, row); }});
    }
}

// Where riders and bikes come from

static bool IsForCoins(const char* market, std::size_t place) {
    return GameDataManager::Instance().GetSimpleDataString(
               fmt::format("{}_market_price_type_slot_{}", market, place + 1),
               place == 1 ? Globals::HARD_KEY : Globals::SOFT_KEY) == Globals::SOFT_KEY;
}

static std::vector<int> OpenOffers(MarketType market) {
    std::vector<int> ids = PlayerProfile::Instance().GetMarketProposedIds(market);
    ids.resize(std::min(ids.size(), std::size_t(MarketBuilding(market).OpenSlots())));
    return ids;
}

std::vector<TeamBuyer::Candidate<CyclistStaticData>> TeamBuyer::Riders() {
    std::vector<Candidate<CyclistStaticData>> riders;
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        if (std::none_of(Team()->Cyclists.begin(), Team()->Cyclists.end(),
                         [id](const CyclistDataPtr& rider) { return rider->CyclistId() == id; }))
            riders.push_back({FindCyclistStaticData(id), 0, {}});
    const std::vector<int> ids = OpenOffers(MarketType::RIDER);
    for (std::size_t place = 0; place < ids.size(); ++place)
        if (ids[place] > 0 && IsForCoins("rider", place)) {
            const CyclistPtr rider = FindCyclistStaticData(ids[place]);
            riders.push_back({rider, rider->EstimatedValueInSoftCurrency, [this, place] {
                                  BuyOnMarket(KWYScreenManager::RiderMarket, place);
                              }});
        }
    return riders;
}

std::vector<TeamBuyer::Candidate<BikeStaticData>> TeamBuyer::Bikes() {
    std::vector<Candidate<BikeStaticData>> bikes;
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
        if (bike->PairedCyclistId < 1)
            bikes.push_back({bike->StaticData, 0, {}});
    const std::vector<int> ids = OpenOffers(MarketType::BIKE);
    for (std::size_t place = 0; place < ids.size(); ++place)
        if (ids[place] > 0 && IsForCoins("bike", place)) {
            const BikePtr bike = FindBikeStaticData(ids[place]);
            bikes.push_back({bike, bike->Cost_SoftCurrency,
                             [this, place] { BuyOnMarket(KWYScreenManager::BikeMarket, place); }});
        }
    return bikes;
}

// And back to the hub, from where all ways lead on.
template <typename Deed>
static void Visit(ShopGame& game, const char* market, Deed deed) {
    const auto goTo = [&game](const char* screen) {
        KWYScreenManager::Instance()->GoTo(screen);
        game.Step(1);
        for (AbstractModalController* offer : game.TheApp().FindAll<AbstractModalController>())
            if (offer->IsStillOpen())
                offer->Close(); // he has come for riders
        game.Step(1);
    };
    goTo(market);
    deed();
    goTo(KWYScreenManager::MainScreen);
}

// Their offers are made when somebody looks for the first time in a day, or after its house has
// grown.
void TeamBuyer::LookAtMarkets() {
    const int today = DayOfYear(ServerTime::Now());
    const struct {
        MarketType type;
        const char *screen, *house;
    } markets[] = {{MarketType::RIDER, KWYScreenManager::RiderMarket, "utilities"},
                   {MarketType::BIKE, KWYScreenManager::BikeMarket, "hall"}};
    for (const auto& market : markets) {
        Levels levels;
        int coins = 0;
        const int level = CampBuilder::TheCamp()->PlayerOwnedBuildingLevel(market.house) + 1;
        const bool isPossible =
            PlanHouse(fmt::format("camp_b_{}_lvl{}", market.house, level), levels);
        for (const auto& level : levels)
            coins += PriceOf(*level);
        if (isPossible && !levels.empty() && coins * SHARE_FOR_HOUSES <= Coins())
            Build(levels);
        if (CampBuilder::TheCamp()->IsBuildingUnlocked(market.house) &&
            (PlayerProfile::Instance().GetMarketDayOfYear(market.type) != today ||
             PlayerProfile::Instance().GetMarketBuildingLevelWhenReset(market.type) !=
                 MarketBuilding(market.type).Level()))
            Visit(game, market.screen, [] {});
    }
}

bool TeamBuyer::FindOthers() {
    if (BuyPack())
        return true;
    if (!CampBuilder::TheCamp()->IsBuildingUnlocked("utilities"))
        return false;
    bool isAsked = false;
    Visit(game, KWYScreenManager::RiderMarket, [&] {
        isAsked = game.Find("resetNowButtonParent").IsActive() &&
                  PlayerInventory::Instance().HardCurrencyAmount() >= 5;
        if (isAsked)
            game.Tap("resetNowButtonParent");
        game.Step(1);
    });
    return isAsked;
}

// The best one that he is shown and can pay.
bool TeamBuyer::BuyPack() {
    std::shared_ptr<const ShopPackItem> best;
    for (const auto& pack : ItemDatabase::Instance().GetShopPacksList())
        if (pack->VisibleInShop && !pack->IsBikePack && ConditionsMet(*pack, false) &&
            pack->GetSoftCurrencyPrice() > 0 && pack->GetSoftCurrencyPrice() <= Coins() &&
            !RidersToWin(*pack).empty() && (!best || pack->RarityId > best->RarityId))
            best = pack;
    if (!best)
        return false;
    const int before = Coins();
    PacksController::GiveCyclistPack(
        best->NameLocId, true, "", {},
        {.price = {{Globals::SOFT_KEY, std::uint32_t(best->GetSoftCurrencyPrice())}}});
    game.ClaimPacks();
    spent += before - Coins();
    return true;
}

void TeamBuyer::BuyOnMarket(const char* market, std::size_t place) {
    const int before = Coins();
    Visit(game, market, [&] {
        const auto screen = KWYScreenManager::Instance()->Screen<MarketScreen>(market);
        const auto corners =
            screen->object->FindAll<MarketCard>()[place]->object->ById("buyButton")->Corners();
        game.TapAt((corners[0] + corners[2]) / 2);
        game.WaitUntil([this] {
            const Object* button = game.TheApp().ById("okButton");
            return button && button->IsActive();
        });
        game.Step(1);
        game.Tap("okButton");
        game.Step(1);
    });
    spent += before - Coins();
}

// Purchases

static void Must(bool succeeded, const char* what) {
    if (!succeeded)
        throw std::runtime_error(std::string("the player could not ") + what);
}

void TeamBuyer::Train(const CyclistPtr& rider, bool isMulti) {
    TrainingManager& trainings = TrainingManager::Instance();
    const int before = Coins();
    Must(game.Do(
             [&](auto done, auto failed) { trainings.TrainCyclist(rider, isMulti, done, failed); }),
         "train a rider");
    const TrainingState* running = trainings.GetCurrentTrainingOfCyclist(rider->CyclistId);
    Must(running, "see the training");
    spent += before - Coins();
    const int wait = running->RemainingTimeInSeconds() + 1;
    seconds += wait;
    game.Wait(wait);
    Must(game.Do([&](auto done, auto failed) {
        trainings.FinishTraining(rider->CyclistId, done, failed);
    }),
         "end a training");
}

void TeamBuyer::TrainUpTo(const CyclistPtr& rider, int level) {
    TrainingManager& trainings = TrainingManager::Instance();
    const auto reached = [&] {
        return trainings.GetCurrentBenefitsForCyclist(rider->CyclistId)->CardLevel;
    };
    while (reached() < level) {
        const TrainingBenefitsPtr multi =
            trainings.GetNextLevelBenefitsForCyclist(rider->CyclistId, true);
        Train(rider, multi && multi->CardLevel <= level);
    }
}

// The newcomer takes over the place and the bike.
void TeamBuyer::HireInstead(std::size_t place, const Candidate<CyclistStaticData>& candidate,
                            int level) {
    const CyclistPtr& rider = candidate.row;
    if (candidate.get)
        candidate.get();
    Must(PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId) != nullptr, "hire a rider");
    const int before = Team()->Cyclists[place]->CyclistId();
    if (const BikeDataPtr bike = BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(before))
        Must(game.Do([&](auto done, auto failed) {
            BikeManager::Instance().ChangeBike(rider->CyclistId, bike->GeneratedBikeId, done,
                                               failed);
        }),
             "give him the bike");
    GameDataManager::Instance().PlayerStateData().ReplaceCyclist(
        0, int(place), std::make_shared<CyclistData>(rider, Team()));
    TrainUpTo(rider, level);
}

void TeamBuyer::Improve(int bikeId, BikePartType part) {
    BikeManager& bikes = BikeManager::Instance();
    const int before = Coins();
    Must(game.Do([&](auto done, auto failed) {
        bikes.UpgradeBike(bikes.GetBikeData(bikeId), part, done, failed);
    }),
         "improve a bike");
    spent += before - Coins();
    const int wait = bikes.GetBikeData(bikeId)->UpgradeData.RemainingTimeInSeconds() + 1;
    seconds += wait;
    game.Wait(wait);
    Must(game.Do([&](auto done, auto failed) {
        bikes.FinishBikeUpgrade(bikes.GetBikeData(bikeId), done, failed);
    }),
         "take the bike out of the workshop");
}

// One builder does all of it, and the player waits for him.
void TeamBuyer::Build(const Levels& levels) {
    const auto camp = CampBuilder::TheCamp();
    for (const auto& level : levels) {
        if (!camp->IsBuildingUnlocked(level->Type)) {
            const int before = Coins();
            CampBuilder::BuyDoor(*level);
            game.WaitUntil([&] { return camp->IsBuildingUnlocked(level->Type); });
            spent += before - Coins();
        }
        const auto house = camp->GetBuilding(level->Type);
        const auto isAnswered = [&house] { return !house->IsWaitingForServerResponse(); };
        const int before = Coins();
        Must(house->StartUpgrade(), "build a house");
        game.WaitUntil(isAnswered);
        spent += before - Coins();
        const double wait = house->GetTimeLeft().TotalSeconds() + 1;
        seconds += wait;
        game.Wait(wait);
        Must(house->SpeedupUpgrade(), "see a house done");
        game.WaitUntil(isAnswered);
        Must(house->GetLevel() >= level->Level, "own the house that he has built");
    }
}

void TeamBuyer::GiveBike(const Candidate<BikeStaticData>& candidate, const CyclistPtr& rider) {
    if (candidate.get)
        candidate.get();
    const std::vector<BikeDataPtr>& bikes = BikeManager::Instance().BikesDataList();
    const auto free = std::find_if(bikes.begin(), bikes.end(), [&](const BikeDataPtr& bike) {
        return bike->PairedCyclistId < 1 && bike->StaticData == candidate.row;
    });
    Must(free != bikes.end(), "buy a bike");
    Must(game.Do([&, number = (*free)->GeneratedBikeId](auto done, auto failed) {
        BikeManager::Instance().ChangeBike(rider->CyclistId, number, done, failed);
    }),
         "give a rider his new bike");
}

} // namespace Kwy
