#include "shop/offers/CombinedPromotionInShop.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "rewards/SpinTokens.h"
#include "runtime/ServerTime.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionContents.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "team/CyclistCardView.h"
#include "team/CyclistData.h"
#include "team/TrainingManager.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(CombinedPromotionInShop);

namespace {

// The card is drawn behind the parent's other children and fills the parent.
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
    view.buildCard(std::move(cyclist));
    return &view;
}

Ref<CyclistCardView>
CombinedPromotionInShop::SetupBikeCard(const Template& card, Object& parent,
                                       std::shared_ptr<const BikeStaticData> bike) {
    BikeUpgradeData upgrades;
    upgrades.DateOfGrantingUpgrade = ServerTime::Now();
    CyclistCardView& view = MakeCard(card, parent);
    view.buildCard(std::make_shared<BikeData>(-1, std::const_pointer_cast<BikeStaticData>(bike), -1,
                                              upgrades));
    return &view;
}

void CombinedPromotionInShop::Wire(Wiring& w) {
    WIRE(titleLabel, timerLabel, additionalTextLabel, additionalTextParent, promotionValueLabel,
         promotionValueParent, notificationPin, contents, price);
    w.Action("TappedGeneric", &CombinedPromotionInShop::TappedGeneric);
}

void CombinedPromotionInShop::Setup(PromotionPtr promotion) {
    data = std::move(promotion);
    updateTimer = 0;
    if (!data)
        return;
    const PromotionStaticData* offer = data->StaticData();
    if (!offer || !data->IsStillThere()) {
        object->SetActive(false);
        return;
    }
    cyclistDataCheck = data->CyclistIdDataToGive;
    titleLabel->text = Localized(offer->TitleLocalizationId);
    additionalTextLabel->text = Localized(data->GetPopupDescriptionId());
    promotionValueParent->SetActive(offer->PromoValue > 0);
    promotionValueLabel->text = fmt::format("+{}%", int(std::floor(offer->PromoValue * 100)));
    const int things = contents->Show(*data, Bind([this](int index, const std::string& value) {
        FillDescriptionParam(index, value);
    }));
    additionalTextParent->SetActive(things < 2);
    notificationPin->SetActive(!PromotionHistory::Instance().WasGenericPromotionSeen(offer->Type));
}

void CombinedPromotionInShop::FillDescriptionParam(int index, const std::string& value) {
    additionalTextLabel->text =
        ReplaceAll(additionalTextLabel->text, "{" + std::to_string(index) + "}", value);
}

void CombinedPromotionInShop::TappedGeneric() {
    if (!data)
        return Wheel::BuyTokenPack();
    if (const auto popup = ScreenManager::Instance()->CombinedPromotionPopup())
        popup->Setup(data, true, false);
}

void CombinedPromotionInShop::OnUpdate() {
    if (!data || !TimeIsUp(updateTimer, 1))
        return;
    const TimeSpan left = data->PromotionEndTime - ServerTime::Now();
    if (left < TimeSpan{}) {
        object->SetActive(false);
        return;
    }
    timerLabel->text = Helpers::GetTimeLeftString(left);
    price->Show(*data, UpperCase(Localized("ID_CLAIM"))); // the store may tell the price late
    if (cyclistDataCheck != data->CyclistIdDataToGive)
        Setup(data);
}

} // namespace Kwy
