#include "shop/offers/PromotionContents.h"

#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Globals.h"
#include "shop/offers/PromotionData.h"
#include "team/Wording.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(PromotionContents);
REGISTER_COMPONENT(PromotionPrice);

namespace {

// Shows the widget if the thing is there, and hides it otherwise. Some views lack the widget.
template <typename Widget, typename Fill>
bool ShowIf(bool isThere, const Ref<Widget>& widget, Fill fill) {
    if (!widget)
        return false;
    widget->object->SetActive(isThere);
    if (isThere)
        fill(*widget);
    return isThere;
}

// Scales the row down if its contents are too wide.
void FitIntoRoom(Object& row) {
    const float room = row.Size().x * row.Scale().x;
    const float wish = std::max(room, row.Get<LayoutGroup>()->ContentSize().x);
    row.SetSize({wish, row.Size().y});
    row.SetScale(room / wish);
}

} // namespace

void PromotionContents::Wire(Wiring& w) {
    WIRE_OPTIONAL(cyclistContent, bikeContent, cyclistPortrait, bikePortrait, packContent);
    w("upperContentsParent", upper.parent);
    w("bikePartsUpperContent", upper.bikeParts);
    w("boosterUpperContent", upper.boosters);
    w("hardUpperContent", upper.hard);
    w("softUpperContent", upper.soft);
    w("spinTokenUpperContent", upper.spinTokens);
    w("staminaUpperContent", upper.stamina);
    w.Optional("lowerContentsParent", lower.parent);
    w.Optional("bikePartsLowerContent", lower.bikeParts);
    w.Optional("boosterLowerContent", lower.boosters);
    w.Optional("hardLowerContent", lower.hard);
    w.Optional("softLowerContent", lower.soft);
    w.Optional("spinTokenLowerContent", lower.spinTokens);
    w.Optional("staminaLowerContent", lower.stamina);
    WIRE_OPTIONAL(onlyRiderOrBike);
}

// Adds a thing to the row. Of three things the first is in the middle.
void PromotionContents::Place(const Component& thing) {
    thing.object->SetIndex(count == 2 ? 2 : 0);
    ++count;
}

int PromotionContents::Show(const PromotionData& promotion, const DescriptionParam& description) {
    const PromotionStaticData* offer = promotion.StaticData();
    count = 0;
    showsMore = false;
    if (!offer)
        return 0;
    const bool isRider = offer->ShouldGiveCyclist() && promotion.CyclistIdDataToGive > 0;
    const bool isBike = promotion.BikeIdDataToGive >= 1;
    const bool isOpen = !onlyRiderOrBike || (!isRider && !isBike); // whether other things are shown
    const auto place = [this](bool isShown, const auto& widget) {
        if (isShown)
            Place(*widget);
    };
    place(
        ShowIf(isBike, bikeContent, [&](auto& card) { card.Setup(promotion, description, true); }),
        bikeContent);
    place(ShowIf(isRider, cyclistContent, [&](auto& card) { card.Setup(promotion, description); }),
          cyclistContent);
    place(ShowIf(isRider, cyclistPortrait, [&](auto& face) { face.Setup(promotion); }),
          cyclistPortrait);
    place(ShowIf(isBike, bikePortrait, [&](auto& face) { face.Setup(promotion, true); }),
          bikePortrait);
    place(ShowIf(isOpen && offer->ShouldGivePack(), packContent,
                 [&](auto& pack) { pack.SetupPack(offer->PackNameToGive); }),
          packContent);
    place(ShowIf(isOpen && !promotion.BikePartsSpecialData.empty(), upper.bikeParts,
                 [&](auto& parts) {
                     parts.Setup(promotion, false);
                     description(1,
                                 RarityName(promotion.BikePartsSpecialData.front().Item->Rarity));
                 }),
          upper.bikeParts);
    const auto amount = [&](const Ref<CombinedPromotionPopupSmallItem>& widget, int quantity) {
        return ShowIf(quantity > 0, widget, [&](auto& item) { item.Setup(quantity); });
    };
    const auto placeAmount = [&](const Ref<CombinedPromotionPopupSmallItem>& widget, int quantity) {
        place(amount(widget, isOpen ? quantity : 0), widget);
    };
    placeAmount(upper.hard, offer->HardCurrencyToGive);
    placeAmount(upper.soft, offer->SoftCurrencyToGive);
    placeAmount(upper.spinTokens, offer->SpinTokensAmountToGive);
    place(ShowIf(isOpen && !promotion.BoostersSpecialData.empty(), upper.boosters,
                 [&](auto& boosters) { boosters.Setup(promotion.BoostersSpecialData); }),
          upper.boosters);
    placeAmount(upper.stamina, offer->StaminaToGive);

    const bool hasRoom = !onlyRiderOrBike || count < 2;
    showsMore |= ShowIf(hasRoom && !promotion.AdditionalBikePartsSpecialData.empty(),
                        lower.bikeParts, [&](auto& parts) { parts.Setup(promotion, true); });
    showsMore |=
        ShowIf(hasRoom && !promotion.AdditionalBoostersSpecialData.empty(), lower.boosters,
               [&](auto& boosters) { boosters.Setup(promotion.AdditionalBoostersSpecialData); });
    showsMore |= amount(lower.hard, hasRoom ? offer->AdditionalHardCurrencyToGive : 0);
    showsMore |= amount(lower.soft, hasRoom ? offer->AdditionalSoftCurrencyToGive : 0);
    showsMore |= amount(lower.spinTokens, hasRoom ? offer->AdditionalSpinTokensAmountToGive : 0);
    showsMore |= amount(lower.stamina, hasRoom ? offer->AdditionalStaminaToGive : 0);
    upper.parent->SetActive(count > 0);
    FitIntoRoom(*upper.parent);
    if (lower.parent) {
        lower.parent->SetActive(showsMore);
        FitIntoRoom(*lower.parent);
    }
    return count;
}

void PromotionPrice::Wire(Wiring& w) {
    WIRE(ingamePrice, ingamePriceLabel, realMoneyPriceLabel, priceIcon, coinSprite, cashSprite);
}

void PromotionPrice::Show(const PromotionData& promotion, const std::string& forAPresent) {
    const PromotionStaticData* offer = promotion.StaticData();
    if (!offer)
        return;
    const bool isIngame = offer->PriceQuantity > 0;
    ingamePrice->SetActive(isIngame);
    realMoneyPriceLabel->object->SetActive(!isIngame);
    ingamePriceLabel->text = std::to_string(offer->PriceQuantity);
    priceIcon->sprite = offer->PriceItemType == Globals::SOFT_KEY ? coinSprite : cashSprite;
    realMoneyPriceLabel->text =
        promotion.IsSoldForMoney() ? promotion.GetRealMoneyPrice() : forAPresent;
}

} // namespace Kwy
