#include "race/view/StageEnd.h"

#include "base/Find.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "career/StageResults.h"
#include "career/TourRankings.h"
#include "data/CyclistActions.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "menu/KWYScreenManager.h"
#include "menu/RateAppHelper.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"
#include "player/DailyTasks.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/ai/RaceAdvice.h"
#include "race/engine/Race.h"
#include "race/view/RaceAnalytics.h"
#include "rewards/AdsManager.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"

#include <algorithm>
#include <limits>

namespace Kwy {

constexpr std::size_t LOOKED_AT = 6; // places in which the player meets a rival
constexpr float CLOSE = 2;           // seconds between two riders, as the race rides them

// Counts a finished race in the player's records, but not in the first lessons.
static void CountRace(bool hasWon, bool isShort) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    PlayerState().HandleGameplay(hasWon);
    RateAppHelper::HandleGameplay(hasWon);
    AdsManager::Instance().IncreaseGameplaysSinceLastReward(isShort, false);
}

Task StageEnd::Advise(std::vector<RaceOrder>) {
    co_return;
}

void EventStageEnd::Record() {
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    const std::vector<Cyclist*>& byTime = race.Rankings.TimeRanking;
    const bool hasWon =
        (!ranking.empty() && race.GetCyclistById(ranking.front()).IsPlayerCyclist) ||
        (!byTime.empty() && byTime.front()->IsPlayerCyclist);
    OpenResults::StageLeft();
    PlayerProfile& profile = PlayerProfile::Instance();
    CountRace(hasWon, race.Setup.Mode == RaceMode::HEAD_TO_HEAD ||
                          race.Setup.Mode == RaceMode::DAILY_CHALLENGE);
    profile.SavePlayerStateData();
}

CareerStageEnd::CareerStageEnd(Race& race, EtapeObjectivesPtr newObjectives)
    : StageEnd(race), objectives(std::move(newObjectives)), stage(objectives->EtapeDataReference),
      competition(stage->CompetitionStateDataReference.lock()) {}

void CareerStageEnd::Began() {
    DailyTasks::Count(DailyTaskType::PLAY_X_CAREER);
}

void CareerStageEnd::Record() {
    const CompetitionStatePtr reachedBefore = Career().GetLastUnlockedCompetition();
    HandlingObjectives();
    const bool hasStar = objectives->GetAchievedStarsAllTime() > 0;
    const bool isTourOver = competition->EtapesDataList.back() == stage;
    if (hasStar || isTourOver) // which has a winner, whatever the player's riders have reached
        RecordCyclists(hasStar);
    SettleTour(hasStar);
    Career().LastPlayedGameplayStage = stage->StaticData->EtapeId;
    competition->HandleStageEnd(stage->StaticData->EtapeId, reachedBefore);

    PlayerProfile& profile = PlayerProfile::Instance();
    const bool hasWon = objectives->GetAchievedStarsLastRun() > 0; // an earlier star is no victory
    CountRace(hasWon, false);
    if (hasWon && !RunningLesson::IsMandatoryTutorialInProgress())
        DailyTasks::Count(DailyTaskType::WIN_X_CAREER_STAGES);
    SendRaceAnalytics(race, "Finish", hasStar);
    if (hasWon)
        SendRaceAnalytics(race, "Win", true);
    if (hasStar)
        HandlingEnergyAtStageEnd();
    profile.SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG, PlayerProfile::Push::NONE);
    competition->SaveDynamicData();
}

void CareerStageEnd::SetSceneToLoadAfterStageFinished() {
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::STAGE;
}

void CareerStageEnd::HandlingObjectives() {
    int bestPlace = std::numeric_limits<int>::max(); // nobody came in
    RecordStatistics(bestPlace);
    RecordNeighbours();
    int sprintPoints = 0, mountainPoints = 0;
    for (const Cyclist* cyclist : race.PlayerCyclists) {
        sprintPoints += cyclist->Standings.VirtualSprintPoints;
        mountainPoints += cyclist->Standings.VirtualMountainPoints;
    }
    *CareerResultsPopup::PlayingFirstTimeAnalytics = objectives->BeTopXRank < 1;
    objectives->UpdateObjectives(bestPlace, sprintPoints, mountainPoints);
    PlayerProfile::Instance().SetStepDone(bestPlace == 1 ? "CareerStageWon" : "CareerStageLost");
}

