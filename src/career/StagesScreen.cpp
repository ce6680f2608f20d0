#include "career/StagesScreen.h"

#include "base/Log.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "career/CareerProgressTransition2019.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/OpenResults.h"
#include "career/RankingController.h"
#include "career/StageWishes.h"
#include "career/StagesList.h"
#include "career/Standings.h"
#include "career/TimeTrial.h"
#include "career/TourRankings.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Phone.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "menu/ContextTutorials.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "online/SceneRedirector.h"
#include "online/SocialManager.h"
#include "player/DailyTasks.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "team/TeamSelectionWidget.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(StagesScreen);

constexpr double RESULTS_AFTER = 1.5; // seconds

void StagesScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(stagesList, titleRow, raceLabel, seasonLabel, starsLabel, rankingsButton, placeLabel,
         teamPanel, rankingsPanel, resultsCover);
    w.Action("ShowRankings", &StagesScreen::ShowRankingsFromTeamScreen);
    w.Action("ShowLastResults", &StagesScreen::TriggerResultsShowing);
}

// --- Entering the screen

FIRST_SCREEN(STAGE) {
    const Ref<StagesScreen> stages = menu.Screen<StagesScreen>(KWYScreenManager::StageScreen);
    if (stages && OpenResults::Next())
        stages->ShowResultsIfNeeded();
    return stages;
}

void StagesScreen::TransitionIn() {
    CareerStateData& career = Career();
    career.InitInside();
    competitionStateData = career.GetCurrentCompetition();
    PlayerState().SetLastPlayedCompetitionId(competitionStateData->StaticData->CompetitionId);
    AbstractScreen::TransitionIn();
    BringTeamInLine();
    stagesList->Build(competitionStateData);
    // Back from a rider's page or the shop, the player goes on with the team for his stage.
    const Ref<AbstractScreen> from = screenManager->getPrevScreen();
    if (shownPanel == StageScreen::Team && from &&
        (from->object->name == KWYScreenManager::CyclistDetailScreen ||
         from->object->name == KWYScreenManager::ShopScreen))
        ShowTeam();
    else
        ActivateCurrentStage();
    // The player must see how the last stage went before he starts another one.
    resultsCover->SetActive(resultsToShow);
    if (std::exchange(resultsToShow, false))
        resultsWait = AfterReal(RESULTS_AFTER, Bind([this] { TriggerResultsShowing(); }));
}

void StagesScreen::ShowTitle() {
    const CompetitionStateData& race = *competitionStateData;
    const std::size_t stages = race.EtapesDataList.size();
    raceLabel->text = race.StaticData->Name;
    seasonLabel->text = Format(Localized("ID_STAGES_OF_SEASON"),
                               {std::to_string(race.SeasonNumber), std::to_string(stages)});
    starsLabel->text = fmt::format("{}/{}", race.GetAmountOfGatheredStars(), stages * 3);
    rankingsButton->SetActive(race.GetLastUnlockedEtapeData()->StaticData->EtapeNumber > 1);
}

// The race goes on with the team that the player has chosen, even if another one has ridden so far.
void StagesScreen::BringTeamInLine() {
    const std::vector<TeamDataPtr>& teams = PlayerState().TeamDataList;
    const int selected = MultiplayerState().SelectedTeamNumber;
    const bool isForSale = selected >= PlayerState().LastUnlockedTeamSlot();
    const TeamDataPtr& team = teams[isForSale ? 0 : std::size_t(selected)];

    CompetitionStateData& race = *competitionStateData;
    if (!race.PlayerTeam)
        race.LoadDynamicData(); // the race may not be loaded yet
    bool changed = !race.PlayerTeam;
    if (changed)
        race.InitializeWithTeam(team, false);
    else if (!isForSale)
        changed = race.TakeRidersOf(*team);

    std::vector<CyclistDataPtr>& riders = race.PlayerTeam->Cyclists;
    if (std::ranges::none_of(
            riders, [](const CyclistDataPtr& rider) { return rider->IsPlayerSelectedLeader; })) {
        riders.front()->IsPlayerSelectedLeader = true;
        changed = true;
    }
    race.CreateMissingRankings();
    if (changed)
        race.SaveDynamicData();
}

// --- Panels

void StagesScreen::TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) {
    if (resultsWait.IsRunning()) // if he leaves early he sees it now
        TriggerResultsShowing();
    if (CareerTeamController) // or its list of riders would still be open at the next entry
        CareerTeamController->ToTeamManagment(true);
    AbstractScreen::TransitionOut(next, callbacks);
}

