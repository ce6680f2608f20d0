#include "career/TeamBuyer.h"

#include "camp/CampDataHandler.h"
#include "camp/UpgradePopup.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/ShopGame.h"
#include "shop/market/MarketScreen.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"
#include "sponsors/SponsorsHandler.h"
#include "team/BikeManager.h"
#include "team/LabelOfMissing.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace Kwy {

constexpr float SADDLE = 65; // a bike's skill is divided by the sum of its weight and this
constexpr int MOST_SEARCHES = 12;
constexpr int MOST_TAPS = 5; // on one BUY button
// Packs, and buildings that no purchase needs, may cost half of his coins. He saves for a purchase
// that gains more than twice as much for its price.
constexpr int SHARE = 2;
constexpr int LEVELS_AT_ONCE = 5; // in the training of a new rider
constexpr float ENOUGH = 0.9f;    // of the recommended value: a weaker team buys without saving

static const TeamDataPtr& Team() {
    return PlayerState().TeamDataList.front();
}

static void Must(bool succeeded, const char* what) {
    if (!succeeded)
        throw std::runtime_error(std::string("the player could not ") + what);
}

static int Coins() {
    return PlayerInventory::Instance().SoftCurrencyAmount();
}

// His value as the market's cards show it.
static float ValueWhenTrained(const CyclistPtr& rider, int level) {
    CyclistData trained(rider);
    trained.SetPredefinedTrainingData(
        TrainingManager::Instance().GetBenefitsForCyclistCard(rider->LeagueLevel, level));
    return trained.GetOverallValue_RiderOnly();
}

static int CoinsOf(const Price& price) {
    return int(price.ValueOr(Globals::SOFT_KEY, 0));
}

// The price of a building's level, and of unlocking the building if it is locked.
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
    int searches = 0, inVain = 0; // a building does not improve a rider by itself
    while (TeamValue() < value && inVain < MOST_SEARCHES) {
        const float before = TeamValue();
        LookAtMarkets();
        std::vector<Purchase> offers = Offers();
        const auto best = [&offers] {
            return std::max_element(offers.begin(), offers.end(),
                                    [](const Purchase& a, const Purchase& b) {
                                        return a.gain * float(b.coins) < b.gain * float(a.coins);
                                    });
        };
        const Purchase wished = offers.empty() ? Purchase() : *best();
        std::erase_if(offers, [](const Purchase& offer) { return offer.coins > Coins(); });
        const bool isInNeed = before < value * ENOUGH;
        if (offers.empty()) {
            if (isInNeed && ++searches <= MOST_SEARCHES && FindOthers())
                continue;
            return;
        }
        const Purchase& now = *best();
        if (!isInNeed && now.gain * float(wished.coins) * SHARE < wished.gain * float(now.coins))
            return;
        now.make();
        inVain = TeamValue() > before ? 0 : inVain + 1;
    }
}

std::vector<TeamBuyer::Purchase> TeamBuyer::Offers() {
    std::vector<Purchase> offers;
    OfferNewRiders(offers);
    for (const CyclistDataPtr& rider : Team()->Cyclists) {
        OfferTrainings(rider, offers);
        OfferParts(rider, offers);
        OfferBikes(rider, offers);
    }
    std::erase_if(offers, [](const Purchase& one) { return one.gain <= 0; });
    std::vector<Purchase> possible;
    for (Purchase& offer : offers)
        AddHouse(offer, possible);
    return possible;
}

// If the purchase needs a larger building, he builds that first, and the offer has the price of
// both. If his level is too low for the building, he drops the purchase.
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
    if (PlayerState().Level() < camp->GetBuildingRequiredXPLevel(wished->Type))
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

// Offers several levels at once if he has the coins.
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
                          LabelOfMissing(RequirementsOfTraining(ValueWhenTrained(row, level)))});
        return;
    }
}

static bool IsInTeam(int riderId) {
    const std::vector<CyclistDataPtr>& riders = Team()->Cyclists;
    return std::any_of(riders.begin(), riders.end(), [riderId](const CyclistDataPtr& rider) {
        return rider->CyclistId() == riderId;
    });
}

static float Fit(const BikeStaticData& bike, const CyclistPtr& rider) {
    return GameDataManager::Instance().GetSpecialityPairingBonus(bike.Speciality, rider->CyclistId);
}

static float ValueFor(const CyclistPtr& rider, const BikeStaticData& newBike) {
    return newBike.Mean() * 100 / (newBike.Weight + SADDLE) * Fit(newBike, rider);
}

