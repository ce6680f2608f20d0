#pragma once

#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"

namespace Kwy {

// An event race that the player's team wins on AUTO.
inline RaceSetup EventRace() {
    constexpr std::int64_t STAGE = 100104;
    constexpr float STRENGTH = 2;
    for (std::uint64_t seed = 3;; ++seed) {
        RaceSetup setup = SampleRace(STAGE, 1, seed);
        setup.Mode = RaceMode::MULTIPLAYER;
        setup.EventName = "ID_EVENT_WEEKLY_COLS";
        setup.Objectives = nullptr;
        for (StartingRider& rider : setup.Teams.front().Riders)
            for (CyclistSkillsSetStaticData* skill : rider.Skills.All()) {
                skill->FlatMainEffect *= STRENGTH;
                skill->MountainMainEffect *= STRENGTH;
            }
        Race race(setup);
        const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
        while (ranking.empty())
            race.Step();
        if (race.GetCyclistById(ranking.front()).IsPlayerCyclist)
            return setup;
    }
}

} // namespace Kwy
