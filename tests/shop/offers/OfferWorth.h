#pragma once

#include <string>
#include <vector>

namespace Kwy {

// What an offer costs, and what the game itself asks for the same things, in the same currency.
struct OfferWorth {
    std::string id, gives, price;
    double cost = 0, worth = 0; // cash or coins
    double says = 0;            // a share of the cost: 0.5 for "+50%"

    double Gain() const { return worth / cost - 1; }
    bool SaysTooMuch() const { return !(says <= Gain() + 0.005); } // it is shown in whole percent
};

// All offers that are sold, and the packages of the shop's featured page. Needs a started game.
std::vector<OfferWorth> WeighOffers();

} // namespace Kwy
