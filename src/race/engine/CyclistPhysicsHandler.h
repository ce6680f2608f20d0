#pragma once

#include "data/StageMaps.h"
#include "engine/Geometry.h"
#include "race/engine/RaceTypes.h"

namespace Kwy {

class Cyclist;
class Group;

// Moves a rider: force, slope, wind and the shelter of others make his speed, and he steers between
// nine lanes. What he wants comes from his action.
class CyclistPhysicsHandler {
public:
    explicit CyclistPhysicsHandler(Cyclist& cyclist) : cyclist(cyclist) {}

    void Reset(); // leaves him where he is
    void Update(float seconds);
    void UpdateWhenFinished(float seconds); // he rolls on
    void LateUpdate();                      // tells the others where he is

    Vector2 Position() const { return position; } // along the road, across it
    void SetPosition(Vector2 newPosition);
    Vector2 ShownPosition() const; // of his drawing, with the height of the road
    void SetRoadLane(int lane);

    Kwy::Group* Group = nullptr;
    float ForwardVelocity = 60;
    float ForceCurrentlyBeingApplied = 0; // 0 to 800; in lessons the player's riders may exceed it
    int CurrentTile = 0;                  // in half tiles
    int CurrentRoadLane = 0;
    int TargetLane = -1; // that his action wants; -1: none
    MapRoadType CurrentRoadType = MapRoadType::FLAT, CurrentAverageRoadType = MapRoadType::FLAT;
    float RoadTilt = 0; // degrees, under his wheels
    float RoadSine = 0; // of its whole degrees

    GroupPositioning GetGroupPositioning() const;
    float CalculatePositionDeltaFromVelocity(float velocity, float seconds,
                                             bool groupSlowedDown) const;

private:
    float SpeedFactor() const;
    float MovingSpeed() const;
    bool ChooseLane();
    bool IgnoresOthers() const;
    bool AvoidOthers();
    void RideFreely();
    void SteerTo(int lane);
    void ApplyForces(float speedFactor, bool shouldBrake);

    Cyclist& cyclist;
    Vector2 position;
    float forceAbsoluteValue = 0; // what is left of all forces, signed along the road
    float roadLaneChangeVelocity = 0, roadLaneChangeAcceleration = 0;
    int previousTile = -1;
};

} // namespace Kwy
