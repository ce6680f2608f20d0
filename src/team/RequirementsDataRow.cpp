#include "team/RequirementsDataRow.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "menu/TeamPage.h"
#include "player/ICampHandlerService.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(RequirementsDataRow);

constexpr float BLINK_SECONDS = 0.5f;

// The text and the icon for a kind of requirement that the camp does not describe.
static std::pair<const char*, const char*> WordAndSignOf(RequirementType type) {
    constexpr const char *TRAINING = "icons/training", *BIKE = "icons/bike";
    constexpr const char *ACTION = "icons/sprint", *BOOSTER = "icons/stamina";
    switch (type) {
    case RequirementType::TRAINING_LEVEL:
        return {"ID_REQUIREMENTS_RIDER_LEVEL", TRAINING};
    case RequirementType::BIKE_LEVEL:
        return {"ID_REQUIREMENTS_BIKE_LEVEL", BIKE};
    case RequirementType::ACTIONS_LEVEL:
        return {"ID_REQUIREMENTS_ACTIONS_LEVEL", ACTION};
    case RequirementType::BOOSTERS_LEVEL:
        return {"ID_REQUIREMENTS_BOOSTERS_LEVEL", BOOSTER};
    case RequirementType::PERSONAL_TRAINING_LEVEL:
        return {"ID_REQUIREMENTS_PERSONAL_RIDER_LEVEL", TRAINING};
    case RequirementType::PERSONAL_BIKE_LEVEL:
        return {"ID_REQUIREMENTS_PERSONAL_BIKE_LEVEL", BIKE};
    case RequirementType::BIKE_LEVEL_AND_QUANTITY:
        return {"ID_REQUIREMENT_UPGRADED_BIKES", BIKE};
    case RequirementType::SILVER_RIDER_LEVEL_AND_QUANTITY:
        return {"ID_REQUIREMENT_SILVER_TRAINED_RIDERS", TRAINING};
    case RequirementType::GOLD_RIDER_LEVEL_AND_QUANTITY:
        return {"ID_REQUIREMENT_GOLD_TRAINED_RIDERS", TRAINING};
    case RequirementType::PLAYER_XP_LEVEL:
        return {"ID_REQUIREMENT_PLAYER_XP", "icons/level-star"};
    case RequirementType::SINGLE_ACTION_LEVEL:
        return {"ID_REQUIREMENTS_SINGLE_ACTION_LEVEL", ACTION};
    case RequirementType::BUILDING:
    case RequirementType::TECHNOLOGY:
        break;
    }
    return {"[error]", ""};
}

void RequirementsDataRow::Wire(Wiring& w) {
    WIRE(descriptionLabel, valueLabel, icon, doneIcon, notDoneIcon, metColor, notMetColor);
    w.Action("Tapped", &RequirementsDataRow::Tapped);
}

bool RequirementsDataRow::IsMet() const {
    return RunningLesson::IsMandatoryTutorialInProgress() ||
           requirement->IsRequirementMet(rider.get());
}

void RequirementsDataRow::SetData(const UpgradeRequirementsData& newRequirement,
                                  CyclistDataPtr newRider) {
    requirement = newRequirement;
    rider = std::move(newRider);
    const auto& camp = ServiceLocator::Instance().Camp;
    if (requirement->IsOfCamp() && camp) {
        const std::string& label = requirement->TargetId;
        descriptionLabel->text =
            fmt::format("{} {}\u00a0{}", Localized(camp->GetNameLocId(label)),
                        LowerCase(Localized("ID_LEVEL")), camp->GetLevel(label));
        camp->LoadImage(icon, label, false);
    } else {
        const auto [word, sign] = WordAndSignOf(requirement->RequirementTypeValue);
        const int level = requirement->TargetValueParam < 0 ? requirement->TargetValue
                                                            : requirement->TargetValueParam;
        descriptionLabel->text = Localized(word, {std::to_string(level)});
        icon->sprite = Picture::Named(sign);
    }
    const bool isMet = IsMet();
    const int current = RunningLesson::IsMandatoryTutorialInProgress()
                            ? requirement->TargetValue
                            : requirement->GetCurrentValue(rider.get());
    valueLabel->object->SetActive(!requirement->IsOfCamp());
    valueLabel->text = fmt::format("{}/{}", current, requirement->TargetValue);
    valueLabel->color = isMet ? metColor : notMetColor;
    doneIcon->SetActive(isMet);
    notDoneIcon->SetActive(!isMet);
}

bool RequirementsDataRow::ShowMissing(const UpgradeRequirementsListData& requirements,
                                      CyclistDataPtr newRider) {
    const UpgradeRequirementsData* missing = requirements.FirstMissing(newRider.get());
    object->SetActive(missing);
    if (missing)
        SetData(*missing, std::move(newRider));
    else
        requirement.reset();
    return missing;
}

void RequirementsDataRow::BlinkIfRequirementNotMet() {
    if (requirement && !IsMet())
        Tween::Opacity(*object, 1, BLINK_SECONDS).InRealTime().From(0);
}

void RequirementsDataRow::Tapped() {
    if (!requirement || RunningLesson::IsMandatoryTutorialInProgress())
        return;
    const UpgradeRequirementsData tapped = *requirement;
    if (AbstractModalController* popup = object->FindAbove<AbstractModalController>())
        popup->Close();
    HandleRequirementRowTap(tapped);
}

void HandleRequirementRowTap(const UpgradeRequirementsData& requirement) {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (!menu)
        return;
    switch (requirement.RequirementTypeValue) {
    case RequirementType::BUILDING:
    case RequirementType::TECHNOLOGY:
        return Neighbours::GoToCamp(requirement.TargetId);
    case RequirementType::BIKE_LEVEL:
    case RequirementType::PERSONAL_BIKE_LEVEL:
    case RequirementType::BIKE_LEVEL_AND_QUANTITY:
        return menu->ToTeam(int(TeamPage::BIKE));
    case RequirementType::ACTIONS_LEVEL:
    case RequirementType::SINGLE_ACTION_LEVEL:
        return menu->ToTeam(int(TeamPage::ACTIONS));
    case RequirementType::TRAINING_LEVEL:
    case RequirementType::PERSONAL_TRAINING_LEVEL:
    case RequirementType::SILVER_RIDER_LEVEL_AND_QUANTITY:
    case RequirementType::GOLD_RIDER_LEVEL_AND_QUANTITY:
        return menu->ToTeam(int(TeamPage::TRAINING));
    case RequirementType::PLAYER_XP_LEVEL:
        return Neighbours::GoToCareer();
    case RequirementType::BOOSTERS_LEVEL:
        return;
    }
}

} // namespace Kwy
