#pragma once

#include "career/EtapeData.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/setup/SetupParts.h"
#include "team/ActionsLevelingManager.h"

#include <algorithm>
#include <memory>

namespace Kwy {

// Adds what a SampleRace lacks: in the career, a team of riders whom the stage wants rides in
// harmony, the more so if they are strong enough for it.
inline void RideInHarmony(RaceSetup& setup, float strength = 1) {
    const std::size_t step = strength < 1 ? 1 : 2;
    setup.Effects.PlayerTeamCompatibilitySpeedBoost =
        setup.Etape->RecommendedCompatibilitySpeedBoosts[step];
    setup.Effects.PlayerTeamCompatibilityEnergyBoost =
        setup.Etape->RecommendedCompatibilityEnergyBoosts[step];
}

// What the cards of a player's team do in a race when each has this level; 0: nothing.
inline PlayerRaceEffects EffectsOfCards(int level) {
    if (level == 0)
        return {};
    ActionsLevelingManager& manager = ActionsLevelingManager::Instance();
    manager.LoadActionsLevelingStaticData();
    for (ActionLevelingData& card : manager.ActionLevelingDataList)
        card.Level = card.TargetLevel = level;
    return CurrentPlayerEffects();
}

// Players improve their cards as they go: in season 3 they have level 4, in season 5 level 8.
constexpr int LevelOfCards(int season) {
    return std::max(1, 2 * (season - 1));
}

// Of the player's riders, in a race that has ended.
inline int BestPlaceOf(Race& race) {
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    for (std::size_t i = 0; i < ranking.size(); ++i)
        if (race.GetCyclistById(ranking[i]).IsPlayerCyclist)
            return int(i) + 1;
    return 0;
}

// That the career gives for a race that has ended.
inline int StarsOf(Race& race) {
    int sprint = 0, mountain = 0;
    for (const Cyclist* rider : race.PlayerCyclists) {
        sprint += rider->Standings.VirtualSprintPoints;
        mountain += rider->Standings.VirtualMountainPoints;
    }
    EtapeObjectivesData objectives(std::make_shared<EtapeData>(race.Map.StaticData));
    objectives.UpdateObjectives(BestPlaceOf(race), sprint, mountain);
    return objectives.GetAchievedStarsLastRun();
}

} // namespace Kwy