void CareerStageEnd::RecordStatistics(int& bestPlace) {
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    for (const Cyclist* cyclist : race.PlayerCyclists) {
        const auto found = std::ranges::find(ranking, cyclist->AssignedId);
        const int place = found == ranking.end() ? 0 : int(found - ranking.begin()) + 1;
        if (place > 0)
            bestPlace = std::min(bestPlace, place);
        OrbituneManager::Instance()
            .GetCyclistStatisticsData(cyclist->StaticData().CyclistId)
            ->StageFinishedUpdate(place, false);
    }
    Career().PlayerWonLastStage = bestPlace == 1;
}

// Who was closest to the player among the first, and how close: the fans talk about it.
void CareerStageEnd::RecordNeighbours() {
    CareerStateData& career = Career();
    const EtapeGateData& finish = race.Map.LastGateData();
    const std::size_t count = std::min(finish.Ranking.size(), LOOKED_AT);
    std::optional<std::size_t> rival, own;
    for (std::size_t i = 0; i < count && !(rival && own); ++i) {
        const bool isOwn = race.GetCyclistById(finish.Ranking[i]).IsPlayerCyclist;
        std::optional<std::size_t>& first = isOwn ? own : rival;
        if (!first)
            first = i;
    }
    const auto otherTeam =
        FindWhere(race.Cyclists, [](const Cyclist* c) { return !c->IsPlayerCyclist; });
    if (rival)
        career.ClosestEnemyTeam = race.GetCyclistById(finish.Ranking[*rival]).Team.Start.Name;
    else if (otherTeam)
        career.ClosestEnemyTeam = otherTeam->Team.Start.Name;

    career.LastStageWasFlat = stage->StaticData->SubType != EtapeSubType::NORMAL_MOUNTAIN;
    career.PlayerAlmostLostLastStage = career.PlayerAlmostWonLastStage = false;
    if (!rival || !own)
        return;
    const float gap = finish.CyclistsTime[*rival] - finish.CyclistsTime[*own];
    const float close = CLOSE * stage->StaticData->TimeFakingMultiplicator;
    if (career.PlayerWonLastStage)
        career.PlayerAlmostLostLastStage = gap < close;
    else
        career.PlayerAlmostWonLastStage = -gap < close;
}

Task CareerStageEnd::Advise(std::vector<RaceOrder> orders) {
    if (objectives->BeTopXRank_LastRun == 1 ||
        objectives->GetAchievedStarsLastRun() == OBJECTIVE_TIERS - 1 ||
        RunningLesson::IsMandatoryTutorialInProgress())
        co_return;
    if (const auto advice = co_await AdviseAfter(race, std::move(orders)))
        OpenResults::Advise(Localized(
            "ID_ADVICE", {Localized(GetActionNameId(advice->card, false)),
                          DistanceText(advice->kilometres, 0), Helpers::GetRankText(advice->place),
                          Helpers::GetRankText(objectives->BeTopXRank_LastRun)}));
}

// This run replaces the stage's earlier result.
void CareerStageEnd::RecordCyclists(bool hasStar) {
    stage->Reset();
    for (std::size_t i = 0; i < stage->EtapeGatesData.size(); ++i)
        *stage->EtapeGatesData[i] = race.Map.EtapeGatesData[i];
    for (Team& team : race.Teams) {
        team.CalculateValuesForInactives();
        for (const std::vector<Cyclist*>* riders : {&team.Cyclists, &team.InactiveCyclists})
            for (const Cyclist* cyclist : *riders) {
                CyclistData& record = *cyclist->Start.Data;
                if (hasStar)
                    record.Energy =
                        std::clamp(cyclist->VirtualEnergy(), 0.0f, Globals::CYCLIST_MAX_ENERGY);
                AddRankingValues(*stage, record, cyclist->VirtualTime(),
                                 cyclist->Standings.VirtualSprintPoints,
                                 cyclist->Standings.VirtualMountainPoints);
            }
    }
}

// Jerseys and records of the tour follow its own rankings, which the player sees, not those of this
// stage alone.
void CareerStageEnd::SettleTour(bool hasStar) {
    const TourRankings rankings(*competition);
    if (hasStar)
        rankings.GiveJerseys();
    if (competition->EtapesDataList.back() == stage)
        rankings.RecordFinishedTour();
    OrbituneManager::Instance().SendToServerDataAboutCyclistsStatistics(
        competition->PlayerTeam->Cyclists);
}

void CareerStageEnd::HandlingEnergyAtStageEnd() {
    RestTiredCyclists(competition->TourCyclists());
    competition->EnergyToRefill = true;
    for (const TeamDataPtr& team : competition->TourTeams)
        if (!team->IsPlayerTeam)
            AutoAssignCyclistEnergy(*team, *stage,
                                    Globals::OVERNIGHT_RECOVERY_ENERGY_POINTS_FOR_WHOLE_TEAM);
}

} // namespace Kwy
