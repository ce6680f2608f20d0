#pragma once

#include "data/InventoryItem.h"
#include "engine/Painter.h"
#include "ui/AbstractModalController.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

// What a pack can hold, with its price and BUY, or only to look at. Fill it, open it, and then set
// what confirming does. It stays open and shows that something happens until somebody closes it.
class BuyShopPackModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "BuyShopPackModal";
    void setData(const std::shared_ptr<const ShopPackItem>& pack, bool justPreview, bool buy10);
    // Opens it to look at the pack whose name has that id.
    static void Preview(const std::string& packNameId);
    // The prize of an event that consists of bike parts.
    void setDataForBikePartsPack(int bikeParts, int softCurrency, int hardCurrency,
                                 bool justPreview);
    // "One of ten is Gold or Platinum"
    static std::string GetBuy10ExplanationText(LeagueCategory lowestSecondRarity,
                                               LeagueCategory highestRarity);

    void Open() override;
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    void ShowMoney(const std::string& coins, const std::string& cash); // empty for none
    void ShowParts(int count);
    void ShowFrame(bool justPreview, bool explainsTen);
    void MoreInfoAboutRarityTapped();

    Ref<Object> Window, loader, buttonContainer, RiderParent, SoftCurrencyReward,
        HardCurrencyReward, BikePartsParent, HardCurrencyImage, SoftCurrencyImage, buyLabel,
        tutorialGlow, AdsModifierBackground;
    Ref<Object> buy10Icon; // ten riders; coins and parts come once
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
