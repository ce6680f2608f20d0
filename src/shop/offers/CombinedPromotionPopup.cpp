#include "shop/offers/CombinedPromotionPopup.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "runtime/Answer.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "shop/offers/PromotionContents.h"
#include "shop/offers/PromotionData.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "team/TeamFreshness.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CombinedPromotionPopup);

constexpr float REFRESH_SECONDS = 0.5f;
constexpr float HEIGHT = 900, HEIGHT_WITH_LOWER_PART = 1040; // units; it holds a text or things
constexpr double LAST_MINUTE = 60;
// A player who was about to tap something else must not buy.
constexpr double SECONDS_WITHOUT_TAP = 0.5;

void CombinedPromotionPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, timerLabel, descriptionLabel, additionalTextParent, window, contents, price,
         hurryColor);
    w.Action("ConfirmTapped", &CombinedPromotionPopup::ConfirmTapped);
    w.Action("CancelTapped", &CombinedPromotionPopup::CancelTapped);
    w.Action("RewardTapped", &CombinedPromotionPopup::RewardTapped);
}

void CombinedPromotionPopup::Setup(PromotionPtr promotion, bool fromShop, bool fromMainHub) {
    if (fromShop || fromMainHub) {
        isTriggeredFromShop = fromShop;
        isTriggeredFromMainHub = fromMainHub;
        Show(std::move(promotion));
    } else if (const auto menu = KWYScreenManager::Instance()) {
        menu->InTurn(Bind([this, promotion] { OpenByItself(promotion); }));
    }
}

void CombinedPromotionPopup::OpenByItself(PromotionPtr promotion) {
    isTriggeredFromShop = isTriggeredFromMainHub = false;
    Show(std::move(promotion));
}

void CombinedPromotionPopup::Show(PromotionPtr promotion) {
    promotionData = std::move(promotion);
    if (!promotionData->StaticData() || !promotionData->IsStillThere())
        return;
    openedAt = SecondsSinceStart();
    Refresh();
    Kwy::ScreenManager::Instance()->OpenInteractiveElement(this);
    promotionData->HandleAnalytics(true, false, true, false);
}

void CombinedPromotionPopup::Refresh() {
    shownRider = promotionData->CyclistIdDataToGive;
    titleLabel->text = Localized(promotionData->StaticData()->TitleLocalizationId);
    descriptionLabel->text = Localized(promotionData->GetPopupDescriptionId());
    const int things = contents->Show(
        *promotionData,
        Bind([this](int index, const std::string& value) { FillDescriptionParam(index, value); }));
    const bool hasText = things < 2 && !contents->ShowsMore();
    const bool hasLowerPart = things < 2 || contents->ShowsMore();
    additionalTextParent->SetActive(hasText);
    window->SetSize({window->Size().x, hasLowerPart ? HEIGHT_WITH_LOWER_PART : HEIGHT});
    timerUpdateTimer = 0;
}

void CombinedPromotionPopup::FillDescriptionParam(int index, const std::string& value) {
    descriptionLabel->text =
        ReplaceAll(descriptionLabel->text, "{" + std::to_string(index) + "}", value);
}

void CombinedPromotionPopup::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (!promotionData || !TimeIsUp(timerUpdateTimer, REFRESH_SECONDS))
        return;
    if (shownRider != promotionData->CyclistIdDataToGive)
        Refresh();
    const TimeSpan left = std::max(TimeSpan{}, promotionData->PromotionEndTime - ServerTime::Now());
    timerLabel->text = left > TimeSpan{} ? Helpers::GetTimeLeftString(left) : "0:00:00";
    timerLabel->color = left.TotalSeconds() < LAST_MINUTE ? hurryColor : Color();
    price->Show(*promotionData, UpperCase(Localized("ID_CLAIM")));
    confirmButton->interactable =
        !promotionData->IsSoldForMoney() || !promotionData->GetRealMoneyPrice().empty();
}

void CombinedPromotionPopup::ConfirmTapped() {
    const bool opensByItself = !isTriggeredFromShop && !isTriggeredFromMainHub;
    if (!promotionData || (opensByItself && SecondsSinceStart() - openedAt < SECONDS_WITHOUT_TAP))
        return;
    Start(Buy(opensByItself));
}

// Another phone may have got the offer's rider a moment ago. Then the offer shows another one.
Task CombinedPromotionPopup::Buy(bool opensByItself) {
    Helpers::ShowWaitingPopup(true);
    bool isSure = true;
    try {
        co_await TeamFreshness::Instance().BeSure();
    } catch (const FailedAnswer&) { // the offer stays
        isSure = false;
    }
    Helpers::ShowWaitingPopup(false);
    if (!isSure || !promotionData)
        co_return;
    promotionData->PurchaseConfirmed(Bind([this](bool hasArrived) {
                                         if (hasArrived || !promotionData->PromotionStillOngoing())
                                             Close();
                                     }),
                                     opensByItself, false, isTriggeredFromMainHub);
}

void CombinedPromotionPopup::RewardTapped() {
    const PromotionStaticData* offer = promotionData ? promotionData->StaticData() : nullptr;
    if (offer && offer->ShouldGivePack())
        BuyShopPackModalController::Preview(offer->PackNameToGive);
}

} // namespace Kwy
