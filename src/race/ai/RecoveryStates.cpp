#include "race/ai/RecoveryStates.h"

#include "base/Find.h"

namespace Kwy {

using enum CyclistActionType;

constexpr float MINIMUM_SPEED_RELATIVE_TO_GROUP_SPEED = 0.5f;

void CyclistStateRecoveryAwaitNextGroup::UpdateState(float seconds) {
    wantedVelocity = MINIMUM_SPEED_RELATIVE_TO_GROUP_SPEED * Peloton().Velocity;
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateRecoveryAwaitNextGroup::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateRecoveryAwaitNextGroup::IsPossible() {
    const GroupType type = cyclist->Group()->Type;
    return type != GroupType::LAGGERS && type != GroupType::UNKNOWN && EnoughEnergy();
}

bool CyclistStateRecoveryAwaitNextGroup::IsCompleted() {
    const float front = Peloton().GroupBegining();
    const bool frontIsEnough =
        cyclist->IsPlayerCyclist && cyclist->Race.Setup.Effects.WaitsOnlyForPelotonFront;
    return X() <= (frontIsEnough ? front : (front + Peloton().GroupEnding()) / 2);
}

void CyclistStateRecoveryTryToFinishTheStage::UpdateState(float seconds) {
    SetForceFactor(0.1f);
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState>
CyclistStateRecoveryTryToFinishTheStage::GetFallbackStateInCaseOfSuccess() {
    return MakeState(*cyclist, GROUP_MATCH_PACE);
}

CyclistStateRecoveryBringSupplies::CyclistStateRecoveryBringSupplies(Cyclist& cyclist)
    : ActionState(cyclist, RECOVER_BRING_SUPPLIES) {}

float CyclistStateRecoveryBringSupplies::TilesBehindPeloton() const {
    const RaceSetup& setup = cyclist->Race.Setup;
    if (!cyclist->IsPlayerCyclist)
        return 2;
    return 2 / (setup.IsTutorial() ? 10 : setup.Effects.SuppliesCloserToPeloton);
}

void CyclistStateRecoveryBringSupplies::UpdateState(float seconds) {
    if (suppliesFetched) {
        SetForceFactor(0.66f);
        updateTimer -= seconds;
        if (updateTimer <= 0) {
            updateTimer += 0.5f;
            GiveToTeammatesInReach();
        }
    } else {
        SetForceFactor(0);
        wantedVelocity = MINIMUM_SPEED_RELATIVE_TO_GROUP_SPEED * Peloton().Velocity;
        if (X() <= Peloton().GroupEnding() - TilesBehindPeloton() * TileWidth()) {
            suppliesFetched = true;
            cyclist->GiveSupplies();
        }
    }
    ActionState::UpdateState(seconds);
}

void CyclistStateRecoveryBringSupplies::GiveToTeammatesInReach() {
    everybodyIsInReach = true;
    for (Cyclist* teammate : cyclist->Team.Cyclists) {
        if (teammate == cyclist)
            continue;
        const float tiles = (teammate->Position().x - X()) / TileWidth();
        if (tiles > 4 || tiles <= -10) {
            everybodyIsInReach = false;
        } else if (!Contains(suppliesGivenToTeammates, teammate)) {
            teammate->GiveSupplies();
            suppliesGivenToTeammates.push_back(teammate);
        }
    }
}

std::shared_ptr<CyclistState> CyclistStateRecoveryBringSupplies::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateRecoveryBringSupplies::IsPossible() {
    return !cyclist->Race.PlayerUsedBringSupplies && EnoughEnergy();
}

bool CyclistStateRecoveryBringSupplies::IsCompleted() {
    // A leader who fetches them himself has nobody to catch up with but the peloton.
    const float goal = IsFollowedByCamera()
                           ? Peloton().GroupBegining()
                           : cyclist->Race.CameraFollowedCyclist->Position().x + TileWidth();
    return suppliesFetched && (everybodyIsInReach || X() >= goal);
}

} // namespace Kwy
