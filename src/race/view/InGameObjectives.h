#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class Race;

// What one star of the stage asks for, and how near the team is.
class InGameObjectives : public Component {
public:
    void Build(const Race& race, int tier);
    void UpdateValues(const Race& race, int sprintPoints, int mountainPoints);
    void ShowTutorialGlow(bool show);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> Icon, background;
    Ref<Text> CurrentValue;
    Ref<Object> GreenBackground, currentHighlight, tutorialGlow;
    Color sprintColor, mountainColor, timeColor;
    Color ostranaSprintColor, ostranaMountainColor, ostranaTimeColor; // like its jerseys
    int objectiveTier = 0;
};

} // namespace Kwy
