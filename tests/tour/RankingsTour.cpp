#include "career/CareerStateData.h"
#include "career/RankingController.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "team/TeamManagmentScreen.h"
#include "ui/ScreenManager.h"

// The rankings of a race in the middle of its stages.

using namespace Kwy;

static void RideUpTo(CompetitionStateData& race, std::size_t stage) {
    race.InitializeWithTeam(nullptr, false);
    for (std::size_t i = 0; i < stage; ++i)
        race.StageObjectives[i]->UpdateObjectives(3, 10, 10);
    race.CheckIfRankingsGenerationNeeded();
    Career().SelectedEtapeId = race.EtapesDataList[stage - 1]->StaticData->EtapeId;
}

TOUR_STEP("rankings", 80) {
    co_await tour.Scene("TeamRoom");
    co_await tour.Frames(30);
    CareerStateData& career = Career();
    RideUpTo(*career.GetCompetition(1, 1001), 3);
    Object& room = Need(ScreenManager::Instance()->object->Parent()->ById("screensContainer"))
                       .AddChild("rankings");
    room.FillParent();
    room.SetSize({-48, -352});
    room.SetPosition({0, -152});
    Template::Named("Rankings").Make(room).Find<RankingController>()->Build();
    Need(App::Current().Find<TeamManagmentScreen>()).object->SetActive(false);
    co_await tour.Frames(60);
    co_await tour.Drag("scroll", 0, 600);
    co_await tour.Frames(60);
}

TOUR_STEP("rankings-own-team", 81) {
    co_await tour.Tap("TeamButton");
    co_await tour.Frames(30);
}
