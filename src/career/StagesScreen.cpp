#include "career/StagesScreen.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "engine/Wiring.h"
#include "integration/SceneRedirector.h"
#include "player/MultiplayerStateData.h"
#include "runtime/Globals.h"

namespace Kwy {

REGISTER_COMPONENT(StagesScreen);

void StagesScreen::TransitionIn() {
    competitionStateData = GameDataManager::Instance().CareerStateData().GetCurrentCompetition();
    AbstractScreen::TransitionIn();
}

void StagesScreen::ShowScreen(StageScreen) {}
void StagesScreen::RefreshStageContent() {}

EtapeDataPtr StagesScreen::GetSelectedEtapeData() const {
    return competitionStateData ? competitionStateData->GetLastUnlockedEtapeData() : nullptr;
}

void StagesScreen::TriggerResultsShowing(bool) {
    resultsToShow = false;
}

void StagesScreen::toGame(int id, bool) {
    GameDataManager& data = GameDataManager::Instance();
    data.MultiplayerStateData().MultiplayerGameStarted = false;
    const CompetitionStatePtr race = data.CareerStateData().GetCurrentCompetition();
    if (!race || id < 1 || std::size_t(id) > race->EtapesDataList.size())
        return;
    data.CareerStateData().SelectedEtapeId =
        race->EtapesDataList[std::size_t(id - 1)]->StaticData->EtapeId;
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
}

} // namespace Kwy
