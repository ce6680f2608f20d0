#include "race/engine/CareerRace.h"

#include "base/Errors.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "engine/Bundle.h"
#include "player/PlayerProfile.h"
#include "race/engine/SampleRace.h"
#include "runtime/Controller.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

RaceSetup SelectedCareerRace() {
    const CareerStateData& career = GameDataManager::Instance().CareerStateData();
    if (const CompetitionStatePtr competition = career.GetCurrentCompetition())
        for (const EtapeDataPtr& stage : competition->EtapesDataList)
            if (stage->StaticData->EtapeId == career.SelectedEtapeId)
                return CareerRace(competition, stage);
    throw Error(fmt::format("SelectedCareerRace - no stage {} in race {}", career.SelectedEtapeId,
                            career.SelectedCompetition));
}

RaceSetup CareerRace(const CompetitionStatePtr& competition, const EtapeDataPtr& stageInPlay) {
    const EtapePtr& stage = stageInPlay->StaticData;
    if (stage->Type != EtapeType::ETAPE_NORMAL)
        throw Error(fmt::format("CareerRace - stage {} is a time trial", stage->EtapeId));

    RaceSetup setup;
    setup.Seed = DrawRaceSeed();
    setup.Etape = stage;
    setup.MapText = BuiltIn::Read("maps/" + stage->MapFileName + ".xml");
    setup.Weather = stage->WeatherConfigReference;
    setup.Season = competition->SeasonNumber;
    setup.CompetitionType = competition->StaticData->Type;
    setup.CompetitionRawType = competition->StaticData->TypeRawValue;
    const CompetitionStatePtr last =
        GameDataManager::Instance().CareerStateData().GetLastUnlockedCompetition();
    setup.SpecialScenariosAllowed = AreSpecialScenariosAllowed(
        competition->StaticData->CompetitionId, last ? last->SeasonNumber : 1);
    for (const TeamDataPtr& team : competition->TourTeams)
        setup.Teams.push_back(EnterTeam(team));
    std::stable_partition(setup.Teams.begin(), setup.Teams.end(),
                          [](const StartingTeam& team) { return team.IsPlayerTeam; });
    for (const EtapeObjectivesPtr& objectives : competition->StageObjectives)
        if (objectives->EtapeDataReference == stageInPlay)
            setup.Objectives = objectives;
    setup.Effects = CurrentPlayerEffects();
    const PlayerProfile& profile = PlayerProfile::Instance();
    setup.Autoplay = profile.GetAutoplayEnabled();
    setup.Boosters = {profile.GetSelectedBooster(1), profile.GetSelectedBooster(2)};
    setup.FewerRiders = Controller::Instance().ShouldOptimizePerformance();
    setup.Tables = CurrentRaceTables();
    return setup;
}

} // namespace Kwy