static float ValueFor(const CyclistPtr& rider, const BikeDataPtr& bike) {
    return bike ? bike->GetOverallValue(true) * Fit(*bike->StaticData, rider) : 0;
}

// The best bike that no other rider of the team rides. The rider who is replaced leaves his.
static BikeDataPtr BestBikeFor(const CyclistPtr& rider, int whoGoes = 0) {
    BikeDataPtr best;
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList()) {
        const int owner = bike->PairedCyclistId;
        if ((owner == rider->CyclistId || owner == whoGoes || !IsInTeam(owner)) &&
            ValueFor(rider, bike) > ValueFor(rider, best))
            best = bike;
    }
    return best;
}

// A rider who is better than the weakest, with the training and the bike that he needs for that.
void TeamBuyer::OfferNewRiders(std::vector<Purchase>& offers) {
    const std::vector<CyclistDataPtr>& team = Team()->Cyclists;
    const auto weakest = std::min_element(team.begin(), team.end(),
                                          [](const CyclistDataPtr& a, const CyclistDataPtr& b) {
                                              return a->GetOverallValue() < b->GetOverallValue();
                                          });
    const std::size_t place = std::size_t(weakest - team.begin());
    const float value = (*weakest)->GetOverallValue();
    const auto newBikes = NewBikes();
    TrainingManager& trainings = TrainingManager::Instance();
    for (const auto& candidate : NewRiders()) {
        const CyclistPtr& rider = candidate.row;
        const TrainingBenefitsPtr trained =
            trainings.GetCurrentBenefitsForCyclist(rider->CyclistId);
        const int first = trained ? trained->CardLevel : 1;
        const float ownBike = ValueFor(rider, BestBikeFor(rider, (*weakest)->CyclistId()));
        int coins = candidate.coins;
        for (int level = first; level <= trainings.MaxLevelOfTrainingForLeague(rider->LeagueLevel);
             ++level) {
            coins += level > first ? TrainingPrice(rider->LeagueLevel, level) : 0;
            if ((level - first) % LEVELS_AT_ONCE > 0)
                continue;
            const float gain = ValueWhenTrained(rider, level) - value;
            const std::string house =
                level > first
                    ? LabelOfMissing(RequirementsOfTraining(ValueWhenTrained(rider, level - 1)))
                    : "";
            const auto hire = [=, this] { HireInstead(place, candidate, level); };
            offers.push_back({coins, gain + ownBike, hire, house});
            for (const auto& bike : newBikes)
                if (const float newBike = ValueFor(rider, *bike.row); newBike > ownBike)
                    offers.push_back({coins + bike.coins, gain + newBike,
                                      [hire, bike] {
                                          bike.get();
                                          hire();
                                      },
                                      house});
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
        offers.push_back({next->Price_SoftCurrency,
                          skill * 100 / (bike->StaticData->Weight + SADDLE) *
                              Fit(*bike->StaticData, rider->StaticData),
                          [=, this] { Improve(bike->GeneratedBikeId, part); },
                          LabelOfMissing(RequirementsOfPart(bike, part))});
    }
}

void TeamBuyer::OfferBikes(const CyclistDataPtr& rider, std::vector<Purchase>& offers) {
    const CyclistPtr& row = rider->StaticData;
    const BikeDataPtr now =
        BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(row->CyclistId);
    const float value = ValueFor(row, now);
    if (const BikeDataPtr best = BestBikeFor(row); best != now)
        offers.push_back({0, ValueFor(row, best) - value, [this, row] { GiveBestBike(row); }});
    for (const auto& bike : NewBikes())
        offers.push_back({bike.coins, ValueFor(row, *bike.row) - value, [this, row, bike] {
                              bike.get();
                              GiveBestBike(row);
                          }});
}

// --- Where riders and bikes come from

static bool IsForCoins(const char* market, std::size_t place) {
    return GameDataManager::Instance().GetSimpleDataString(
               fmt::format("{}_market_price_type_slot_{}", market, place + 1),
               place == 1 ? Globals::HARD_KEY : Globals::SOFT_KEY) == Globals::SOFT_KEY;
}

// Without riders whom he has got from a pack meanwhile.
static std::vector<int> OpenOffers(MarketType market) {
    std::vector<int> ids = PlayerProfile::Instance().GetMarketProposedIds(market);
    ids.resize(std::min(ids.size(), std::size_t(MarketBuilding(market).OpenSlots())));
    if (market == MarketType::RIDER)
        std::ranges::replace_if(
            ids, [](int id) { return PlayerInventory::Instance().GetOwnedCyclist(id) != nullptr; },
            MarketCard::ALREADY_BOUGHT_VALUE);
    return ids;
}

std::vector<TeamBuyer::Candidate<CyclistStaticData>> TeamBuyer::NewRiders() {
    std::vector<Candidate<CyclistStaticData>> riders;
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        if (!IsInTeam(id))
            riders.push_back({FindCyclistStaticData(id), 0, {}});
    const std::vector<int> ids = OpenOffers(MarketType::RIDER);
    for (std::size_t place = 0; place < ids.size(); ++place)
        if (ids[place] > 0 && IsForCoins("rider", place)) {
            const CyclistPtr rider = FindCyclistStaticData(ids[place]);
            riders.push_back({rider, rider->EstimatedValueInSoftCurrency,
                              [this, id = ids[place]] { BuyOnMarket(MarketType::RIDER, id); }});
        }
    return riders;
}

std::vector<TeamBuyer::Candidate<BikeStaticData>> TeamBuyer::NewBikes() {
    std::vector<Candidate<BikeStaticData>> bikes;
    const std::vector<int> ids = OpenOffers(MarketType::BIKE);
    for (std::size_t place = 0; place < ids.size(); ++place)
        if (ids[place] > 0 && IsForCoins("bike", place)) {
            const BikePtr bike = FindBikeStaticData(ids[place]);
            bikes.push_back({bike, bike->Cost_SoftCurrency,
                             [this, id = ids[place]] { BuyOnMarket(MarketType::BIKE, id); }});
        }
    return bikes;
}

// Closes all that has opened by itself: he wants riders.
static bool CloseOffers(ShopGame& game) {
    bool isAnyOpen = false;
    for (AbstractModalController* offer : game.TheApp().FindAll<AbstractModalController>())
        if (offer->IsStillOpen()) {
            isAnyOpen = true;
            offer->Close();
        }
    game.Step(1);
    return isAnyOpen;
}

// Does this, and goes back to the hub, from where everything can be reached.
template <typename Deed>
static void Visit(ShopGame& game, const char* market, Deed deed) {
    const auto goTo = [&game](const char* screen) {
        KWYScreenManager::Instance()->GoTo(screen);
        game.Step(1);
        for (int looks = 0; looks < 4 && CloseOffers(game); ++looks) {
        }
    };
    goTo(market);
    deed();
    goTo(KWYScreenManager::MainScreen);
}

// Markets make new offers when the player opens them for the first time in a day, or after their
// building has got a new level.
void TeamBuyer::LookAtMarkets() {
    const int today = DayOfYear(ServerTime::Now());
    const struct {
        MarketType type;
        const char *screen, *house;
    } markets[] = {{MarketType::RIDER, KWYScreenManager::RiderMarket, "utilities"},
                   {MarketType::BIKE, KWYScreenManager::BikeMarket, "hall"}};
    for (const auto& market : markets) {
        Grow(market.house);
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

// Buys the best pack that is shown and that he can pay. He needs cash only for that and for new
// offers.
bool TeamBuyer::BuyPack() {
    std::shared_ptr<const ShopPackItem> best;
    ItemsCollection price;
    for (const auto& pack : ItemDatabase::Instance().GetShopPacksList()) {
        const int coins = pack->GetSoftCurrencyPrice(), cash = pack->GetHardCurrencyPrice();
        const bool isForCoins = coins > 0 && coins * SHARE <= Coins();
        const bool isForCash = cash > 0 && cash <= PlayerInventory::Instance().HardCurrencyAmount();
        if (!pack->VisibleInShop || pack->IsBikePack || !(isForCoins || isForCash) ||
            !ConditionsMet(*pack, false) || RidersToWin(*pack).empty() ||
            (best && pack->RarityId <= best->RarityId))
            continue;
        best = pack;
        price = isForCoins ? ItemsCollection{{Globals::SOFT_KEY, std::uint32_t(coins)}}
                           : ItemsCollection{{Globals::HARD_KEY, std::uint32_t(cash)}};
    }
    if (!best)
        return false;
    const int before = Coins();
    PacksController::GiveCyclistPack(best->NameLocId, true, "", {}, {.price = price});
    game.ClaimPacks();
    spent += before - Coins();
    return true;
}

// At midnight the market's offers change, and a special offer may open just before his tap: he
// closes it and taps again.
void TeamBuyer::BuyOnMarket(MarketType market, int id) {
    const char* name =
        market == MarketType::BIKE ? KWYScreenManager::BikeMarket : KWYScreenManager::RiderMarket;
    const int before = Coins();
    Visit(game, name, [&] {
        for (int taps = 0;; ++taps) {
            CloseOffers(game);
            const std::vector<int> ids = OpenOffers(market);
            const auto place = std::find(ids.begin(), ids.end(), id) - ids.begin();
            if (std::size_t(place) == ids.size())
                break;
            Must(taps < MOST_TAPS, "buy on the market");
            const auto screen = KWYScreenManager::Instance()->Screen<MarketScreen>(name);
            const MarketCard& card = *screen->object->FindAll<MarketCard>()[std::size_t(place)];
            const auto corners = card.object->ById("buyButton")->Corners();
            game.TapAt((corners[0] + corners[2]) / 2);
            game.Step(2);
        }
    });
    spent += before - Coins();
}

// --- Purchases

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

void TeamBuyer::HireInstead(std::size_t place, const Candidate<CyclistStaticData>& candidate,
                            int level) {
    const CyclistPtr& rider = candidate.row;
    const int before = Coins();
    if (candidate.get)
        candidate.get();
    if (candidate.get && Coins() == before)
        return; // that place has another offer by now
    Must(PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId) != nullptr, "hire a rider");
    PlayerState().ReplaceCyclist(0, int(place), std::make_shared<CyclistData>(rider, Team()));
    GiveBestBike(rider);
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

// He has one builder, so the levels are built one after the other, and he waits.
void TeamBuyer::Build(const Levels& levels) {
    const auto camp = CampBuilder::TheCamp();
    for (const auto& level : levels) {
        if (!camp->IsBuildingUnlocked(level->Type)) {
            const int before = Coins();
            CampBuilder::UnlockForPrice(*level);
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

void TeamBuyer::Grow(const char* house) {
    Levels levels;
    int coins = 0;
    const int next = CampBuilder::TheCamp()->PlayerOwnedBuildingLevel(house) + 1;
    const bool isPossible = PlanHouse(fmt::format("camp_b_{}_lvl{}", house, next), levels);
    for (const auto& level : levels)
        coins += PriceOf(*level);
    if (isPossible && !levels.empty() && coins * SHARE <= Coins())
        Build(levels);
}

int TeamBuyer::VisitCamp() {
    SignSponsor();
    const int found = EmptyHouses();
    Grow(CampBuilder::CAMP_MERCH_SHOP_TYPE);
    Grow(CampBuilder::CAMP_CLUB_HOUSE_TYPE);
    return found;
}

// A building never holds more than it has room for.
int TeamBuyer::EmptyHouses() {
    int found = 0;
    for (const auto& house : CampBuilder::TheCamp()->GetBuildings()) {
        const int before = Coins();
        if (!CampBuilder::TheCamp()->IsBuildingUnlocked(house->GetType()) ||
            !house->ClaimProducedItems())
            continue;
        game.WaitUntil([&house] { return !house->IsWaitingForServerResponse(); });
        const auto& made = *house->GetConfig()->item->GetProducerConfig();
        const int coins = Coins() - before;
        const bool isForCoins = made.ProducedItemLabel == Globals::SOFT_KEY;
        Must(isForCoins ? coins > 0 && coins <= int(made.Max) : coins == 0, "empty a house");
        found += coins;
    }
    return found;
}

Sponsors::SponsorConfigPtr BestSponsor() {
    Sponsors::SponsorConfigPtr best;
    for (const Sponsors::SponsorConfigPtr& one : Sponsors::TheSponsors()->GetSponsorsConfigs())
        if (one->BuildingRequirement.empty() ||
            CampBuilder::TheCamp()->HasBuildingLevelOrHigher(one->BuildingRequirement))
            best = one;
    return best;
}

void TeamBuyer::SignSponsor() {
    const auto sponsors = Sponsors::TheSponsors();
    if (!sponsors->GetSigned())
        sponsors->Sign(*BestSponsor());
}

void TeamBuyer::GiveBestBike(const CyclistPtr& rider) {
    BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr best = BestBikeFor(rider);
    if (best != bikes.GetCurrentBikeForCyclistAllowNull(rider->CyclistId))
        Must(game.Do([&](auto done, auto failed) {
            bikes.ChangeBike(rider->CyclistId, best->GeneratedBikeId, done, failed);
        }),
             "give a rider his bike");
}

} // namespace Kwy
