#pragma once

#include "player/ICampHandlerService.h"
#include "sponsors/SponsorsHandler.h"
#include "team/BikeData.h"

#include <functional>
#include <vector>

namespace Kwy {

struct ShopGame;

// The best sponsor that would accept the player.
Sponsors::SponsorConfigPtr BestSponsor();

// Spends coins as a steady player does: on whatever improves his five riders most for its price. He
// gets riders as every player does: on the day's markets, and out of packs. If something needs a
// larger building, he also pays for that.
class TeamBuyer {
public:
    explicit TeamBuyer(ShopGame& game) : game(game) {}

    // Buys until the team is worth that much, and saves for what he cannot afford yet.
    void Reach(float value);

    // Looks after his buildings and his sponsor. Returns the coins that the buildings gave.
    int VisitCamp();

    int Spent() const { return spent; }              // coins, since the start of the career
    double SecondsWaited() const { return seconds; } // for trainings, bike parts and buildings
    static float TeamValue();

private:
    struct Purchase {
        int coins = 0;
        float gain = 0; // in the value of one rider
        std::function<void()> make;
        std::string house = {}; // the building that it needs first
    };
    std::vector<Purchase> Offers();
    // A rider or bike that he can have today. `get` is empty for a rider whom he has already.
    template <typename Row>
    struct Candidate {
        std::shared_ptr<Row> row;
        int coins = 0;
        std::function<void()> get;
    };
    std::vector<Candidate<CyclistStaticData>> NewRiders();
    std::vector<Candidate<BikeStaticData>> NewBikes();
    void OfferTrainings(const CyclistDataPtr& rider, std::vector<Purchase>& offers);
    void OfferNewRiders(std::vector<Purchase>& offers);
    void OfferParts(const CyclistDataPtr& rider, std::vector<Purchase>& offers);
    void OfferBikes(const CyclistDataPtr& rider, std::vector<Purchase>& offers);

    using Levels = std::vector<CampBuilder::UpgradableEntityConfigPtr>;
    static bool PlanHouse(const std::string& label, Levels& levels);
    void AddHouse(Purchase& purchase, std::vector<Purchase>& offers);
    void Build(const Levels& levels);
    void Grow(const char* house); // buys a level of it, if that costs only a part of his coins
    int EmptyHouses();
    static void SignSponsor();

    void LookAtMarkets();
    bool FindOthers(); // gets new offers for cash, or opens a pack
    bool BuyPack();
    void BuyOnMarket(MarketType market, int id);
    void Train(const CyclistPtr& rider, bool isMulti);
    void TrainUpTo(const CyclistPtr& rider, int level);
    void HireInstead(std::size_t place, const Candidate<CyclistStaticData>& rider, int level);
    void Improve(int bikeId, BikePartType part);
    void GiveBestBike(const CyclistPtr& rider);

    ShopGame& game;
    int spent = 0;
    double seconds = 0;
};

} // namespace Kwy
