#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "shop/offers/PromotionWidgets.h"

namespace Kwy {

// The contents of an offer in two rows: the main things above, additional ones below. Hub, shop and
// popup use it. A view leaves out the widgets that it has no room for.
class PromotionContents : public Component {
public:
    // Gives the number of main things.
    int Show(const PromotionData& promotion, const DescriptionParam& description = {});
    bool ShowsMore() const { return showsMore; } // whether there is a lower row

protected:
    void Wire(Wiring& w) override;

private:
    struct Row {
        Ref<Object> parent;
        Ref<CombinedPromotionPopupBikeSingle> bikeParts;
        Ref<CombinedPromotionPopupBoostersSingle> boosters;
        Ref<CombinedPromotionPopupSmallItem> hard, soft, spinTokens, stamina;
    };
    void Place(const Component& thing);

    Ref<CombinedPromotionPopupCyclist> cyclistContent, bikeContent;
    Ref<CombinedPromotionPopupCyclistSimple> cyclistPortrait, bikePortrait;
    Ref<CombinedPromotionPopupPack> packContent;
    Row upper, lower;
    bool onlyRiderOrBike = false; // on the hub a rider or a bike is the only main thing
    int count = 0;
    bool showsMore = false;
};

// The price of an offer: an amount of coins or cash, or the store's text.
class PromotionPrice : public Component {
public:
    void Show(const PromotionData& promotion, const std::string& forAPresent);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> ingamePrice;
    Ref<Text> ingamePriceLabel, realMoneyPriceLabel;
    Ref<Image> priceIcon;
    PicturePtr coinSprite, cashSprite;
};

} // namespace Kwy
