#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "shop/boosters/BoostersManager.h"

#include <string>
#include <vector>

// Widgets for the contents of offers, one for each kind of thing.
namespace Kwy {

class BikePartRewardViewWithLevel;
class BoosterViewWithQuantity;
class CyclistCardView;
class PromotionData;

// Fills "{1}" and "{2}" of a description: its number and the text for it.
using DescriptionParam = Callback<void(int, const std::string&)>;

// The card of a rider or a bike.
class CombinedPromotionPopupCyclist : public Component {
public:
    void Setup(const PromotionData& promotion, const DescriptionParam& description,
               bool isBike = false);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> cardParent;
    Template cyclistCardTemplate;
    Ref<CyclistCardView> cyclistCardView;
};

// The rider's face, between two stripes in the colour of his rarity.
class CombinedPromotionPopupCyclistSimple : public Component {
public:
    void Setup(const PromotionData& promotion, bool isBike = false);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> cyclistRarityImageLeft, cyclistRarityImageRight, cyclistPortraitImage;
    std::vector<Color> rarityMaterials; // from bronze to master
};

class CombinedPromotionPopupPack : public Component {
public:
    void SetupPack(const std::string& packName); // the text id of its name

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> icon;
};

// A number of bike parts of any kind.
class CombinedPromotionPopupBikeSingle : public Component {
public:
    void Setup(const PromotionData& promotion, bool additional);
    void SetupCount(int total);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> quantityLabel;
};

// A number of boosters. Their kinds are shown side by side; if there are too many, they take turns.
class CombinedPromotionPopupBoostersSingle : public Component {
public:
    void Setup(const std::vector<BoosterRewardData>& boosters);
    void SetupCount(int total); // for boosters whose kinds are not chosen yet

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowTotal(int total, const std::string& text);
    void ShowKinds();

    Ref<Text> quantityLabel;
    std::vector<Ref<Image>> icons;
    std::vector<BoosterType> types;
    float changeTimer = 0; // seconds
};

// Each bike part, in three rows of two.
class CombinedPromotionPopupBike : public Component {
public:
    void Setup(const PromotionData& promotion, bool additional);

protected:
    void Wire(Wiring& w) override;

private:
    Template bikePartRewardTemplate;
    std::vector<Ref<Object>> lines;
    std::vector<Ref<BikePartRewardViewWithLevel>> bikePartElements;
};

// Each kind of booster, in two rows.
class CombinedPromotionPopupBoosters : public Component {
public:
    void Setup(const std::vector<BoosterRewardData>& boosters);

protected:
    void Wire(Wiring& w) override;

private:
    std::vector<Ref<BoosterViewWithQuantity>> boosterElements;
    std::vector<Ref<Object>> lines;
};

// Coins, cash, stamina or spin tokens.
class CombinedPromotionPopupSmallItem : public Component {
public:
    void Setup(int amount);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> quantityLabel;
};

} // namespace Kwy
