#pragma once

#include "base/Random.h"
#include "race/engine/Cyclist.h"
#include "race/engine/Group.h"
#include "race/engine/Map.h"
#include "race/engine/RaceEvents.h"
#include "race/engine/RaceSetup.h"
#include "race/engine/RoadOccupancy.h"
#include "race/engine/Team.h"

#include <deque>
#include <memory>
#include <vector>

namespace Kwy {

class GameplayControllerHandlerGeneric;

// One race, from the grid to the last rider's finish. It owns all that takes part in it and asks
// nothing outside, so that a seed and the orders given are enough to ride it again.
//
//     Race race(SampleRace(100201, 1, seed));
//     while (!race.Finished)
//         race.Step();
class Race {
public:
    static constexpr float STEP_SECONDS = 0.05f;

    explicit Race(RaceSetup setup, RaceEvents* events = nullptr);
    ~Race();
    Race(const Race&) = delete;
    Race& operator=(const Race&) = delete;

    const RaceSetup Setup;
    RaceEvents& Events;
    Kwy::Random Random;
    Kwy::Map Map;
    Kwy::ScenarioType ScenarioType;
    RoadOccupancy Road;

    std::deque<Team> Teams;
    std::vector<Cyclist*> Cyclists; // on the road, the first one ahead
    std::vector<Cyclist*> PlayerCyclists;
    Cyclist* PlayerLeader = nullptr;
    Kwy::GroupManager GroupManager;
    Group* Peloton = nullptr;

    bool Finished = false; // every rider is in
    bool AutoplayOn() const;

    // The rider whom the player looks at: his group is the player's main group.
    Cyclist* CameraFollowedCyclist = nullptr;
    float ViewCentre() const; // along the road

    // What the riders' actions share.
    bool PlayerUsedBringSupplies = false; // once in a race, whoever it was
    Cyclist* PlayerCyclistDoingSlowDownGroupAhead = nullptr;
    int RoadLaneChosingCounter = 0;

    void Step(float seconds = STEP_SECONDS);
    float GetCurrentRaceTime() const; // as the clock of the stage shows it, not as long as it takes

    Cyclist& GetCyclistById(int id, bool tryInactives = false);
    // In sight of the followed rider: those of his group who ride for this one's team, and the
    // player's own.
    std::vector<Cyclist*> FindVisibleCyclists(const Cyclist* teammateOf, bool includeHim) const;
    std::vector<Cyclist*> FindPlayerVisibleCyclists() const;

    bool IsBoosterTypeOngoing(BoosterType type) const;
    Cyclist* GetBoosterTargetCyclist(BoosterType type) const;

private:
    std::unique_ptr<GameplayControllerHandlerGeneric> handler;
};

} // namespace Kwy
