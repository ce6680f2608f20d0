#include "race/ai/GroupStates.h"

#include "data/CyclistActions.h"
#include "race/ai/RotatingLine.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

using enum CyclistActionType;

// In the peloton several ride side by side, so a place takes less length than in a formation.
constexpr float PELOTON_DENSITY = 0.14f;

void PlaceInPelotonState::UpdateState(float seconds) {
    const Group& group = *cyclist->Group();
    untilCount -= seconds;
    if (untilCount <= 0) {
        untilCount = secondsBetweenCounts;
        positionInGroup = 0;
        for (const Cyclist* other : group.Cyclists) {
            if (other == cyclist)
                break;
            positionInGroup += other->Action() == action;
        }
    }
    const float place =
        group.GroupBegining() - TileWidth() * float(positionInGroup) * SPACING * PELOTON_DENSITY;
    KeepPlace(place, group.Velocity, seconds, {.gain = 5, .slowest = 0.8f, .fastest = 1.2f});
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> PlaceInPelotonState::GetFallbackStateInCaseOfFailure() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

// The player's riders stay together, so that his cards find them in one place.
void CyclistStateGroupMatchPace::UpdateState(float seconds) {
    SetForceFactor(0);
    if (cyclist->IsPlayerCyclist && CatchesUpWithTeammate(seconds))
        ActionState::UpdateState(seconds);
    else
        PlaceInPelotonState::UpdateState(seconds);
}

bool CyclistStateGroupMatchPace::CatchesUpWithTeammate(float seconds) {
    updateTargetCyclistTimer -= seconds;
    if (updateTargetCyclistTimer <= 0) {
        updateTargetCyclistTimer = 1;
        targetCyclist = FindTargetCyclist();
    }
    if (!targetCyclist)
        return false;
    const float tiles = (targetCyclist->Position().x - X()) / TileWidth();
    if (tiles < 0) {
        wantedVelocity = 0.9f * targetCyclist->ForwardVelocity();
        return true;
    }
    if (tiles < 3)
        return false;
    SetForceFactor(std::clamp(tiles * 0.25f, 0.1f, 0.5f));
    return true;
}

Cyclist* CyclistStateGroupMatchPace::FindTargetCyclist() const {
    Cyclist* first = nullptr;
    for (Cyclist* teammate : cyclist->Team.Cyclists)
        if (teammate != cyclist && teammate->Group() == cyclist->Group() &&
            teammate->Action() == GROUP_MATCH_PACE &&
            (!first || teammate->Position().x > first->Position().x))
            first = teammate;
    return first && first->Position().x >= X() ? first : nullptr;
}

constexpr float NEW_WHEEL_SECONDS = 1.5f;

CyclistStateGroupSlipstream::CyclistStateGroupSlipstream(Cyclist& cyclist)
    : ActionState(cyclist, GROUP_SLIPSTREAM), slipstreamedCyclist(FindCyclistToWheelSuck(nullptr)),
      updateTimer(NEW_WHEEL_SECONDS) {}

void CyclistStateGroupSlipstream::UpdateState(float seconds) {
    if (slipstreamedCyclist) {
        updateTimer -= seconds;
        if (updateTimer <= 0) {
            updateTimer += NEW_WHEEL_SECONDS;
            slipstreamedCyclist = FindCyclistToWheelSuck(slipstreamedCyclist);
        }
    }
    if (const Cyclist* ahead = slipstreamedCyclist) {
        KeepPlace(ahead->Position().x - SPACING * TileWidth(), ahead->ForwardVelocity(), seconds,
                  {.gain = 5, .slowest = 0.3f, .fastest = 1.2f});
        cyclist->SetTargetLane(ahead->RoadLane());
    }
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateGroupSlipstream::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateGroupSlipstream::IsPossible() {
    return slipstreamedCyclist && EnoughEnergy() &&
           slipstreamedCyclist->EnoughEnergyForAction(GROUP_SHARE_EFFORT) &&
           std::abs(slipstreamedCyclist->Position().x - X()) < 15 * TileWidth();
}

// He prefers the rider whom he follows already, then one who follows nobody himself, then a
// teammate, then the one who is nearest to the right distance.
Cyclist* CyclistStateGroupSlipstream::FindCyclistToWheelSuck(const Cyclist* preferedCyclist) const {
    if (IsInPeloton() && !cyclist->Race.Setup.IsPlayingShortGameplayMode())
        return nullptr; // the peloton shelters him anyway
    const std::vector<Cyclist*>& riders = cyclist->Group()->Cyclists;
    const auto isFollowed = [&](const Cyclist* ahead) {
        return std::ranges::any_of(riders, [&](const Cyclist* other) {
            return other != cyclist && other->Action() == GROUP_SLIPSTREAM &&
                   static_cast<const CyclistStateGroupSlipstream&>(*other->State())
                           .slipstreamedCyclist == ahead;
        });
    };
    constexpr ActionSet NO_WHEEL = {
        SPRINTING_CREATE_TRAIN_HELPER, SPRINTING_ATTACK_WITH_TRAIN_HELPER,
        SPRINTING_SPRINT_FOR_SOMEONE, OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
    Cyclist* best = nullptr;
    float lowest = 0;
    for (Cyclist* other : riders) {
        const CyclistActionType does = other->Action();
        if (other == cyclist || NO_WHEEL.Has(does))
            continue;
        const float score = (other == preferedCyclist ? 0 : 100000) +
                            (does == GROUP_SLIPSTREAM ? 50000 : 0) +
                            (&other->Team == &cyclist->Team ? 0 : 10000) +
                            std::abs(other->Position().x - (X() + 1.3f * TileWidth()));
        if (best && score >= lowest)
            continue;
        const bool hasRoom = does != GROUP_SHARE_EFFORT ||
                             static_cast<const RotatingLine&>(*other->State()).IsLast(cyclist);
        if (hasRoom && !isFollowed(other)) {
            best = other;
            lowest = score;
        }
    }
    return best;
}

constexpr float WITH_LEADER_TILES = 3;

CyclistStateGroupTryToGoToLeader::CyclistStateGroupTryToGoToLeader(Cyclist& cyclist)
    : ActionState(cyclist, GROUP_TRY_TO_GO_TO_LEADER) {
    wantedVelocityNotDependantOnSlopes = true;
}

void CyclistStateGroupTryToGoToLeader::UpdateState(float seconds) {
    if (X() < cyclist->Race.CameraFollowedCyclist->Position().x) {
        SetForceFactor(0.6f);
    } else {
        SetForceFactor(0);
        wantedVelocity = 0.5f * Peloton().Velocity;
    }
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateGroupTryToGoToLeader::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateGroupTryToGoToLeader::IsCompleted() {
    const float distance = cyclist->Race.CameraFollowedCyclist->Position().x - X();
    return IsFollowedByCamera() || std::abs(distance) < WITH_LEADER_TILES * TileWidth();
}

} // namespace Kwy
