#include "shop/offers/CombinedPromotionInShop.h"

#include "engine/Wiring.h"
#include "runtime/ServerTime.h"
#include "shop/offers/PromotionData.h"
#include "team/CyclistCardView.h"
#include "team/CyclistData.h"
#include "team/TrainingManager.h"

namespace Kwy {

REGISTER_COMPONENT(CombinedPromotionInShop);

namespace {

// It lies first below its parent and takes all of its room.
CyclistCardView& MakeCard(const Template& card, Object& parent) {
    CyclistCardView& view = *card.Make(parent).Find<CyclistCardView>();
    view.object->SetIndex(0);
    view.BlockAnyActions = true;
    return view;
}

} // namespace

Ref<CyclistCardView> CombinedPromotionInShop::SetupCyclistCardWithSpecificTrainingLevel(
    const Template& card, Object& parent, std::shared_ptr<CyclistData> cyclist, int trainingLevel) {
    if (trainingLevel > 0 && cyclist->StaticData)
        if (const auto benefits = TrainingManager::Instance().GetBenefitsForCyclistCard(
                cyclist->StaticData->LeagueLevel, trainingLevel))
            cyclist->SetPredefinedTrainingData(benefits);
    CyclistCardView& view = MakeCard(card, parent);
    view.buildCard(std::move(cyclist), true);
    return &view;
}

Ref<CyclistCardView>
CombinedPromotionInShop::SetupBikeCard(const Template& card, Object& parent,
                                       std::shared_ptr<const BikeStaticData> bike) {
    BikeUpgradeData upgrades;
    upgrades.DateOfGrantingUpgrade = ServerTime::Now();
    CyclistCardView& view = MakeCard(card, parent);
    view.buildCard(
        std::make_shared<BikeData>(-1, std::const_pointer_cast<BikeStaticData>(bike), -1, upgrades),
        true);
    return &view;
}

void CombinedPromotionInShop::Wire(Wiring&) {}
void CombinedPromotionInShop::Setup(PromotionPtr promotion) {
    data = std::move(promotion);
}
void CombinedPromotionInShop::TappedGeneric() {}
void CombinedPromotionInShop::OnUpdate() {}

} // namespace Kwy
