#pragma once // open to all folders

#include "data/InventoryItem.h"
#include "ui/AbstractModalController.h"

#include <memory>
#include <string>

namespace Kwy {

struct BikePartsEventPackStaticData;

// What a pack can hold, with its price and BUY, or only to look at. Fill it, open it, and then set
// what confirming does.
class BuyShopPackModalController : public AbstractModalController {
public:
    void setData(const std::shared_ptr<const ShopPackItem>& pack, bool justPreview, bool buy10);
    // The prize of an event that consists of bike parts.
    void setDataForBikePartsPack(int bikeParts, int softCurrency, int hardCurrency,
                                 bool justPreview);
    // "One of ten is gold or platinum"
    static std::string GetBuy10ExplanationText(LeagueCategory lowestSecondRarity,
                                               LeagueCategory highestRarity);
};

// The chance of each rarity in a pack.
class PackProbabilitiesPopupModal : public AbstractModalController {
public:
    void Setup(const std::shared_ptr<const ShopPackItem>& pack, bool buy10 = false);
};

} // namespace Kwy