void StagesScreen::ShowScreen(StageScreen screen) {
    // He may have selected an older stage to win it again, without enough stamina. The rankings
    // count up to the selected stage, so it must be the next one.
    if (screen == StageScreen::Rankings && shownPanel == StageScreen::StagesList)
        RefreshStageContent();
    if (screen == StageScreen::Rankings && shownPanel != screen)
        rankingsOpenedFrom = shownPanel;
    shownPanel = screen;
    stagesList->object->SetActive(screen == StageScreen::StagesList);
    titleRow->SetActive(screen != StageScreen::Team); // that panel has a title row of its own
    teamPanel->SetActive(screen == StageScreen::Team);
    rankingsPanel->SetActive(screen == StageScreen::Rankings);
    if (screen == StageScreen::StagesList)
        RefreshStageContent();
    else if (screen == StageScreen::Team)
        BuildTeam();
    else
        BuildRankings();
}

void StagesScreen::BuildTeam() {
    if (!CareerTeamController)
        CareerTeamController =
            Template::Named("StageTeam").Make(*teamPanel).Find<Kwy::CareerTeamController>();
    CareerTeamController->Build();
    const EtapeDataPtr stage = Career().GetSelectedStage();
    if (stage && !IsTimeTrial(stage->StaticData->Type)) // there its advice would win nothing
        TriggerRecommendationTutorialIfNeeded();
}

void StagesScreen::TriggerRecommendationTutorialIfNeeded() {
    constexpr TutorialType LESSON = TutorialType::CAREER_RECOMMENDATIONS;
    auto& lessons = Tutorial::TutorialController::Instance();
    if (RunningLesson::IsMandatoryTutorialInProgress() || lessons.CurrentTutorialType() == LESSON)
        return;
    auto& all = Tutorial::TutorialStateData::Instance();
    if (TutorialData* lesson = all.GetTutorialOfTypeIfNotFinished(LESSON))
        lessons.SetCurrentTutorial(lesson);
}

// The rankings count the stages before the selected one. The race's last stage counts, too, once it
// is passed: then they are final.
int StagesScreen::StagesCounted() const {
    const EtapeDataPtr stage = stagesList->GetSelectedStage();
    const bool isOver =
        stage == competitionStateData->EtapesDataList.back() &&
        CareerStateData::IsStagePassed(competitionStateData->StageObjectives.back().get());
    return stage->StaticData->EtapeNumber - (isOver ? 0 : 1);
}

void StagesScreen::BuildRankings() {
    if (!rankingController)
        rankingController =
            Template::Named("Rankings").Make(*rankingsPanel).Find<RankingController>();
    rankingController->Show(
        std::make_shared<CareerStandings>(stagesList->GetSelectedStage(), StagesCounted()));
}

// Selects the next stage again, since the rankings count up to the selected one.
void StagesScreen::RefreshStageContent() {
    ShowTitle();
    stagesList->TappedEtapeData(competitionStateData->GetLastUnlockedEtapeData());
    const int place = TourRankings(*competitionStateData, StagesCounted()).PlaceOfPlayer();
    placeLabel->text = Localized("ID_CAREER_RANKINGS") + " " + Helpers::GetRankText(place);
    stagesList->Refresh();
}

void StagesScreen::ActivateCurrentStage() {
    ShowScreen(StageScreen::StagesList);
    stagesList->GoToCurrentStage();
}

Ref<AbstractScreen> StagesScreen::CustomPrevScreen() {
    if (shownPanel == StageScreen::StagesList)
        return AbstractScreen::CustomPrevScreen();
    if (shownPanel == StageScreen::Rankings)
        ShowScreen(rankingsOpenedFrom);
    else if (CareerTeamController->inReplace)
        CareerTeamController->ToTeamManagment(false);
    else
        ShowScreen(StageScreen::StagesList);
    return this;
}

// --- The start of a stage

void StagesScreen::toGame(int id, bool autowin) {
    CareerStateData& career = Career();
    MultiplayerState().MultiplayerGameStarted = false;
    const CompetitionStatePtr race = career.GetCurrentCompetition();
    const std::size_t count = race ? race->EtapesDataList.size() : 0;
    if (id < 1 || std::size_t(id) > count) {
        Log::Error(fmt::format("StagesScreen::toGame - wrong etape id - id: {}, "
                               "selectedCompetitionId: {}, competition etapes count: {}",
                               id, career.SelectedCompetition, count));
        return;
    }
    const EtapeDataPtr stage = race->EtapesDataList[std::size_t(id - 1)];
    career.SelectedEtapeId = stage->StaticData->EtapeId;
    if (PlayerState().TourTickets() < stage->StaticData->StaminaCost)
        return OpenStaminaModal();
    if (autowin)
        return WinAgain(stage);
    SuitStage(race->PlayerTeam->Cyclists, *stage->StaticData, race->SeasonNumber)
        ? Launch(stage)
        : WarnOfWeakTeam(stage);
}

