#pragma once

#include <array>
#include <string>
#include <vector>

namespace Kwy {

// What the shop's wares are worth, by the tables and the catalogue that the game has loaded.

// The mean of a season's stages, each won for the first time with all stars.
double CoinsOfStage(int season);
double CoinsOfSeason(int season); // all of its stages
// What so much stamina earns on stages that are won already.
double CoinsForStamina(int tickets, int season);

struct PackageWorth {
    std::string label;
    double price = 0; // in money
    int coins = 0;
    std::array<double, 5> stages{}; // stages that pay as much, by season
};
std::vector<PackageWorth> WorthOfCoinPackages(); // from the cheapest on

// Riders and bikes count at the price of the tables, in the currency that pays for the pack; for
// one that costs money, in the coins that the same money buys.
struct PackWorth {
    std::string name;
    std::string currency;
    double price = 0, content = 0;
    double resale = 0; // coins, if he sells what it holds and gives the parts to his clan
    bool isOnceADay = false;
    double Share() const { return content / price; }
};
std::vector<PackWorth> WorthOfPacks();

std::string ShopTable();

} // namespace Kwy
