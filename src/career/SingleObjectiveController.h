#pragma once

#include "career/EtapeData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// The goal of one star, and how near the player has come. Stage cards show his best result, the
// result popup his last one.
class SingleObjectiveController : public Component {
public:
    // Gives whether the star's goal is met. Tier -1 stands for all three stars.
    bool drawStageObjective(const EtapeObjectivesStaticData& objectives,
                            const EtapeObjectivesData& record, CompetitionType competitionType,
                            int tier, bool lastRun);

    // A rank must be the target or better, points the target or more.
    static bool IsDone(bool rankObjective, int current, int target);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> currentValue, nextValue, description;
    Ref<Object> check, cross;
    Ref<Image> ObjectiveImage;
    Color doneColor, openColor; // of the values
};

} // namespace Kwy
