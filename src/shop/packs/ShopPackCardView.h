#pragma once

#include "data/InventoryItem.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "shop/purchases/IAPManager.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

using ShopPackPtr = std::shared_ptr<const ShopPackItem>;

// The store package that sells a pack for money; none for packs that cost coins or cash.
bool PackHasIAPLabel(const ShopPackItem& pack);
Shop::IAPPackagePtr GetIAPPackage(const ShopPackItem& pack);
bool SwitchesAdsOff(const ShopPackItem& pack); // for its buyer
// Its price, as a button shows it. Ten cost ten times as much.
struct PackPrice {
    std::string text;
    bool isSoft = false, isHard = false; // the icon before it; none for money and for what is free
};
PackPrice PriceOf(const ShopPackItem& pack, bool buy10);
bool IsFreeInLesson(const ShopPackItem& pack);
// "0 - 100" if only some packs of this kind contain coins or cash; empty if none do.
std::string AmountsIn(const std::vector<ShopPackItem::CurrencyChance>& table);

// A pack in the shop: its contents, and its price for one or for ten.
class ShopPackCardView : public Component {
public:
    Callback<void(ShopPackPtr, bool buy10)> confirmCallback;

    void buildCard(ShopPackPtr pack);
    const ShopPackPtr& ShopPackItem() const { return pack; }
    void SetBuy10Available(bool available);
    void BlockCard(); // the player has all riders that it can bring
    void UnblockCard();
    Vector2 GetCardPosition(float& width) const; // for pointing at it

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void onConfirm() { Confirm(false); }
    void onConfirmBuy10() { Confirm(true); }
    void Confirm(bool buy10);
    void ShowPrice(bool buy10, const Ref<Text>& label, const Ref<Object>& softIcon,
                   const Ref<Object>& hardIcon);
    void ShowContents();
    void UpdateLock();

    ShopPackPtr pack;
    Ref<Text> Title, PackPrice, secondButtonPrice, buy10explanation, CoinsReward,
        bikePartsAmountLabel, lockedTimerLabel;
    Ref<Image> head, PackIcon, lowestRarity, highestRarity, currencyImage;
    Ref<Object> AllUsedState, Content, lockedParent, rangeParent, CoinsParent, bikePartsParent,
        amountsParent, SoftCurrencyIcon, HardCurrencyIcon, secondButtonParent,
        secondButtonSoftCurrencyIcon, secondButtonHardCurrencyIcon, contents, contentsInside,
        AdsModifierBackground;
    Ref<Button> button, secondButton;
    std::vector<Color> headColors; // by rarity
    std::vector<Color> headTextColors;
    PicturePtr coinSprite, cashSprite;
    float contentsHeight = 0;  // for packs that can also be bought by ten
    float lockUpdateTimer = 0; // seconds until the next check
};

} // namespace Kwy
