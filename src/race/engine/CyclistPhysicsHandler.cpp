#include "race/engine/CyclistPhysicsHandler.h"

#include "base/Log.h"
#include "data/CyclistActions.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace Kwy {

namespace {

using enum CyclistActionType;

constexpr float LANE_BREADTH = Globals::ROAD_BREADTH_IN_SCENE_VALUES / Globals::ROAD_LANES_NUMBER;
constexpr float LANES_PER_UNIT = Globals::ROAD_LANES_NUMBER / Globals::ROAD_BREADTH_IN_SCENE_VALUES;
constexpr int MIDDLE_LANE = 4;
constexpr float STEER = Globals::ROAD_LANE_CHANGE_DEFAULT_ACCELERATION;
constexpr int SLIPSTREAM_LANES = 6; // to either side, searched for a better wheel

constexpr float CLIMBER_GRAVITY = 0.2f;
constexpr float CLIMBER_GRAVITY_IN_PELOTON = 0.86f; // he has to keep to the pace of the others

// A rider who fetches bottles rides behind the team car, or he would never catch the peloton again.
constexpr float AIR_BEHIND_TEAM_CAR = 0.2f; // as in the middle of the peloton

// Where a rider's drawing stands beside his place.
constexpr Vector2 DRAWING{-0.61f, -1.62f};

// Sines of whole degrees, which are exact enough for slopes.
const std::array<float, 360> SINES = [] {
    std::array<float, 360> sines;
    for (int degree = 0; degree < 360; ++degree)
        sines[std::size_t(degree)] = std::sin(float(degree) * 3.1415927f / 180);
    return sines;
}();

int LaneAt(float roadLanePosition) {
    return std::clamp(int(roadLanePosition * LANES_PER_UNIT), 0, Globals::ROAD_LANES_NUMBER - 1);
}

// What the player's upgrade of an action adds to its speed.
float SpeedOfUpgrade(const PlayerRaceEffects& effects, CyclistActionType action) {
    switch (action) {
    case GROUP_MAKE_A_PACELINE:
        return effects.ActionUpgrade_Paceline_Speed;
    case SPRINTING_ATTACK_WITH_TRAIN:
    case SPRINTING_ATTACK_WITH_TRAIN_HELPER:
        return effects.ActionUpgrade_CreateTrain_Speed;
    case SPRINTING_SPRINT_FOR_SOMEONE:
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
        return effects.ActionUpgrade_SprintWithTeammate_Speed;
    case OFFENSIVE_GIVE_ALL_YOU_HAVE:
        return effects.ActionUpgrade_GiveAll_Speed;
    case OFFENSIVE_TRY_ESCAPE:
    case OFFENSIVE_ESCAPE_FROM_PELOTON:
    case OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER:
        return effects.ActionUpgrade_Escape_Speed;
    case RECOVER_AWAIT_NEXT_GROUP:
        return effects.ActionUpgrade_Wait_Speed;
    case RECOVER_BRING_SUPPLIES:
        return effects.ActionUpgrade_Supplies_Speed;
    default:
        return 1;
    }
}

} // namespace

void CyclistPhysicsHandler::Reset() {
    ForceCurrentlyBeingApplied = 0;
    forceAbsoluteValue = 0;
    roadLaneChangeVelocity = roadLaneChangeAcceleration = 0;
    CurrentRoadLane = 0;
    ForwardVelocity = Globals::DEFAULT_VELOCITY;
    previousTile = -1;
    CurrentTile = 0;
    CurrentRoadType = CurrentAverageRoadType = MapRoadType::FLAT;
    Group = cyclist.Race.Peloton;
}

void CyclistPhysicsHandler::SetPosition(Vector2 newPosition) {
    if (std::isnan(newPosition.x)) {
        Log::Error(fmt::format("ERROR ON CYCLIST: {} - action: {}", cyclist.StaticData().Name,
                               int(cyclist.Action())));
        newPosition.x = 999999;
    }
    position = newPosition;
    RoadTilt = cyclist.Race.Map.GetRoadTilt(position.x);
    RoadSine = SINES[std::size_t((int(RoadTilt) + 360) % 360)];
}

Vector2 CyclistPhysicsHandler::ShownPosition() const {
    return position + DRAWING + Vector2{0, cyclist.Race.Map.GetRoadHeight(position.x)};
}

