#pragma once

#include "career/EtapeData.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"

#include <algorithm>
#include <memory>

namespace Kwy {

// In the career a team of the riders that a stage asks for rides in harmony, the more so if they
// are as strong as it wishes. No other race knows that, so a SampleRace comes without it.
inline void RideInHarmony(RaceSetup& setup, float strength = 1) {
    const std::size_t step = strength < 1 ? 1 : 2;
    setup.Effects.PlayerTeamCompatibilitySpeedBoost =
        setup.Etape->RecommendedCompatibilitySpeedBoosts[step];
    setup.Effects.PlayerTeamCompatibilityEnergyBoost =
        setup.Etape->RecommendedCompatibilityEnergyBoosts[step];
}

// That the career gives for a race that has ended.
inline int StarsOf(Race& race) {
    int best = 0, sprint = 0, mountain = 0;
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    for (int place = int(ranking.size()); place > 0; --place)
        if (race.GetCyclistById(ranking[std::size_t(place - 1)]).IsPlayerCyclist)
            best = place;
    for (const Cyclist* rider : race.PlayerCyclists) {
        sprint += rider->Standings.VirtualSprintPoints;
        mountain += rider->Standings.VirtualMountainPoints;
    }
    EtapeObjectivesData objectives(std::make_shared<EtapeData>(race.Map.StaticData));
    objectives.UpdateObjectives(best, sprint, mountain);
    return objectives.GetAchievedStarsLastRun();
}

} // namespace Kwy
