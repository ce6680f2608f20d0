#pragma once

namespace Kwy {

class Race;
class Team;
struct StartingRider;
struct StartingTeam;

// Runs a race: the order in which riders are sorted, grouped and moved. What differs from mode to
// mode is left to those who derive from it.
class GameplayControllerHandlerGeneric {
public:
    explicit GameplayControllerHandlerGeneric(Race& race) : race(race) {}
    virtual ~GameplayControllerHandlerGeneric() = default;

    virtual void Start(); // teams, riders and grid
    virtual void Update(float seconds);

protected:
    virtual void InstantiateCyclistsAndTeams() {}
    virtual void SetStartPositionOfCyclists() {}
    virtual void UpdateVirtualTimeRanking(float seconds) {}

    Team& CreateTeam(const StartingTeam& start);
    // One who stays off the road has no part in motion, groups and gates.
    void CreateCyclistObject(Team& team, const StartingRider& rider, bool isInactive = false);

    Race& race;

private:
    void UpdateGroups(float seconds);
    void UpdateCyclists(float seconds);
    void LateUpdate();

    float groupUpdateTimer = 0;
};

} // namespace Kwy