void CyclistPhysicsHandler::SetRoadLane(int lane) {
    CurrentRoadLane = lane;
    position.y = float(lane) * LANE_BREADTH;
}

void CyclistPhysicsHandler::Update(float seconds) {
    if (roadLaneChangeAcceleration == 0) // a drift to the right ends at once
        roadLaneChangeVelocity =
            std::max(0.0f, roadLaneChangeVelocity - 2 * seconds * roadLaneChangeVelocity);
    else
        roadLaneChangeVelocity += roadLaneChangeAcceleration * seconds;

    const float speedFactor = SpeedFactor();
    ForwardVelocity += speedFactor * seconds * forceAbsoluteValue * 0.1f;
    ForwardVelocity = std::max(ForwardVelocity, Globals::MINIMUM_CYCLIST_VELOCITY);
    if (ForwardVelocity > Globals::MAXIMUM_CYCLIST_VELOCITY_BACKUP) {
        Log::Error(
            fmt::format("CyclistPhysicsHandler::Update - velocity too big: {}", ForwardVelocity));
        ForwardVelocity = Globals::MAXIMUM_CYCLIST_VELOCITY_BACKUP;
    }

    const float way =
        CalculatePositionDeltaFromVelocity(MovingSpeed(), seconds, Group->IsGroupBeingSlowedDown);
    SetPosition({position.x + way, std::clamp(position.y + seconds * roadLaneChangeVelocity, 0.0f,
                                              Globals::ROAD_BREADTH_IN_SCENE_VALUES)});
    const bool shouldBrake = ChooseLane();
    ApplyForces(speedFactor, shouldBrake);
}

void CyclistPhysicsHandler::UpdateWhenFinished(float seconds) {
    SetPosition({position.x + ForwardVelocity * Cyclist::UNITS_PER_VELOCITY * seconds, position.y});
}

float CyclistPhysicsHandler::SpeedFactor() const {
    const float skill = cyclist.SkillSpeedFactor();
    if (!cyclist.IsPlayerCyclist)
        return skill;
    const PlayerRaceEffects& effects = cyclist.Race.Setup.Effects;
    return SpeedOfUpgrade(effects, cyclist.Action()) * skill *
           (effects.PlayerTeamCompatibilitySpeedBoost + 0.02f);
}

float CyclistPhysicsHandler::MovingSpeed() const {
    const Race& race = cyclist.Race;
    float speed = std::min(ForwardVelocity * (1 + race.Constants.WeatherImpactOnVelocity),
                           Globals::MAXIMUM_CYCLIST_VELOCITY);
    const RaceBoosters& boosters = race.Boosters;
    if (!boosters.IsAnyOngoing())
        return speed;

    const auto boost = [&](BoosterType type, bool concernsHim) {
        if (concernsHim && boosters.IsOngoing(type))
            speed *= boosters.Modifier(type);
    };
    const auto isTarget = [&](BoosterType type) {
        return boosters.TargetCyclist(type) == &cyclist;
    };
    using enum BoosterType;
    boost(BOOSTER_TYPE_1_CANNONBALL, isTarget(BOOSTER_TYPE_1_CANNONBALL));
    boost(BOOSTER_TYPE_2_TEAM_MORALE, cyclist.IsPlayerCyclist);
    boost(BOOSTER_TYPE_3_TEAM_TRIAL, cyclist.IsPlayerCyclist);
    boost(BOOSTER_TYPE_5_SHARK, isTarget(BOOSTER_TYPE_5_SHARK) && cyclist.IsGoingDownHill());
    boost(BOOSTER_TYPE_7_FLAT_TIRE, !cyclist.IsPlayerCyclist);
    boost(BOOSTER_TYPE_9_ALLIES,
          Group->Type == GroupType::PELOTON &&
              (!cyclist.StateHandler.IsOffensive() || isTarget(BOOSTER_TYPE_9_ALLIES)));
    return speed;
}

float CyclistPhysicsHandler::CalculatePositionDeltaFromVelocity(float velocity, float seconds,
                                                                bool groupSlowedDown) const {
    float share = 1;
    if (groupSlowedDown) {
        const RaceBoosters& boosters = cyclist.Race.Boosters;
        share = cyclist.Race.Setup.Effects.SlowedDownGroupSpeed;
        if (boosters.IsOngoing(BoosterType::BOOSTER_TYPE_8_POLICEMAN))
            share /= boosters.Modifier(BoosterType::BOOSTER_TYPE_8_POLICEMAN);
    }
    return share * velocity * Cyclist::UNITS_PER_VELOCITY * seconds;
}

