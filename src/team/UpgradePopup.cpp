#include "team/UpgradePopup.h"

#include "base/Texts.h"
#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/ActionCards.h"
#include "team/PriceLabel.h"
#include "team/RequirementsDataRow.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(UpgradePopup);

void UpgradePopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(title, durationLabel, claimLabel, softPrice, upgradeWithPrice, upgradeButton, claimButton,
         requirement, cardParent, rows, cardTemplate);
}

void UpgradePopup::SetDataForAction(const ActionLevelingData& data, Kind shown) {
    kind = shown;
    if (!card)
        card = cardTemplate.Make(*cardParent).Find<ActionCardView>();
    const ActionLevelStaticData* level = kind == Kind::OFFER
                                             ? data.GetNextLevelStaticDataAllowNull()
                                             : data.GetCurrentLevelStaticDataAllowNull();
    card->BuildCard(data, level, true);
    ShowTitle(data);
    ShowBenefits(data, level);
    ShowPrice(level);
    const bool isOffer = kind == Kind::OFFER;
    upgradeWithPrice->SetActive(isOffer);
    const bool isAnyMissing = requirement->ShowMissing(
        isOffer && level ? RequirementsOfAction(*level) : UpgradeRequirementsListData{});
    upgradeButton->SetActive(isOffer && !isAnyMissing);
    claimButton->SetActive(!isOffer);
    claimLabel->text = Localized(kind == Kind::AT_MAXIMUM ? "ID_CLOSE" : "ID_COMPLETE_TRAINING");
    if (buttonClose)
        buttonClose->object->SetActive(isOffer && !RunningLesson::IsMandatoryTutorialInProgress());
}

void UpgradePopup::ShowTitle(const ActionLevelingData& data) {
    const std::string name = "<color=#C9D1E8FF>" +
                             Localized(GetActionNameLongerId(data.StaticData.ActionType, false)) +
                             "</color>";
    if (kind == Kind::AT_MAXIMUM)
        title->text = Localized("ID_ACTION_UPGRADED_TO_MAX", {name});
    else if (kind == Kind::DONE)
        title->text = Localized("ID_UPGRADE_ACTION_DONE_TITLE", {std::to_string(data.Level), name});
    else
        title->text = Localized("ID_UPGRADE_ACTION", {std::to_string(data.Level + 1), name});
}

// A line for each effect: what there is, and what the level adds to it.
void UpgradePopup::ShowBenefits(const ActionLevelingData& data,
                                const ActionLevelStaticData* level) {
    constexpr const char* UNITS[] = {"", "\u00a0km/h", "\u00a0m", "%"};
    const std::size_t effects =
        level ? std::min(level->EffectParamsValuesList.size(), level->EffectParamsLocIdList.size())
              : 0;
    bool isFirst = true;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const bool isShown = i < effects && level->EffectParamsLocIdList[i].size() > 1;
        rows[i]->SetActive(isShown);
        if (!isShown)
            continue;
        rows[i]->ById("line")->SetActive(!std::exchange(isFirst, false));
        const int now =
            kind == Kind::DONE ? data.GetEffect(i, data.Level - 1) : data.GetCurrentEffect(i);
        int added = kind == Kind::AT_MAXIMUM ? 0 : level->EffectParamsValuesList[i];
        if (now <= 0)
            added = std::max(added, 0);
        const int metric = i < level->EffectParamsMetric.size() ? level->EffectParamsMetric[i] : 0;
        rows[i]->ById("description")->Get<Text>()->text =
            Localized(level->EffectParamsLocIdList[i]);
        rows[i]->ById("value")->Get<Text>()->text =
            std::to_string(std::max(now, 0)) + UNITS[std::clamp(metric, 0, 3)] +
            (added == 0
                 ? ""
                 : fmt::format(" <color=#E4D61DFF>{}{}</color>", added > 0 ? "+" : "", added));
    }
}

void UpgradePopup::ShowPrice(const ActionLevelStaticData* level) {
    const int price = level ? level->PriceSoft : 0;
    softPrice->Show(price, PlayerInventory::Instance().SoftCurrencyAmount() >= price);
    const int seconds = RunningLesson::IsMandatoryTutorialInProgress() ? RunningLesson::WAIT_SECONDS
                        : level                                        ? level->UpgradeTimeInSeconds
                                                                       : 0;
    durationLabel->text = Helpers::GetTimeLeftString(seconds);
}

void UpgradePopup::onConfirm() {
    SoundManager::Instance().PlaySound("BUY");
    AbstractModalController::onConfirm();
}

} // namespace Kwy
