#include "rewards/SpecialEventCyclistRewardInfoModal.h"

#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "team/CyclistCardView.h"

namespace Kwy {

REGISTER_COMPONENT(SpecialEventCyclistRewardInfoModal);

void SpecialEventCyclistRewardInfoModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, descriptionLabel, card, rays);
}

void SpecialEventCyclistRewardInfoModal::Setup(const CyclistPtr& rider, bool isGiven) {
    if (!rider)
        return;
    const std::string reward = "ID_SPECIAL_EVENT_SPECIAL_REWARD";
    titleLabel->text = Localized(reward + (isGiven ? "_GIVEN_TITLE" : "_TITLE"));
    descriptionLabel->text =
        Localized(reward + (isGiven ? "_GIVEN_DESCRIPTION" : "_DESCRIPTION"), {rider->Name});
    rays->SetActive(isGiven);
    card->BlockAnyActions = true;
    card->buildCard(std::make_shared<CyclistData>(rider));
    card->ShowBottomLevelValue();
    Open();
}

void SpecialEventCyclistRewardInfoModal::SetTrainedRiderState(const std::string& title,
                                                              const std::string& description,
                                                              int trainingLevel) {
    titleLabel->text = title;
    descriptionLabel->text = description;
    card->OverrideBottomLevelLabel(trainingLevel);
}

} // namespace Kwy
