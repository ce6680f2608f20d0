#pragma once

#include <string>
#include <vector>

namespace Kwy {

// The price of an offer, and what the game asks for the same contents elsewhere, in the same
// currency.
struct OfferWorth {
    std::string id, gives, price;
    double cost = 0, worth = 0; // cash or coins
    double says = 0;            // the gain that it promises: 0.5 for "+50%"

    double Gain() const { return worth / cost - 1; }
    bool SaysTooMuch() const { return !(says <= Gain() + 0.005); } // shown in whole percent
};

// All offers that cost something, and the packages of the shop's featured page. Needs a started
// game.
std::vector<OfferWorth> WeighOffers();

} // namespace Kwy
