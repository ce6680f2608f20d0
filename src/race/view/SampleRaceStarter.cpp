#include "race/view/SampleRaceStarter.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "online/SceneRedirector.h"
#include "race/view/GameplayController.h"
#include "runtime/Globals.h"

namespace Kwy {

REGISTER_COMPONENT(SampleRaceStarter);

static PerRun<RaceChoice> chosen;
static PerRun<bool> startsItself{false};

void SampleRaceStarter::Choose(const RaceChoice& choice, bool startsAtOnce) {
    *chosen = choice;
    *startsItself = startsAtOnce;
}

static std::int64_t DrawStage() {
    std::vector<std::int64_t> stages;
    for (const CompetitionPtr& race : GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : race->EtapeStaticDataList)
            if (stage->Type == EtapeType::ETAPE_NORMAL)
                stages.push_back(stage->EtapeId);
    return Random().Choice(stages);
}

void SampleRaceStarter::OnUpdate() {
    if (!GameDataManager::Instance().isStaticDataLoaded)
        return;
    SetEnabled(false);
    try {
        GameplayController::Enter(SampleRace(chosen->stage ? *chosen->stage : DrawStage(),
                                             chosen->season,
                                             chosen->seed ? *chosen->seed : DrawRaceSeed()),
                                  *startsItself);
    } catch (const Error& error) {
        Log::Error("SampleRaceStarter::OnUpdate - " + error.FullText());
        SceneRedirector::LoadScene(Globals::OUTGAME_SCENE_NAME, Globals::OUTGAME_SCENE_BUNDLE_NAME);
    }
}

} // namespace Kwy
