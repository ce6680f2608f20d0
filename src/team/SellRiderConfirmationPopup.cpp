#include "team/SellRiderConfirmationPopup.h"

#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(SellRiderConfirmationPopup);

void SellRiderConfirmationPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(cardView, titleLabel, softRewardLabel, okButtonLabel, sellingReconsiderationLabel,
         sellingBlockedLabel, rewardsParent, besideCard, sellButton, cancelButton, okButton);
}

bool SellRiderConfirmationPopup::ShowCard(int cyclistId, int generatedBikeId) {
    cardView->BlockAnyActions = true;
    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(generatedBikeId);
    const CyclistPtr rider = bike ? nullptr : FindCyclistStaticData(cyclistId);
    if (bike)
        cardView->buildCard(bike);
    else if (rider)
        cardView->buildCard(std::make_shared<CyclistData>(rider));
    else
        return false;
    cardView->BlockAnyActions = true;
    cardView->updateState();
    sellingReconsiderationLabel->text =
        Localized(bike ? "ID_WORSE_BIKES_RECONSIDER" : "ID_WORSE_RIDERS_RECONSIDER");
    return true;
}

void SellRiderConfirmationPopup::Setup(int cyclistId, int generatedBikeId,
                                       std::uint32_t softCurrencyRewards, Callback<> confirm,
                                       Callback<> cancel, const Words& words) {
    confirmCallback = std::move(confirm);
    cancelCallback = std::move(cancel);
    const bool isBlocked = !words.sellBlockedText.empty();
    const bool isQuestion = !isBlocked && !words.forShowingRewardOnly;
    sellingBlockedLabel->text = words.sellBlockedText;
    sellingBlockedLabel->object->SetActive(isBlocked);
    titleLabel->text = !words.overrideTitleText.empty() ? words.overrideTitleText
                       : isBlocked                      ? Localized("ID_SELL_BLOCKED_TITLE")
                       : words.forShowingRewardOnly     ? Localized("ID_SOLD")
                                                    : Localized("ID_SELL_CONFIRMATION_QUESTION");
    sellButton->SetActive(isQuestion);
    cancelButton->SetActive(isQuestion);
    okButton->SetActive(!isQuestion);
    okButtonLabel->text = words.buttonText.empty() ? Localized("ID_OK") : words.buttonText;
    sellingReconsiderationLabel->object->SetActive(isQuestion && words.isNotTheWeakest);
    softRewardLabel->text = std::to_string(softCurrencyRewards);
    rewardsParent->SetActive(!isBlocked && softCurrencyRewards > 0);
    besideCard->SetActive(isBlocked || isQuestion || softCurrencyRewards > 0);
    if (ShowCard(cyclistId, generatedBikeId))
        Kwy::ScreenManager::Instance()->OpenInteractiveElement(this);
}

} // namespace Kwy
