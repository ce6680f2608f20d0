#pragma once

#include "base/Random.h"
#include "race/engine/Cyclist.h"
#include "race/engine/Group.h"
#include "race/engine/Map.h"
#include "race/engine/RaceBoosters.h"
#include "race/engine/RaceConstants.h"
#include "race/engine/RaceEvents.h"
#include "race/engine/RaceSetup.h"
#include "race/engine/RoadOccupancy.h"
#include "race/engine/StatisticsHelper.h"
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
    static constexpr float HALF_VIEW = 10.24f; // units to either side, whatever the phone shows

    // An Error for a stage that cannot be raced, or without riders.
    explicit Race(RaceSetup setup);
    ~Race();
    Race(const Race&) = delete;
    Race& operator=(const Race&) = delete;

    // Sets the listener for all that happens; there is none at first.
    void TellTo(RaceEvents& listener) { events = &listener; }
    RaceEvents& Events() const { return *events; }

    const RaceSetup Setup;
    Kwy::Random Random;
    const RaceConstants Constants;
    Kwy::Map Map;
    RoadOccupancy Road;
    const Kwy::ScenarioType ScenarioType;

    std::deque<Team> Teams;         // as they came to the start
    std::vector<Cyclist*> Cyclists; // on the road, from front to back
    std::vector<Cyclist*> PlayerCyclists;
    Cyclist* PlayerLeader = nullptr;
    Team& PlayerTeam(); // the first one where he only looks on
    Kwy::GroupManager GroupManager;
    Group* Peloton;
    StatisticsHelper Rankings;
    RaceBoosters Boosters;
    bool Finished = false; // every rider is in

    void Step(float seconds = STEP_SECONDS);
    int StepsDone() const { return stepsDone; }
    // Seconds as the clock of the stage shows them: its hours pass in minutes.
    float GetCurrentRaceTime() const;
    // Whether the rest need not be shown any more.
    bool EnoughCyclistsFinished() const;

    bool AutoplayOn() const { return autoplayOn && !Setup.IsPlayingShortGameplayMode(); }
    void ToggleAutoplay();

    // The rider whom the player looks at. The player's riders in his sight are the main group. How
    // far he sees does not depend on the phone.
    Cyclist* CameraFollowedCyclist = nullptr;
    bool IsInSightOfFollowed(const Cyclist& cyclist) const;
    float ViewCentre() const; // along the road
    // Riders of the followed one's group around that centre, of one team where a teammate is given.
    std::vector<Cyclist*> FindVisibleCyclists(const Cyclist* teammate, bool includeHim) const;
    std::vector<Cyclist*> FindPlayerVisibleCyclists() const;

    // An unknown id gives the first rider on the road.
    Cyclist& GetCyclistById(int id, bool tryInactives = false);
    // What a computer team lacks in strength to the best one.
    float GetTeamDifficultyLoweringMultiplier(const Team& team) const;

    // What the riders' actions share.
    bool PlayerUsedBringSupplies = false; // once in a race, by any of his riders
    Cyclist* PlayerCyclistDoingSlowDownGroupAhead = nullptr;
    int RoadLaneChosingCounter = 0;
    float WhenToEscapeStageLengthPercentage = 0.4f; // a share: where a big escape begins
    FoughtObjective CurrentlyFoughtObjective = FoughtObjective::FINISH;

    // Some lessons set these for their race: then the player's rivals hold back.
    bool ComputerRidersMatchPace = false, DailyChallengeTutorialStarted = false;

private:
    friend class GameplayControllerHandlerGeneric;
    Team& AddTeam(const StartingTeam& start);
    Cyclist& AddCyclist(Team& team, const StartingRider& start, bool isInactive);
    void RankTeamsByStrength();
    void AdvanceClock(float seconds);

    RaceEvents* events;
    std::deque<Cyclist> cyclistsOrderedById;
    std::unique_ptr<GameplayControllerHandlerGeneric> handler;
    bool autoplayOn;
    int stepsDone = 0;
    // Marks of the clock, in seconds of the race itself.
    float StartTime = 0, TimeOfFirstRiderFinished = 0, EndTime = 0;
};

} // namespace Kwy
