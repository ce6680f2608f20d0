#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <string>

namespace Kwy {

struct BikeStaticData;
class CyclistCardView;
class CyclistData;
class PromotionContents;
class PromotionData;
class PromotionPrice;

// The card of an offer among the shop's special items. A tap opens the offer. It hides itself when
// the offer's time is over.
class CombinedPromotionInShop : public Component {
public:
    void Setup(std::shared_ptr<Kwy::PromotionData> promotion);
    const std::shared_ptr<Kwy::PromotionData>& PromotionData() const { return data; }
    void TappedGeneric(); // without an offer this is the card that sells tokens for the wheel

    // Cards that take no taps: a rider with this training, and a new bike.
    static Ref<CyclistCardView>
    SetupCyclistCardWithSpecificTrainingLevel(const Template& card, Object& parent,
                                              std::shared_ptr<CyclistData> cyclist,
                                              int trainingLevel);
    static Ref<CyclistCardView> SetupBikeCard(const Template& card, Object& parent,
                                              std::shared_ptr<const BikeStaticData> bike);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void FillDescriptionParam(int index, const std::string& value);

    Ref<Text> titleLabel, timerLabel, additionalTextLabel, promotionValueLabel;
    Ref<Object> promotionValueParent, notificationPin, additionalTextParent;
    Ref<PromotionContents> contents;
    Ref<PromotionPrice> price;
    std::shared_ptr<Kwy::PromotionData> data;
    int cyclistDataCheck = -1; // the id of the rider on the card
    float updateTimer = 0;     // seconds until the next update
};

} // namespace Kwy
