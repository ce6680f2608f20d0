#include "race/setup/CareerRace.h"

#include "base/Errors.h"
#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "career/StageWishes.h"
#include "engine/Bundle.h"
#include "player/PlayerProfile.h"
#include "race/setup/SampleRace.h"
#include "race/setup/SetupParts.h"
#include "runtime/Controller.h"
#include "shop/boosters/BoostersManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

// A team that fits what the stage asks for rides faster and tires less.
static void AddHarmony(PlayerRaceEffects& effects, const EtapeStaticData& stage, int season,
                       const TeamData& team) {
    const float harmony = float(StageWishes(stage, season).GetCompatibilityValue(team.Cyclists)) /
                          Globals::MAX_CAREER_RECOMMENDED_COMPATIBILITY;
    const std::size_t step = harmony >= stage.RecommendedCompatibilityBoostThreshold2   ? 2
                             : harmony >= stage.RecommendedCompatibilityBoostThreshold1 ? 1
                                                                                        : 0;
    const auto boost = [step](const std::vector<float>& boosts) {
        return step < boosts.size() ? boosts[step] : 1;
    };
    effects.PlayerTeamCompatibilitySpeedBoost = boost(stage.RecommendedCompatibilitySpeedBoosts);
    effects.PlayerTeamCompatibilityEnergyBoost = boost(stage.RecommendedCompatibilityEnergyBoosts);
}

void AddPlayerSettings(RaceSetup& setup) {
    const PlayerProfile& profile = PlayerProfile::Instance();
    setup.Seed = DrawRaceSeed();
    setup.Effects = CurrentPlayerEffects();
    setup.Autoplay = profile.GetAutoplayEnabled();
    for (int slot = 1; slot <= BoostersManager::SLOTS; ++slot) // what he has none of stays empty
        if (const BoosterType type = profile.GetSelectedBooster(slot);
            BoostersManager::Instance().HowMany(type) > 0)
            setup.Boosters[std::size_t(slot) - 1] = type;
    setup.FewerRiders = Controller::Instance().ShouldOptimizePerformance();
    setup.Tables = CurrentRaceTables();
}

RaceSetup SelectedCareerRace() {
    const CareerStateData& career = Career();
    if (const EtapeDataPtr stage = career.GetSelectedStage())
        return CareerRace(career.GetCurrentCompetition(), stage);
    throw Error(fmt::format("SelectedCareerRace - no stage {} in race {}", career.SelectedEtapeId,
                            career.SelectedCompetition));
}

RaceSetup CareerRace(const CompetitionStatePtr& competition, const EtapeDataPtr& stageInPlay) {
    const EtapePtr& stage = stageInPlay->StaticData;
    if (stage->Type != EtapeType::ETAPE_NORMAL)
        throw Error(fmt::format("CareerRace - stage {} is a time trial", stage->EtapeId));

    RaceSetup setup;
    AddPlayerSettings(setup);
    setup.Etape = stage;
    setup.MapText = BuiltIn::Read("maps/" + stage->MapFileName + ".xml");
    setup.Weather = stage->WeatherConfigReference;
    setup.Season = competition->SeasonNumber;
    setup.CompetitionType = competition->StaticData->Type;
    setup.CompetitionRawType = competition->StaticData->TypeRawValue;
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    setup.SpecialScenariosAllowed = AreSpecialScenariosAllowed(
        competition->StaticData->CompetitionId, last ? last->SeasonNumber : 1);
    for (const TeamDataPtr& team : competition->TourTeams) {
        setup.Teams.push_back(EnterTeam(team));
        for (StartingRider& rider : setup.Teams.back().Riders) {
            const RankedValues before =
                ResultsAfter(stage->EtapeNumber - 1, *competition, *rider.Data);
            rider.TotalTime = before.Time;
            rider.SprintPoints = before.SprintPoints;
            rider.MountainPoints = before.MountainPoints;
        }
    }
    std::stable_partition(setup.Teams.begin(), setup.Teams.end(),
                          [](const StartingTeam& team) { return team.IsPlayerTeam; });
    for (const EtapeObjectivesPtr& objectives : competition->StageObjectives)
        if (objectives->EtapeDataReference == stageInPlay) {
            setup.Objectives = objectives;
            for (int tier = 1; tier < OBJECTIVE_TIERS; ++tier)
                setup.StarsBefore[std::size_t(tier)] = objectives->HasStar(tier);
        }
    if (competition->PlayerTeam)
        AddHarmony(setup.Effects, *stage, competition->SeasonNumber, *competition->PlayerTeam);
    return setup;
}

} // namespace Kwy
