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

    // Does nothing for anybody else. The backend is asked for the old results first.
    static void CheckCareerProgressTransition();

    // How many stages of the old race were ridden: an object, or its text. -1: none, or unreadable.
    static int StagesRidden(const Value& oldResults);
    static void Finalize(int competitionId, int give3StarsUntilStageNumber);
    static void Set3StarsFor(EtapeObjectivesData& objectivesData); // a run that wins all of them
};

} // namespace Kwy
