#pragma once

#include "data/InventoryItem.h"
#include "engine/Painter.h"
#include "ui/AbstractModalController.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

// The contents of a pack, with its price and BUY, or without them. Fill it, open it, and then set
// what confirming does. After BUY it shows that a purchase is running, until the caller closes it.
class BuyShopPackModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "BuyShopPackModal";
    void setData(const std::shared_ptr<const ShopPackItem>& pack, bool justPreview, bool buy10);
    // Shows the contents of the pack with this text id, without BUY.
    static void Preview(const std::string& packNameId);
    // For an event's prize that consists of bike parts.
    void setDataForBikePartsPack(int bikeParts, int softCurrency, int hardCurrency,
                                 bool justPreview);
    // "One of the ten is Gold or Platinum"
    static std::string GetBuy10ExplanationText(LeagueCategory lowestSecondRarity,
                                               LeagueCategory highestRarity);

    void Open() override;
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    void ShowMoney(const std::string& coins, const std::string& cash); // an empty text hides it
    void ShowParts(int count);
    void ShowFrame(bool justPreview, bool explainsTen);
    void MoreInfoAboutRarityTapped();

    Ref<Object> Window, loader, buttonContainer, RiderParent, SoftCurrencyReward,
        HardCurrencyReward, BikePartsParent, HardCurrencyImage, SoftCurrencyImage, buyLabel,
        tutorialGlow, AdsModifierBackground;
    Ref<Object> buy10Icon; // ten riders or bikes; coins and parts come only once
    Ref<Text> titleLabel, CoinsRange, CashRange, NumberOfBikeParts, CurrencyAmount,
        contentRiderOrBikeLabel, buy10ExplanationLabel;
    Ref<Image> BikeImage;
    std::vector<Ref<Object>> rarities; // from bronze to master
    std::shared_ptr<const ShopPackItem> packItem;
    bool isBuy10Opened = false;
};

// The chance of each rarity in a pack.
class PackProbabilitiesPopupModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "PackProbabilitiesPopupModal";
    void Setup(const std::shared_ptr<const ShopPackItem>& pack, bool buy10 = false);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> packImage;
    std::vector<Ref<Text>> rarityChanceLabels; // from bronze to master
    std::vector<Ref<Object>> rarityRows;
    std::vector<Ref<Image>> rarityImages;
    PicturePtr riderIcon, riderMasterIcon, bikeIcon, bikeMasterIcon;
    Ref<Text> buy10ExplanationLabel;
};

} // namespace Kwy
