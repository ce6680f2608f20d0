#include "race/ai/OffensiveStates.h"

#include <cmath>

namespace Kwy {

using enum CyclistActionType;

const Gate* FindGateAhead(const Cyclist& cyclist) {
    const Gate* nearest = nullptr;
    for (const Gate& gate : cyclist.Race.Map.Gates)
        if (gate.Position.x > cyclist.Position().x &&
            (!nearest || gate.Position.x < nearest->Position.x))
            nearest = &gate;
    return nearest;
}

CyclistStateOffensiveGiveAllYouHave::CyclistStateOffensiveGiveAllYouHave(Cyclist& cyclist)
    : ActionState(cyclist, OFFENSIVE_GIVE_ALL_YOU_HAVE), targetGate(FindGateAhead(cyclist)) {
    SetForceFactor(1);
}

// The player's riders come back to the one he looks at.
std::shared_ptr<CyclistState> CyclistStateOffensiveGiveAllYouHave::GetFallbackState() {
    const Cyclist* followed = cyclist->Race.CameraFollowedCyclist;
    const bool hasLeaderBeside =
        cyclist->IsPlayerCyclist && followed != cyclist && followed->Group() == cyclist->Group();
    return MakeState(*cyclist, hasLeaderBeside ? GROUP_TRY_TO_GO_TO_LEADER : GROUP_SHARE_EFFORT);
}

CyclistStateOffensiveSlowDownGroupAhead::CyclistStateOffensiveSlowDownGroupAhead(Cyclist& cyclist)
    : ActionState(cyclist, OFFENSIVE_SLOW_DOWN_GROUP_AHEAD), targetCyclist(FindTargetCyclist()),
      amountOfCyclistsPossibleToSlowDown(
          cyclist.IsPlayerCyclist ? cyclist.Race.Setup.Effects.RidersSlowedDown : 5) {
    SetForceFactor(0.7f);
}

// The strongest of the foremost group in which the other side rides: rivals for the player, the
// player for all others.
Cyclist* CyclistStateOffensiveSlowDownGroupAhead::FindTargetCyclist() const {
    const float ownFront = cyclist->Group()->GroupBegining();
    Cyclist* target = nullptr;
    float targetWorth = 0;
    for (Cyclist* other : cyclist->Race.Cyclists) {
        if (other->IsPlayerCyclist == cyclist->IsPlayerCyclist ||
            other->Group() == cyclist->Group())
            continue;
        const float front = other->Group()->GroupBegining();
        const float worth = front * 1000 + other->Start.OverallValue;
        if (front > ownFront && (!target || worth > targetWorth)) {
            target = other;
            targetWorth = worth;
        }
    }
    return target && target->Position().x > X() ? target : nullptr;
}

// In the second half all are too fast for a rider on his own.
bool CyclistStateOffensiveSlowDownGroupAhead::IsWorthTheWay() const {
    constexpr float NEAR_TILES = 30;
    return targetCyclist && X() < cyclist->Race.Map.LengthInSceneValue / 2 &&
           targetCyclist->Position().x - X() < NEAR_TILES * TileWidth() &&
           targetCyclist->Group()->CyclistsCount() <= amountOfCyclistsPossibleToSlowDown;
}

void CyclistStateOffensiveSlowDownGroupAhead::OnEnterState() {
    cyclist->Race.PlayerCyclistDoingSlowDownGroupAhead = cyclist;
}

void CyclistStateOffensiveSlowDownGroupAhead::OnExitState() {
    cyclist->Race.PlayerCyclistDoingSlowDownGroupAhead = nullptr;
}

void CyclistStateOffensiveSlowDownGroupAhead::UpdateState(float seconds) {
    if (targetCyclist) {
        const float distance = targetCyclist->Position().x - X();
        const Group* group = targetCyclist->Group(); // by then he may ride in it himself
        isSlowingDown = std::abs(distance) < 4 * TileWidth() &&
                        amountOfCyclistsPossibleToSlowDown >=
                            group->CyclistsCount() - (group == cyclist->Group());
        SetForceFactor(distance > 0 ? 0.7f : 0.1f);
    }
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState>
CyclistStateOffensiveSlowDownGroupAhead::GetFallbackStateInCaseOfSuccess() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

std::shared_ptr<CyclistState>
CyclistStateOffensiveSlowDownGroupAhead::GetFallbackStateInCaseOfFailure() {
    return MakeState(*cyclist, GROUP_TRY_TO_GO_TO_LEADER);
}

bool CyclistStateOffensiveSlowDownGroupAhead::IsPossible() {
    return !cyclist->Race.PlayerCyclistDoingSlowDownGroupAhead && targetCyclist && EnoughEnergy();
}

bool CyclistStateOffensiveSlowDownGroupAhead::IsCompleted() {
    return targetCyclist && targetCyclist->Group() == cyclist->Race.CameraFollowedCyclist->Group();
}

constexpr float MAXIMUM_ESCAPE_TIME = 25, ESCAPE_UPDATE_TIME = 1;
constexpr float MINIMUM_DISTANCE_TO_THE_GROUP_FOR_SUCCESSFUL_ESCAPE_IN_TILES = 35;

CyclistStateOffensiveTryToEscape::CyclistStateOffensiveTryToEscape(Cyclist& cyclist)
    : ActionState(cyclist, OFFENSIVE_TRY_ESCAPE),
      previousGroupCyclistCount(cyclist.Group()->CyclistsCount()), escapeTimer(MAXIMUM_ESCAPE_TIME),
      escapeUpdateTimer(ESCAPE_UPDATE_TIME) {
    SetForceFactor(0.5f);
}

void CyclistStateOffensiveTryToEscape::UpdateState(float seconds) {
    escapeTimer -= seconds;
    escapeUpdateTimer -= seconds;
    if (escapeUpdateTimer <= 0) {
        escapeUpdateTimer = ESCAPE_UPDATE_TIME;
        distanceToTheGroup = DistanceToTheGroup();
    }
    ActionState::UpdateState(seconds);
}

float CyclistStateOffensiveTryToEscape::DistanceToTheGroup() const {
    float distance = 0;
    for (const auto& group : cyclist->Race.GroupManager.Groups) {
        const float behind = X() - group->GroupBegining();
        if (behind > 0 && group->CyclistsCount() > previousGroupCyclistCount / 2 &&
            (distance == 0 || behind < distance))
            distance = behind;
    }
    return distance;
}

std::shared_ptr<CyclistState> CyclistStateOffensiveTryToEscape::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateOffensiveTryToEscape::IsPossible() {
    return cyclist->Group()->CyclistsCount() >= 2 && EnoughEnergy();
}

bool CyclistStateOffensiveTryToEscape::IsCompleted() {
    return distanceToTheGroup >=
               MINIMUM_DISTANCE_TO_THE_GROUP_FOR_SUCCESSFUL_ESCAPE_IN_TILES * TileWidth() &&
           cyclist->Group()->CyclistsCount() <= previousGroupCyclistCount / 2;
}

constexpr float FOLLOW_ESCAPE_MAX_TIME = 30;

CyclistStateOffensiveFollowEscape::CyclistStateOffensiveFollowEscape(Cyclist& cyclist)
    : ActionState(cyclist, OFFENSIVE_FOLLOW_ESCAPE),
      targetCyclist(FindFollowEscapeTargetCyclist(cyclist)), timer(FOLLOW_ESCAPE_MAX_TIME),
      actionStartedInPeloton(IsInPeloton()) {
    SetForceFactor(0.7f);
}

void CyclistStateOffensiveFollowEscape::UpdateState(float seconds) {
    timer -= seconds;
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateOffensiveFollowEscape::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateOffensiveFollowEscape::IsPossible() {
    return targetCyclist && EnoughEnergy() && (!actionStartedInPeloton || KeepsUpWithPeloton(X()));
}

Cyclist* FindFollowEscapeTargetCyclist(const Cyclist& cyclist) {
    const float behind = cyclist.Position().x + 2 * cyclist.Race.Map.RoadElementWidthInSceneValues;
    const float ownFront = cyclist.Group()->GroupBegining();
    for (Cyclist* other : cyclist.Race.Cyclists) // from front to back
        if (other->Position().x > behind &&
            (other->StateHandler.IsOffensive() ||
             (other->Group() != cyclist.Group() && other->Group()->GroupBegining() > ownFront)))
            return other;
    return nullptr;
}

} // namespace Kwy
