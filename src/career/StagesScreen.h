#pragma once

#include "career/CompetitionStateData.h"
#include "ui/AbstractScreen.h"

#include <string>

namespace Kwy {

class CareerTeamController;
class RankingController;
class StagesList;

// One race of the career in one season, with three panels: the stages, the riders for the chosen
// one, and the race's rankings. All stages of the career are started here.
class StagesScreen : public AbstractScreen {
public:
    enum class StageScreen { StagesList, Team, Rankings };

    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    Ref<AbstractScreen> CustomPrevScreen() override; // from panel to panel, then to the career

    void ShowScreen(StageScreen screen);
    void ShowTeam() { ShowScreen(StageScreen::Team); }
    void ShowRankingsFromTeamScreen() { ShowScreen(StageScreen::Rankings); }
    void RefreshStageContent();  // also after rewards were paid
    void ActivateCurrentStage(); // shows the list, at the next stage

    // Starts the stage with this number, from 1. It is ridden, or calculated (a time trial), or
    // with `autowin` counted as won again.
    void toGame(int id, bool autowin);
    void OpenStaminaModal();
    // The first time that the player sees a stage's riders, a lesson tells what it wants of them.
    static void TriggerRecommendationTutorialIfNeeded();
    void ShowStageRecommendationButtonAnim(); // highlights the button that finds better riders
    // Reports the player's steps through each stage, from the first one that he rides on his own.
    static void ReportFirstSteps(const std::string& step);

    // When the screen opens next, it shows the result of the last stage.
    void ShowResultsIfNeeded() { resultsToShow = true; }
    void TriggerResultsShowing();

    Ref<Kwy::StagesList> stagesList;
    // Each is created when it is first shown; none before.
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
    int StagesCounted() const;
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
    TaskHandle resultsWait; // leaves a moment to see the stages before the result covers them
};

} // namespace Kwy
