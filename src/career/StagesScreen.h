#pragma once

#include "career/CompetitionStateData.h"
#include "ui/AbstractScreen.h"

namespace Kwy {

class CareerTeamController;
class RankingController;
class StagesList;

// One race of the career in one season: its stages, the riders for the chosen one, and the race's
// rankings, one panel at a time. The only place from which a stage of the career starts.
class StagesScreen : public AbstractScreen {
public:
    enum class StageScreen { StagesList, Team, Rankings, ReplaceCyclistList };

    void TransitionIn() override;

    void ShowScreen(StageScreen screen);
    void ShowTeam() { ShowScreen(StageScreen::Team); }
    void ShowRankingsFromTeamScreen() { ShowScreen(StageScreen::Rankings); }
    void RefreshStageContent(); // after rewards were paid
    EtapeDataPtr GetSelectedEtapeData() const;

    // Starts the stage with this number, from 1: it is raced, simulated (a time trial), or counted
    // as won once more.
    void toGame(int id, bool autowin);

    // The next entry shows how the last stage has ended.
    void ShowResultsIfNeeded() { resultsToShow = true; }
    void TriggerResultsShowing(bool autowin);

    // A panel of its own file is made when it is first shown; none before, and while there is no
    // such file.
    Ref<Kwy::StagesList> stagesList;
    Ref<Kwy::CareerTeamController> CareerTeamController; // StageTeam.xml
    Ref<Kwy::RankingController> rankingController;       // Rankings.xml
    CompetitionStatePtr competitionStateData;
    bool InReplace = false; // the riders to choose from cover the team

private:
    bool resultsToShow = false;
};

} // namespace Kwy
