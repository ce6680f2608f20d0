#include "Figure.h"
#include "HubWindow.h"

#include "base/Clock.h"
#include "data/GameDataManager.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/OfferWorth.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionRules.h"
#include "team/TeamGame.h"

#include <fmt/format.h>

#include <stdexcept>

// Is each offer worth what it says? `./bench offers` prints them all.
namespace Kwy {

FIGURE("offers that say too much", "") {
    TeamGame game;
    const bool isAskedFor = FigureWord() == "offers";
    if (isAskedFor)
        fmt::print("{:<20}{:<38}{:>14}{:>10}{:>10}{:>8}\n", "offer", "gives", "price", "worth",
                   "gains", "says");
    int tooMuch = 0;
    for (const OfferWorth& offer : WeighOffers()) {
        tooMuch += offer.SaysTooMuch();
        if (isAskedFor)
            fmt::print("{:<20}{:<38}{:>14}{:>10.0f}{:>9.0f}%{:>8}\n", offer.id, offer.gives,
                       offer.price, offer.worth, offer.Gain() * 100,
                       offer.says > 0 ? fmt::format("{}+{:.0f}%", offer.SaysTooMuch() ? "! " : "",
                                                    offer.says * 100)
                                      : "");
    }
    if (isAskedFor && tooMuch > 0)
        throw std::runtime_error(fmt::format("{} offers say too much", tooMuch));
    return tooMuch;
}

// This happens in the frame in which a screen changes.
FIGURE("offers checked", "ms") {
    TeamGame game;
    game.Wait(25 * 3600);
    std::vector<double> times;
    for (int i = 0; i < 200; ++i) {
        const double begin = MeasuredSeconds();
        for (const PromotionStaticData& offer :
             GameDataManager::Instance().PromotionsStaticDataList)
            ShouldPromotionBeStarted(offer, {PromotionWhenToStart::SCREEN_EXIT, "Stages", true});
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(std::move(times));
}

FIGURE("longest frame, boosters", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.LongestFrameAfter([] { BoosterSelectionWidget::InScene()->OpenClicked(); });
}

FIGURE("longest frame, an offer's popup", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {});
    return hub.LongestFrameAfter([] {
        const auto offer = std::make_shared<PromotionData>();
        offer->StartPromotion(302);
        KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(offer, false, true);
    });
}

} // namespace Kwy