// All forces work along the road. A rider who pedals just as hard as it takes keeps his speed; what
// is left over changes it in the next step.
void CyclistPhysicsHandler::ApplyForces(float speedFactor, bool shouldBrake) {
    const Race& race = cyclist.Race;
    const bool inPeloton = Group->Type == GroupType::PELOTON;
    const int riders = Group->CyclistsCount();

    float slope = RoadSine * Globals::GRAVITY *
                  (cyclist.StaticData().Weight + cyclist.Start.BikeWeight) * 1.6f;
    if (cyclist.Type() == CyclistType::CLIMBER)
        slope *= inPeloton ? CLIMBER_GRAVITY_IN_PELOTON : CLIMBER_GRAVITY;
    if (RoadSine > 0 && riders >= 4)
        slope *= 1 + 0.007f * float(riders);
    if (race.Boosters.IsOngoing(BoosterType::BOOSTER_TYPE_4_DANCER) &&
        race.Boosters.TargetCyclist(BoosterType::BOOSTER_TYPE_4_DANCER) == &cyclist)
        slope = 0;

    // Alone or almost so, a rider feels more wind once he has done the same for a while.
    float windSpeed = ForwardVelocity;
    const int smallGroup = race.Constants.HarderToRideInHowSmallGroups;
    if (riders < smallGroup && cyclist.ShouldBeHarderToRide())
        windSpeed *= std::max(1.0f, 1.8f * (1 - float(riders) / float(smallGroup)));
    const float unsheltered =
        cyclist.Action() == RECOVER_BRING_SUPPLIES
            ? AIR_BEHIND_TEAM_CAR
            : race.Road.GetAirResistanceModifier(CurrentTile, CurrentRoadLane);
    const float air = unsheltered * 0.05f * windSpeed * windSpeed *
                      std::clamp(1.5f - 0.5f * speedFactor, 0.25f, 10.0f);
    const float resistance = slope + air;

    CyclistState& state = *cyclist.State();
    const float most = Globals::CYCLIST_MAX_FORCE * cyclist.MaxPossibleForce();
    float pedalling;
    if (shouldBrake && !inPeloton)
        pedalling = std::max(0.0f, resistance - ForwardVelocity * Globals::BRAKES_STRENGTH);
    else if (shouldBrake)
        pedalling = std::min(most, state.NeededForce(Group->Velocity) + resistance);
    else if (state.PredefinedForceFactor() > 0)
        pedalling = most * state.PredefinedForceFactor();
    else if (race.Setup.IsTutorial() && cyclist.IsPlayerCyclist)
        pedalling = state.NeededForce() + resistance;
    else
        pedalling = std::min(most, state.NeededForce() + resistance);

    ForceCurrentlyBeingApplied = std::max(0.0f, pedalling);
    forceAbsoluteValue = pedalling - resistance;
}

// Steers for the next step, and says whether to brake.
bool CyclistPhysicsHandler::ChooseLane() {
    const RoadOccupancy& road = cyclist.Race.Road;
    if (CurrentTile < 1 || CurrentTile >= road.HalfTiles() - 3) {
        roadLaneChangeAcceleration = 0;
        return false;
    }
    const bool passesThrough =
        Group->Type == GroupType::PELOTON && cyclist.StateHandler.ShouldEasilyRepositionInPeloton();
    const bool isBlocked = road.Riders(CurrentTile, CurrentRoadLane) > 1 ||
                           (!passesThrough && !road.IsFree(CurrentTile + 1, CurrentRoadLane));
    if (isBlocked && !IgnoresOthers())
        return AvoidOthers();
    RideFreely();
    return false;
}

bool CyclistPhysicsHandler::IgnoresOthers() const {
    if (!cyclist.IsPlayerCyclist)
        return false;
    const Race& race = cyclist.Race;
    const CyclistActionType action = cyclist.Action();
    if (race.Setup.IsTutorial())
        return true;
    if (race.CameraFollowedCyclist == &cyclist &&
        (action == SPRINTING_SPRINT_BEHIND_SOMEONE || cyclist.StateHandler.IsInTeamAction()))
        return true;
    return race.Setup.Effects.IgnoresOthersWhenEscaping &&
           (action == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD || action == OFFENSIVE_ESCAPE_FROM_PELOTON ||
            action == OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER);
}

