#include "race/setup/SampleRace.h"

#include "base/Errors.h"
#include "base/Random.h"
#include "career/EtapeData.h"
#include "data/GameDataManager.h"
#include "data/StageMaps.h"
#include "engine/Bundle.h"
#include "race/setup/SetupParts.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <utility>

namespace Kwy {

namespace {

constexpr float SKILL_OF_VALUE = 0.65f; // cards show a value that is higher than the skills

struct Found {
    CompetitionPtr competition;
    EtapePtr stage;
};

Found FindStage(std::int64_t id) {
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            if (stage->EtapeId == id)
                return {competition, stage};
    throw ArgumentError(fmt::format("there is no stage {}", id));
}

// The first riders of the kinds that the stage asks for, in the order of the table, who ride for
// none of the rivals.
std::vector<int> RecommendedRiders(const RaceSetup& setup) {
    std::set<int> taken;
    for (const StartingTeam& rivals : setup.Teams)
        for (const StartingRider& rider : rivals.Riders)
            taken.insert(rider.StaticData->CyclistId);
    const std::vector<CyclistType>& kinds = setup.Etape->RecommendedRiderSpecialities;
    std::vector<int> ids;
    for (std::size_t i = 0; ids.size() < TeamData::CYCLISTS; ++i) {
        const CyclistType kind = kinds.empty() ? CyclistType::ROULEUR : kinds[i % kinds.size()];
        const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
        const auto rider = std::ranges::find_if(riders, [&](const CyclistPtr& each) {
            return each->Type == kind && !taken.contains(each->CyclistId);
        });
        if (rider == riders.end())
            throw Error("SampleRace - the tables have too few riders");
        ids.push_back((*rider)->CyclistId);
        taken.insert(ids.back());
    }
    return ids;
}

void FitPlayerTeam(StartingTeam& team, const RaceSetup& setup, float strength) {
    const float wanted =
        SKILL_OF_VALUE * strength * setup.Etape->GetRecommendedGearscore(setup.Season);
    for (StartingRider& rider : team.Riders) {
        if (const CyclistStaticData* kind = FindRiderTemplate(setup, rider.StaticData->Type))
            rider.Skills = *kind;
        const float factor = wanted / rider.Skills.Mean();
        for (CyclistSkillsSetStaticData* skill : rider.Skills.All()) {
            skill->FlatMainEffect *= factor;
            skill->MountainMainEffect *= factor;
        }
        rider.OverallValue = wanted;
    }
    team.Name = "Player";
    team.Value = wanted;
}

} // namespace

std::uint64_t DrawRaceSeed() {
    const std::uint64_t chosen = std::exchange(*NEXT_RACE_SEED, 0);
    return chosen ? chosen : Random().Bits() % 1000000;
}

RaceSetup SampleRace(std::int64_t stage, int season, std::uint64_t seed, float strength) {
    const Found found = FindStage(stage);
    if (found.stage->Type != EtapeType::ETAPE_NORMAL)
        throw ArgumentError(fmt::format("stage {} is a time trial, which is never raced", stage));
    if (season < 1 || season > EtapeStaticData::SEASONS)
        throw ArgumentError(fmt::format("there is no season {}", season));

    RaceSetup setup;
    setup.Seed = seed;
    setup.Etape = found.stage;
    setup.MapText = BuiltIn::Read("maps/" + found.stage->MapFileName + ".xml");
    if (found.stage->EtapeGatesStaticData.empty())
        SaveHelper::LoadStaticEtapeGatesAndMessages(found.stage, setup.MapText);
    setup.Weather = found.stage->WeatherConfigReference;
    setup.Season = season;
    setup.CompetitionType = found.competition->Type;
    setup.CompetitionRawType = found.competition->TypeRawValue;
    setup.SpecialScenariosAllowed =
        AreSpecialScenariosAllowed(found.competition->CompetitionId, season);
    setup.Objectives =
        std::make_shared<EtapeObjectivesData>(std::make_shared<EtapeData>(found.stage));
    setup.Tables = CurrentRaceTables();

    for (const int id : found.competition->ParticipatingTeamsIdList)
        for (const TeamPtr& team : GameDataManager::Instance().TeamsStaticDataList)
            if (team->TeamId == id)
                setup.Teams.push_back(EnterTeam(TeamData::OfComputer(team)));
    setup.Teams.insert(setup.Teams.begin(),
                       EnterTeam(TeamData::OfPlayer(RecommendedRiders(setup))));
    FitPlayerTeam(setup.Teams.front(), setup, strength);
    return setup;
}

} // namespace Kwy
