#include "shop/offers/OfferWorth.h"
#include "team/TeamGame.h"

namespace Kwy {

TEST(OfferWorth, IsWhatEachOfferSays) {
    TeamGame game;
    const std::vector<OfferWorth> offers = WeighOffers();
    EXPECT_GT(offers.size(), 10u);
    for (const OfferWorth& offer : offers)
        EXPECT_FALSE(offer.SaysTooMuch())
            << offer.id << " says +" << offer.says * 100 << " % and gives " << offer.gives
            << ", which is worth " << offer.worth << " for " << offer.cost;
}

} // namespace Kwy