void CyclistPhysicsHandler::SteerTo(int lane) {
    if (lane != CurrentRoadLane)
        roadLaneChangeAcceleration = lane < CurrentRoadLane ? -STEER : STEER;
}

// Attackers who are still in the peloton do not weave through it: they brake and drop to the right.
bool CyclistPhysicsHandler::AvoidOthers() {
    const RoadOccupancy& road = cyclist.Race.Road;
    const bool isOffensive = cyclist.StateHandler.IsOffensive();
    const bool isBehindFront = position.x <= cyclist.Race.Peloton->GroupBegining();
    const int lane = road.WhichRoadLaneIsLessCrowded(CurrentRoadLane, CurrentTile, 1);
    if (lane != CurrentRoadLane && road.IsFree(CurrentTile, lane) &&
        !(isOffensive && isBehindFront)) {
        SteerTo(lane);
        return false;
    }
    if ((isOffensive || cyclist.Action() == GROUP_MATCH_PACE) && isBehindFront) {
        roadLaneChangeAcceleration = -STEER;
        return true;
    }
    const float ahead = road.Velocity(CurrentTile + 1, CurrentRoadLane);
    return ahead > 0 && ForwardVelocity >= 0.95f * ahead;
}

void CyclistPhysicsHandler::RideFreely() {
    const RoadOccupancy& road = cyclist.Race.Road;
    roadLaneChangeAcceleration = 0;
    if (TargetLane >= 0) {
        SteerTo(TargetLane);
        return;
    }

    // The slow keep to the right, the fast to the left, all others to the middle.
    const auto steerToFree = [&](int lane) {
        if (lane >= 0 && lane < Globals::ROAD_LANES_NUMBER && road.IsFree(CurrentTile, lane) &&
            road.IsFree(CurrentTile + 1, lane))
            SteerTo(lane);
    };
    const float pace = cyclist.Race.Peloton->Velocity;
    if (ForwardVelocity < 0.98f * pace)
        steerToFree(CurrentRoadLane - 1);
    else if (ForwardVelocity > 1.05f * pace || CurrentRoadLane < MIDDLE_LANE)
        steerToFree(CurrentRoadLane + 1);
    else if (CurrentRoadLane > MIDDLE_LANE)
        steerToFree(CurrentRoadLane - 1);
    if (cyclist.State()->TryToRideOnLeftSideOfTheRoad)
        roadLaneChangeAcceleration = STEER;

    const int sheltered =
        road.WhichRoadLaneHasLowestAirResistance(CurrentRoadLane, CurrentTile, SLIPSTREAM_LANES);
    if (road.IsFree(CurrentTile, sheltered))
        SteerTo(sheltered);
}

void CyclistPhysicsHandler::LateUpdate() {
    Race& race = cyclist.Race;
    CurrentTile = race.Map.GetRoadTileForGameplay(position.x);
    CurrentRoadLane = LaneAt(position.y);
    if (CurrentTile != previousTile) {
        CurrentRoadType = race.Map.GetRoadType(CurrentTile / 2);
        CurrentAverageRoadType = race.Map.GetAverageRoadType(CurrentTile / 2);
        previousTile = CurrentTile;
    }
    // A rider who gives all he has gives no shelter.
    if (cyclist.Action() != OFFENSIVE_GIVE_ALL_YOU_HAVE && cyclist.Action() != OFFENSIVE_TRY_ESCAPE)
        race.Road.WriteShelter(CurrentTile, CurrentRoadLane, Group->Type == GroupType::PELOTON);
    race.Road.Write(CurrentTile, CurrentRoadLane, ForwardVelocity);
}

GroupPositioning CyclistPhysicsHandler::GetGroupPositioning() const {
    const Kwy::Group* peloton = cyclist.Race.Peloton;
    if (!peloton || !Group)
        return GroupPositioning::UNKNOWN;
    if (peloton->GroupBegining() > Group->GroupBegining())
        return GroupPositioning::BEHIND;
    return Group->PositioningForCyclist(cyclist);
}

} // namespace Kwy
