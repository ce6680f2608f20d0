#include "base/Ids.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "career/SeasonOverModal.h"
#include "career/TweetsManager.h"
#include "data/DecimalText.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Tour.h"
#include "menu/KWYScreenManager.h"

#include <algorithm>

// What follows a stage: its result with two stars and with none, the fans' messages, and the end of
// the career.

using namespace Kwy;

static void ShowResult(int rank, const std::string& advice = {}) {
    CareerStateData& career = Career();
    EtapeObjectivesData& stage = *career.GetCurrentCompetition()->StageObjectives.front();
    career.SelectedEtapeId = stage.EtapeDataReference->StaticData->EtapeId;
    career.PlayerWonLastStage = rank == 1;
    career.ClosestEnemyTeam = "Team Ardoise";
    stage.UpdateObjectives(rank, 0, 0);
    ModalManager::Find<CareerResultsPopup>()->Setup(
        stage.EtapeDataReference,
        {.Name = NewId(), .Rank = rank, .StarsBefore = stage.AchievedEarlier, .Advice = advice});
}

TOUR_STEP("result-two-stars", 122) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    ShowResult(8, Localized("ID_ADVICE", {"Sprint", DistanceText(9, 0), Helpers::GetRankText(2),
                                          Helpers::GetRankText(8)}));
    co_await tour.Frames(150);
}

TOUR_STEP("result-fans", 123) {
    TweetsManager::Instance().DisplayTweetMessages();
    co_await tour.Frames(90);
}

TOUR_STEP("result-no-star", 124) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    ShowResult(90);
    co_await tour.Frames(150);
}

TOUR_STEP("season-over", 125) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    ModalManager::Find<SeasonOverModal>()->Setup({});
    co_await tour.Frames(60);
}

// Nobody claims this result, so in the long walk it would open again in all later steps. From 200
// on each file has a player of its own.
TOUR_STEP("result-race-over", 206) {
    FinishStage(1);
    CareerStateData& career = Career();
    career.ClosestEnemyTeam = "Team Ardoise";
    CompetitionStateData& race = *career.GetCurrentCompetition();
    race.CheckIfRankingsGenerationNeeded();
    const auto own = std::find(race.TourTeams.begin(), race.TourTeams.end(), race.PlayerTeam);
    race.EtapesDataList.back()
        ->Rankings.at(std::size_t(own - race.TourTeams.begin()))
        .Time.front() = 960; // faster than anybody
    co_await tour.Scene("MainMenu");
    co_await tour.Wait([] {
        const auto popup = ModalManager::Find<CareerResultsPopup>();
        return popup && popup->object->IsActive();
    });
    co_await tour.Frames(120);
}

TOUR_STEP("result-race-over-stage", 207) {
    co_await tour.Tap("hideRankings");
    co_await tour.Frames(90);
}
