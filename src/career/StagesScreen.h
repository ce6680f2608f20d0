#pragma once

#include "career/CompetitionStateData.h"
#include "ui/AbstractScreen.h"

#include <string>

namespace Kwy {

class CareerTeamController;
class RankingController;
class StagesList;

// One race of the career in one season: its stages, the riders for the chosen one, and the race's
// rankings, one panel at a time. The only place from which a stage of the career starts.
class StagesScreen : public AbstractScreen {
public:
    enum class StageScreen { StagesList, Team, Rankings };

    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    Ref<AbstractScreen> CustomPrevScreen() override; // from panel to panel, then to the career

    void ShowScreen(StageScreen screen);
    void ShowTeam() { ShowScreen(StageScreen::Team); }
    void ShowRankingsFromTeamScreen() { ShowScreen(StageScreen::Rankings); }
    void RefreshStageContent();  // after rewards were paid
    void ActivateCurrentStage(); // the list, at the next stage

    // Starts the stage with this number, from 1: it is raced, worked out (a time trial), or counted
    // as won once more.
    void toGame(int id, bool autowin);
    void OpenStaminaModal();
    // The first time that the player sees a stage's riders, a lesson tells what it wants of them.
    static void TriggerRecommendationTutorialIfNeeded();
    void ShowStageRecommendationButtonAnim(); // a light on what finds better riders
    // How a player who has just left the lessons finds his way through his first own stages.
    static void ReportFirstSteps(const std::string& step);

    // The next time the screen is entered it shows how the last stage has ended.
    void ShowResultsIfNeeded() { resultsToShow = true; }
    void TriggerResultsShowing();

    Ref<Kwy::StagesList> stagesList;
    // Each has a file of its own and is made when it is first shown; none before.
    Ref<Kwy::CareerTeamController> CareerTeamController;
    Ref<Kwy::RankingController> rankingController;
    CompetitionStatePtr competitionStateData;

protected:
    void Wire(Wiring& w) override;

private:
    void ShowTitle();
    void BringTeamInLine();
    void BuildTeam();
    void BuildRankings();
    void WarnOfWeakTeam(const EtapeDataPtr& stage);
    void Launch(const EtapeDataPtr& stage);
    void WinAgain(const EtapeDataPtr& stage);
    void SimulateTimeTrial(const EtapeDataPtr& stage);
    void Race(const EtapeDataPtr& stage);

    Ref<Text> raceLabel, seasonLabel, starsLabel, placeLabel;
    Ref<Object> titleRow, rankingsButton, teamPanel, rankingsPanel, resultsCover;
    StageScreen shownPanel = StageScreen::StagesList;
    StageScreen rankingsOpenedFrom = StageScreen::StagesList;
    bool resultsToShow = false;
    TaskHandle resultsWait; // a look at the stages before their last result covers them
};

} // namespace Kwy
