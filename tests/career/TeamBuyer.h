#pragma once

#include "team/BikeData.h"

#include <functional>
#include <vector>

namespace Kwy {

class TeamGame;

// What a steady player does with his coins: whatever makes the five riders of his team most better
// for its price. Riders and bikes come from a market that the game does not have yet, at the prices
// of its tables.
class TeamBuyer {
public:
    explicit TeamBuyer(TeamGame& game) : game(game) {}

    // Buys until the team is worth that much. What he cannot afford yet he saves for.
    void Reach(float value);

    int Spent() const { return spent; }              // coins, since the first day
    double SecondsWaited() const { return seconds; } // for trainings and parts
    static float TeamValue();

private:
    struct Purchase {
        int coins = 0;
        float gain = 0; // of one rider's value
        std::function<void()> make;
    };
    std::vector<Purchase> Offers();
    void OfferTrainings(const CyclistDataPtr& rider, std::vector<Purchase>& offers);
    void OfferNewRiders(std::size_t place, std::vector<Purchase>& offers);
    void OfferParts(const CyclistDataPtr& rider, std::vector<Purchase>& offers);
    void OfferBikes(const CyclistDataPtr& rider, std::vector<Purchase>& offers);

    void Pay(int coins);
    void Train(const CyclistPtr& rider, bool isMulti);
    void TrainUpTo(const CyclistPtr& rider, int level);
    void HireInstead(std::size_t place, const CyclistPtr& rider, int level);
    void Improve(int bikeId, BikePartType part);
    void BuyBike(const BikePtr& bike, const CyclistPtr& rider);

    TeamGame& game;
    int spent = 0;
    double seconds = 0;
};

} // namespace Kwy
