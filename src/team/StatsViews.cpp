#include "team/StatsViews.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(StatsTrainingView);
REGISTER_COMPONENT(StatsPanelView);
REGISTER_COMPONENT(BikePartBarStateView);
REGISTER_COMPONENT(CyclistDetailsPopupSkillGauge);

constexpr Vector2 PREVIEW_FROM{-350, 0};
constexpr float PREVIEW_IN_SECONDS = 0.3f, PREVIEW_OUT_SECONDS = 0.6f;

void FillFromLeft(Object& element, float share) {
    element.SetAnchors({0, 0}, {std::clamp(share, 0.0f, 1.0f), 1});
}

void StatsBar::Wire(Wiring& w) {
    WIRE_OPTIONAL(valueLabel);
    WIRE(fill);
    WIRE_OPTIONAL(tempFill);
}

void StatsBar::UpdateStats(float paramValue, float maxValue, float normalValue, float delay) {
    UpdateBar(normalValue, delay);
    if (valueLabel)
        valueLabel->text = NumberText(paramValue) + "/" + NumberText(maxValue);
}

void StatsBar::UpdateBar(float normalValue, float) {
    Tween::CompleteAll(*fill);
    FillFromLeft(*fill, normalValue);
}

void StatsBar::UpdateTempBar(float normalValue, float delay) {
    if (!tempFill)
        return;
    Tween::CompleteAll(*tempFill);
    FillFromLeft(*tempFill, normalValue);
    Tween::Position(*tempFill, {0, 0}, PREVIEW_IN_SECONDS).From(PREVIEW_FROM).Delay(delay);
}

void StatsTrainingView::ResetTempBar(float delay) {
    if (!tempFill)
        return;
    Tween::StopAll(*tempFill);
    FillFromLeft(*tempFill, 0);
    Tween::Position(*tempFill, PREVIEW_FROM, PREVIEW_OUT_SECONDS).Delay(delay);
}

void StatsTrainingView::SetValue(float value) {
    SetValue(NumberText(std::floor(value)));
}

void StatsTrainingView::SetValue(const std::string& text) {
    if (valueLabel)
        valueLabel->text = text;
}

void StatsPanelView::Wire(Wiring& w) {
    StatsBar::Wire(w);
    WIRE_OPTIONAL(plus);
}

void StatsPanelView::UpdateTempBar(float normalValue, float influence, float delay) {
    StatsBar::UpdateTempBar(normalValue, delay);
    if (plus) {
        plus->visible = influence > 0;
        plus->text = "+" + NumberText(influence);
    }
}

void StatsPanelView::ResetTempBar(float delay) {
    if (plus)
        plus->visible = false;
    if (!tempFill)
        return;
    Tween::StopAll(*tempFill);
    FillFromLeft(*tempFill, 0);
    Tween::Position(*tempFill, {0, 0}, PREVIEW_OUT_SECONDS).Delay(delay);
}

void BikePartBarStateView::Wire(Wiring& w) {
    WIRE(valueLabel, fill, tempFill);
}

void BikePartBarStateView::UpdateBar(float normalValue, float delay) {
    StatsBar::UpdateBar(normalValue, delay);
    UpdateLabels(std::to_string(paramValue));
}

void BikePartBarStateView::UpdateTempBar(float normalValue, float) {
    Tween::StopAll(*tempFill);
    FillFromLeft(*tempFill, normalValue);
}

void BikePartBarStateView::UpdateLabels(const std::string& text) {
    valueLabel->text = text;
    valueLabel->object->SetActive(true);
}

void BikePartBarStateView::HideLabels() {
    valueLabel->text.clear();
    valueLabel->object->SetActive(false);
}

void CyclistDetailsPopupSkillGauge::Wire(Wiring& w) {
    WIRE(skillLabel, skillValueLabel, skillValueGauge, skillTrainingEffectGauge);
}

void CyclistDetailsPopupSkillGauge::SetValues(const std::string& locId, float skillValue,
                                              float trainingEffectValue) {
    const float highest = SimpleBalanceData::Current().MAX_CYCLIST_SKILL_RATING;
    skillLabel->text = LocalizationManager::Instance().GetLocalizedString(locId);
    skillValueLabel->text = FixedText(skillValue, 0);
    FillFromLeft(*skillValueGauge, skillValue / highest);
    FillFromLeft(*skillTrainingEffectGauge, (skillValue + trainingEffectValue) / highest);
}

} // namespace Kwy
