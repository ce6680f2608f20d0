#pragma once

#include "base/Value.h"

#include <string>

namespace Kwy {

class EtapeObjectivesData;

// Players of the first edition have a career record of an older form. Here it is converted, once:
// every stage before the one that they had reached counts as won.
class CareerProgressTransition2019 {
public:
    static constexpr const char *CAREER_PROGRESS_TRANSITION_DONE_KEY = "CareerTransitionDone",
                                *CAREER_SEASON_KEY = "SeasonNumber",
                                *CAREER_PROGRESS_KEY = "SeasonCurreCompId",
                                *CAREER_PROGRESS_FIELD_NAME = "career_progress";

    // Does nothing for other players. The old results are read from the backend first.
    static void CheckCareerProgressTransition();

    // The number of stages that were ridden in the old race. `oldResults` is an object or its text;
    // -1 if there is none, or it can't be read.
    static int StagesRidden(const Value& oldResults);
    static void Finalize(int competitionId, int give3StarsUntilStageNumber);
    static void Set3StarsFor(EtapeObjectivesData& objectivesData); // as after a run with all stars
};

} // namespace Kwy
