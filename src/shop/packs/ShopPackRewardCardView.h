#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "shop/packs/ShopPackReward.h"

namespace Kwy {

class BikePartRewardViewWithLevel;
class CyclistCardView;

// One card of an opened pack. It shows its back and pulses until the player taps it. Then it turns
// and shows its part of the contents: the money, the rider or bike, or the bike parts.
class ShopPackRewardCardView : public Component {
public:
    enum class RewardCardViewType { SoftCurrency, Cyclist, BikeParts };

    // For a pack of ten the card shows one rider or bike, and turns by itself.
    void Init(const ShopPackReward& packReward, int cardId, LeagueCategory rarityId,
              Callback<> callback, CyclistPtr overrideRiderData = {},
              BikePtr overrideBikeData = {});
    void OnCardClick(); // works also before it turns by itself

    bool IsPressed() const { return pressed; }
    RewardCardViewType Type() const { return type; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    bool IsOneOfTen() const { return overrideRiderData || overrideBikeData; }
    void BuildCardView();
    void ShowMoney(std::uint32_t coins, std::uint32_t cash);
    void ShowParts();
    void UnlockContent();
    void Turn();

    Ref<Button> CardButton;
    Ref<Image> stranger, currencyImage;
    Ref<Object> partsGrid, TapToRevealLabel, BikePartsParent, SoftCurrencyParent, CyclistCardParent,
        EmptyLabel;
    Ref<Text> SoftCurrencyAmount, currencyName, partsAmount;
    std::vector<Ref<Text>> writtenOnPlate;
    Ref<CyclistCardView> cardView;
    std::vector<Ref<BikePartRewardViewWithLevel>> bikePartElements;
    std::vector<PicturePtr> frames; // by rarity
    Color inkColor, masterColor;

    ShopPackReward packReward;
    CyclistPtr overrideRiderData;
    BikePtr overrideBikeData;
    Callback<> clickCallback;
    RewardCardViewType type = RewardCardViewType::SoftCurrency;
    bool pressed = false, unlocked = false;
    float randomOffset = 2; // the speed of its pulse
    float animationTimer = 0;
    Vector2 finalCyclistCardSize;
    TaskHandle autoRotation;
};

} // namespace Kwy
