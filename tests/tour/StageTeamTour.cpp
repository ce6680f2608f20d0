#include "app/hub/KWYScreenManager.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Tour.h"
#include "player/PlayerStateData.h"

// The riders before a stage, with a team that fits it in part.

using namespace Kwy;

TOUR_STEP("stage-riders", 69) {
    co_await tour.Scene("MainMenu");
    GameDataManager& data = GameDataManager::Instance();
    const CompetitionStatePtr race = data.CareerStateData().GetCurrentCompetition();
    if (!race->PlayerTeam)
        race->InitializeWithTeam(data.PlayerStateData().TeamDataList.front(), false);
    data.CareerStateData().SelectedEtapeId = race->EtapesDataList[4]->StaticData->EtapeId;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.GoTo(KWYScreenManager::TeamManagment);
    co_await tour.Frames(60);
    Object& screens = *menu.object->ById("screensContainer");
    for (const auto& screen : screens.Children())
        screen->SetActive(false);
    menu.object->InScene().Root().ById("background")->SetActive(true);
    Template::Named("StageTeam").Make(screens).Find<CareerTeamController>()->Build();
    co_await tour.Frames(120);
}
