#pragma once

#include "race/engine/RaceTypes.h"

#include <memory>
#include <vector>

namespace Kwy {

class Cyclist;
class Race;

// The order changes little from step to step, so each rider is compared with only one or two
// others.
void SortFrontToBack(std::vector<Cyclist*>& cyclists);

// Riders who ride together: the peloton, a breakaway, those who were dropped.
class Group {
public:
    Group(int mapLengthInTiles, GroupType type);

    GroupType Type;
    std::vector<Cyclist*> Cyclists; // from front to back
    // The race time at which the group's front left each stretch of five tiles; 0: not yet.
    std::vector<float> IntermediateTimes;
    float Velocity = 60;        // the pace that its riders aim at
    float DisplayVelocity = 60; // the pace that they ride
    bool IsGroupBeingSlowedDown = false;

    int CyclistsCount() const { return int(Cyclists.size()); }
    bool AllCyclistsFinished() const;

    // Places along the road; 0 for an empty group.
    float GroupBegining() const;
    float GroupEnding() const;
    float GroupCenter() const;
    GroupPositioning PositioningForCyclist(const Cyclist& cyclist) const;

    // Once a step: who counts as its front, and how fast it goes.
    void UpdateVelocity(const Race& race);
    void FindFront();
    void UpdateIntermediateTimes(int tile, float time);
    void AssignIntermediateTimes(const std::vector<float>& times, int tile);
    float GetIntermediateTime(int tile) const;
    int CurrentTileCalculatingIntermediateTimes() const { return currentTile; }
    void Reset();

private:
    Cyclist* front = nullptr;
    int currentTile = -1; // the last one that its front was seen on
};

// Keeps the groups of a race: riders join and part by the gaps between them.
class GroupManager {
public:
    explicit GroupManager(Race& race) : race(race) {}

    std::vector<std::unique_ptr<Group>> Groups; // from front to back
    float CyclistsGroupFinishTime =
        0; // shared by the riders who are crossing the line; 0: nobody is

    void UpdateGroups();

private:
    void Move(Cyclist& cyclist, Group& target);
    Group& Split(const Cyclist& cyclist);
    void AssignGroupTypes();

    Race& race;
    std::vector<const Group*> groupsAhead;      // those of the riders looked at so far
    std::vector<std::unique_ptr<Group>> unused; // those that nobody rides in, for the next split
};

} // namespace Kwy
