#include "team/UpgradePopup.h"

#include "base/Numbers.h"
#include "data/CyclistActions.h"
#include "data/DecimalText.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/SkillRules.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/ActionCards.h"
#include "team/PriceLabel.h"
#include "team/RequirementsDataRow.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string_view>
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
    const std::string name = "<color=mist>" +
                             Localized(GetActionNameLongerId(data.StaticData.ActionType, false)) +
                             "</color>";
    if (kind == Kind::AT_MAXIMUM)
        title->text = Localized("ID_ACTION_UPGRADED_TO_MAX", {name});
    else if (kind == Kind::DONE)
        title->text = Localized("ID_UPGRADE_ACTION_DONE_TITLE", {std::to_string(data.Level), name});
    else
        title->text = Localized("ID_UPGRADE_ACTION", {std::to_string(data.Level + 1), name});
}

constexpr std::string_view LONG_SPRINT_COST = "LONG_SPRINT_COST"; // the only effect that is no gain

// The values that an effect has in a race, by race/setup/PlayerRaceEffects.cpp: `none` without any
// of its points, `complete` at the highest level. How much faster riders get also depends on their
// strength, so these are means over the seasons.
constexpr struct {
    std::string_view name;
    float complete, none = 0;
} IN_RACE[] = {
    {"SUCCESSFULNESS", 100},
    {"ESCAPE_SPEED", 12},
    {"LONGER_ATTACK", 100},
    {"ACCELERATION_SPEED", 20},
    {"FORMATION_FASTER", 50},
    {"ACTION_SPEED", 3},
    {"RIDE_SPEED", 3},
    {"CARAVAN_CLOSER", 100},
    {"MORE_SUPPLIES", 100},
    {"SLOW_EFFECT", 55, 25},
    {"LEADER_COVERED", 100},
    {"SHELTER_DOWNHILL", 100},
    {"ACCELERATION_DISTANCE", 8000},
    {"SPRINT_SPEED", 6},
    {"IDLE_SPEED", 20},
    {"RESTORING_ENERGY", 20},
    {"CATCH_UP_TO", 100},
    {"ENERGY_COST", 20},
    {LONG_SPRINT_COST, 300}, // no mean: what the fastest riders pay
    {"SHIFTS_ENERGY", 20},
};

// The player reads what his best sprinter will pay.
static float ShareOfBestSprinter() {
    float best = 0;
    for (const TeamDataPtr& team : PlayerState().TeamDataList)
        for (const CyclistDataPtr& rider : team->Cyclists)
            best = std::max(best, rider->Skills()[std::size_t(SkillSetType::SPRINT)]
                                      ->FlatMainEffectWithTrainingAndBike());
    const float highest = SimpleBalanceData::Current().MAX_CYCLIST_SKILL_RATING;
    return ShareOfSprintCost(SkillSpeedFactor(best, highest, 1));
}

static float EffectInRace(const ActionLevelingData& data, std::size_t effect, int level,
                          std::string_view name) {
    const float points = float(data.GetEffect(effect, level));
    for (const auto& inRace : IN_RACE)
        if (name.ends_with(inRace.name))
            return Mix(inRace.none, inRace.complete,
                       points / float(std::max(data.GetTotalEffectValue(effect), 1))) *
                   (inRace.name == LONG_SPRINT_COST ? ShareOfBestSprinter() : 1);
    return std::max(points, 0.0f); // the race uses the points themselves
}

// The units of the table's values, and those for players who read miles.
constexpr int KM_H = 1, METRES = 2;
constexpr const char *UNITS[] = {"", "\u00a0km/h", "\u00a0m", "%"},
                     *UNITS_WITH_MILES[] = {"", "\u00a0mph", "\u00a0mi", "%"};

static float InHisUnit(float value, int metric) {
    if (Helpers::ShouldDisplayMilesNotKilometers() && (metric == KM_H || metric == METRES))
        value = Helpers::KilometersInMilesIfNecessary(metric == METRES ? value / 1000 : value);
    return std::round(value * 10) / 10;
}

// A line for each effect: its present value, and what this level adds.
void UpgradePopup::ShowBenefits(const ActionLevelingData& data,
                                const ActionLevelStaticData* level) {
    const std::size_t effects =
        level ? std::min(level->EffectParamsValuesList.size(), level->EffectParamsLocIdList.size())
              : 0;
    const int before = kind == Kind::DONE ? data.Level - 1 : data.Level;
    const auto& units = Helpers::ShouldDisplayMilesNotKilometers() ? UNITS_WITH_MILES : UNITS;
    bool isFirst = true;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const bool isShown = i < effects && level->EffectParamsLocIdList[i].size() > 1;
        rows[i]->SetActive(isShown);
        if (!isShown)
            continue;
        rows[i]->ById("line")->SetActive(!std::exchange(isFirst, false));
        const int metric = i < level->EffectParamsMetric.size()
                               ? std::clamp(level->EffectParamsMetric[i], 0, 3)
                               : 0;
        const std::string& name = level->EffectParamsLocIdList[i];
        const float now = InHisUnit(EffectInRace(data, i, before, name), metric);
        const float next = InHisUnit(EffectInRace(data, i, before + 1, name), metric);
        const float added = std::round((next - now) * 10) / 10;
        rows[i]->ById("description")->Get<Text>()->text = Localized(name);
        rows[i]->ById("value")->Get<Text>()->text =
            DecimalText(NumberText(now)) + units[metric] +
            (added == 0 ? ""
                        : fmt::format(" <color={}>{}{}</color>",
                                      name.ends_with(LONG_SPRINT_COST) ? "too-high" : "sun",
                                      added > 0 ? "+" : "", DecimalText(NumberText(added))));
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