void StagesScreen::OpenStaminaModal() {
    NotEnoughStaminaModalController::Show();
}

// The wide button leads back to the team, so that the player does not start the stage without
// reading this.
void StagesScreen::WarnOfWeakTeam(const EtapeDataPtr& stage) {
    screenManager->ConfirmModal()->Setup(
        Localized("ID_CAREER_TEAM_COMPATIBILITY_TOO_LOW"),
        Localized("ID_CAREER_TEAM_COMPATIBILITY_TOO_LOW_DESC") + "\n\n" +
            Localized("ID_CAREER_TEAM_COMPATIBILITY_TOO_LOW_DESC2"),
        Localized("ID_CAREER_TEAM_COMPATIBILITY_TOO_LOW_CANCEL"), Localized("ID_LETS_RIDE"),
        Bind([this, stage](bool goesBack) {
            if (!goesBack)
                Launch(stage);
        }));
}

void StagesScreen::Launch(const EtapeDataPtr& stage) {
    IsTimeTrial(stage->StaticData->Type) ? SimulateTimeTrial(stage) : Race(stage);
}

static std::string AnalyticsName(const CompetitionStateData& race, const EtapeData& stage) {
    return fmt::format("Competition_{}:EtapeNumber_{}", race.StaticData->NameLocalizationId,
                       stage.StaticData->EtapeNumber);
}

static void TakeStamina(const EtapeData& stage) {
    PlayerState().ConsumeTourTicket(stage.StaticData->StaminaCost, true);
}

// Counts the player's best results once more. He keeps all three stars, even if a newer table asks
// for more.
void StagesScreen::WinAgain(const EtapeDataPtr& stage) {
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("AutoWinCareerCount");
    analytics.Design("AutoWinCareer:" + AnalyticsName(*competitionStateData, *stage));
    EtapeObjectivesData& record = *competitionStateData->FindObjectives(stage->StaticData->EtapeId);
    CareerProgressTransition2019::Set3StarsFor(record);
    OpenResults::StageWonAgain(record);
    record.UpdateObjectives(record.BeTopXRank, record.SprintPointsGathered,
                            record.MountainPointsGathered);
    TakeStamina(*stage);
    if (const Ref<TeamSelectionWidget> team = TeamSelectionWidget::InScene())
        team->DisableWidget(true, true);
    TriggerResultsShowing();
}

void StagesScreen::SimulateTimeTrial(const EtapeDataPtr& stage) {
    TakeStamina(*stage);
    Random random;
    RankingsHelpers::SimulateTimeTrial(*competitionStateData, *stage,
                                       stage->StaticData->Type == EtapeType::ETAPE_TEAM_TIME_TRIAL,
                                       false, random);
    DailyTasks::Count(DailyTaskType::PLAY_X_CAREER);
    if (competitionStateData->FindObjectives(stage->StaticData->EtapeId)
            ->GetAchievedStarsLastRun() > 0)
        DailyTasks::Count(DailyTaskType::WIN_X_CAREER_STAGES);
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::STAGE;
    SceneRedirector::LoadScene(Globals::OUTGAME_SCENE_NAME, Globals::OUTGAME_SCENE_BUNDLE_NAME);
}

void StagesScreen::Race(const EtapeDataPtr& stage) {
    CareerStateData& career = Career();
    OpenResults::RaceLaunched(stage->StaticData->StaminaCost);
    TakeStamina(*stage);
    competitionStateData->FindObjectives(stage->StaticData->EtapeId)->ResetLastRun();
    if (career.GetLastUnlockedCompetition() == competitionStateData &&
        competitionStateData->GetLastUnlockedEtapeData() == stage)
        career.HandleWinRatioAnalytics(false);
    Phone::Current().analytics->Design("Career:" + AnalyticsName(*competitionStateData, *stage));
    if (competitionStateData->StaticData->CompetitionId ==
        SocialManager::COMPETITION_OF_ACHIEVEMENTS)
        SocialManager::Instance().ReportAchievement(ChallengeType::KWY_COMPETITION_REACHED);
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
}

void StagesScreen::ShowStageRecommendationButtonAnim() {
    if (CareerTeamController)
        CareerTeamController->ShowTutorialGlow(false, true);
}

void StagesScreen::ReportFirstSteps(const std::string& step) {
    if (PlayerProfile::Instance().GetTutorialStep() >= int(GlobalTutorialStep::INGAME_IV))
        Phone::Current().analytics->Design("FTUE:OT3:step1_" + step);
}

// --- The last result

void StagesScreen::TriggerResultsShowing() {
    resultsWait.Stop();
    resultsCover->SetActive(false);
    CareerResultsPopup::ShowNext();
}

} // namespace Kwy
