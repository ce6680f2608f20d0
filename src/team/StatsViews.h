#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// A value as a bar, and behind it the value after a training or an upgrade. Values are shares of
// the whole bar, 0 to 1.
class StatsBar : public Component {
public:
    void UpdateStats(float paramValue, float maxValue, float normalValue, float delay = 0);
    void UpdateBar(float normalValue, float delay = 0);
    void UpdateTempBar(float normalValue, float delay = 0); // slides in after `delay` seconds

protected:
    void Wire(Wiring& w) override;

    Ref<Text> valueLabel;
    Ref<Object> fill, tempFill;
};

class StatsTrainingView : public StatsBar {
public:
    void ResetTempBar(float delay = 0);
    void SetValue(float value); // shown without decimals
    void SetValue(const std::string& text);
};

class StatsPanelView : public StatsBar {
public:
    void UpdateTempBar(float normalValue, float influence, float delay);
    void ResetTempBar(float delay = 0);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> plus;
};

// The level of a bike's part, and its next level.
class BikePartBarStateView : public StatsBar {
public:
    int paramValue = 0; // shown by the label until it gets a text

    void UpdateBar(float normalValue, float delay = 0);
    void UpdateTempBar(float normalValue, float delay = 0);
    void ResetTempBar() { UpdateTempBar(0); }
    void UpdateLabels(const std::string& text);
    void HideLabels();

protected:
    void Wire(Wiring& w) override;
};

// A skill as a number and two bars: its value, and its value after a training.
class CyclistDetailsPopupSkillGauge : public Component {
public:
    void SetValues(const std::string& locId, float skillValue, float trainingEffectValue);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> skillLabel, skillValueLabel;
    Ref<Object> skillValueGauge, skillTrainingEffectGauge;
};

// Fills an element from the left up to this share of its parent.
void FillFromLeft(Object& element, float share);

} // namespace Kwy
