#include "career/TeamBuyer.h"

#include "data/GameDataManager.h"
#include "integration/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

#include <algorithm>
#include <stdexcept>

namespace Kwy {

constexpr float SADDLE = 65; // a bike's skill counts for its weight and this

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
    while (TeamValue() < value) {
        const std::vector<Purchase> offers = Offers();
        const auto best = std::max_element(
            offers.begin(), offers.end(), [](const Purchase& a, const Purchase& b) {
                return a.gain * float(b.coins) < b.gain * float(a.coins);
            });
        if (best == offers.end() || best->coins > Coins())
            return;
        best->make();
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
    return offers;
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
                          [this, row, isMulti] { Train(row, isMulti); }});
        return;
    }
}

// A rarer one of his speciality, and the training without which he would be no better.
void TeamBuyer::OfferNewRiders(std::size_t place, std::vector<Purchase>& offers) {
    const CyclistPtr now = Team()->Cyclists[place]->StaticData;
    const float value = Team()->Cyclists[place]->GetOverallValue_RiderOnly();
    const std::vector<CyclistPtr>& riders = GameDataManager::Instance().CyclistsStaticDataList;
    for (int league = int(now->LeagueLevel) + 1; league < LEAGUE_CATEGORIES; ++league) {
        const auto found = std::find_if(riders.begin(), riders.end(), [&](const CyclistPtr& one) {
            return int(one->LeagueLevel) == league && one->Type == now->Type &&
                   one->AvailableInShop &&
                   !PlayerInventory::Instance().GetOwnedCyclist(one->CyclistId);
        });
        if (found == riders.end())
            continue;
        const CyclistPtr& rider = *found;
        int coins = rider->EstimatedValueInSoftCurrency;
        const int levels =
            TrainingManager::Instance().MaxLevelOfTrainingForLeague(rider->LeagueLevel);
        for (int level = 1; level <= levels; ++level) {
            coins += level > 1 ? TrainingPrice(rider->LeagueLevel, level) : 0;
            offers.push_back({coins, ValueWhenTrained(rider, level) - value,
                              [=, this] { HireInstead(place, rider, level); }});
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
                          skill * 100 / (bike->StaticData->Weight + SADDLE),
                          [=, this] { Improve(bike->GeneratedBikeId, part); }});
    }
}

void TeamBuyer::OfferBikes(const CyclistDataPtr& rider, std::vector<Purchase>& offers) {
    const BikeDataPtr now = rider->BikeData();
    for (const BikePtr& bike : GameDataManager::Instance().BikesStaticDataList)
        if (bike->Speciality == rider->StaticData->Type && bike->AvailableInShop &&
            (!now || bike->Rarity > now->StaticData->Rarity))
            offers.push_back(
                {bike->Cost_SoftCurrency,
                 bike->Mean() * 100 / (bike->Weight + SADDLE) - rider->GetOverallValue_BikeOnly(),
                 [=, this, row = rider->StaticData] { BuyBike(bike, row); }});
}

// Purchases

static void Must(bool succeeded, const char* what) {
    if (!succeeded)
        throw std::runtime_error(std::string("the player could not ") + what);
}

void TeamBuyer::Pay(int coins) {
    Must(game.Do([coins](const Callback<>& done, const ErrorCallback& failed) {
        PlayerInventory::Instance().RemoveCurrencies(
            coins, 0, App::Current().Runner().Bind([=](bool paid) { paid ? done() : failed({}); }));
    }),
         "pay");
    spent += coins;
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
void TeamBuyer::HireInstead(std::size_t place, const CyclistPtr& rider, int level) {
    Pay(rider->EstimatedValueInSoftCurrency);
    Must(game.Do([&](auto done, auto failed) {
        OrbituneManager::Instance().GiveCyclist(rider->CyclistId, 1, 0, done, failed);
    }),
         "hire a rider");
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

void TeamBuyer::BuyBike(const BikePtr& bike, const CyclistPtr& rider) {
    Pay(bike->Cost_SoftCurrency);
    const int number = BikeManager::NewGeneratedId();
    Must(game.Do([&](auto done, auto failed) {
        BikeManager::Instance().CreateNewBikesData({{bike, number}}, done, failed);
    }),
         "buy a bike");
    Must(game.Do([&](auto done, auto failed) {
        BikeManager::Instance().ChangeBike(rider->CyclistId, number, done, failed);
    }),
         "give a rider his new bike");
}

} // namespace Kwy
