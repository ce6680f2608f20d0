#include "race/ai/ActionState.h"

#include "data/CyclistActions.h"

namespace Kwy {

using enum CyclistActionType;

constexpr float SETTLING_SECONDS = 10;

void CyclistStateHandler::Reset() {
    SetState(MakeState(cyclist, GROUP_MATCH_PACE));
}

void CyclistStateHandler::SetState(std::shared_ptr<CyclistState> newState) {
    if (!newState || !newState->IsPossible()) {
        const bool inPeloton = cyclist.Group()->Type == GroupType::PELOTON;
        newState = MakeState(cyclist, inPeloton ? GROUP_MATCH_PACE : GROUP_SHARE_EFFORT);
        if (!newState->IsPossible())
            newState = MakeState(cyclist, RECOVER_TRY_TO_FINISH_THE_STAGE);
    }
    if (state)
        state->OnExitState();
    state = std::move(newState);
    action = state->GetActionType();
    state->OnEnterState();
}

void CyclistStateHandler::Update(float seconds) {
    const std::shared_ptr<CyclistState> current = state; // it may replace itself
    current->UpdateState(seconds);

    const CyclistActionType now = action;
    const Race& race = cyclist.Race;
    if (race.Boosters.IsAnyOngoing() &&
        race.Boosters.IsOngoing(BoosterType::BOOSTER_TYPE_9_ALLIES) &&
        race.Boosters.TargetCyclist(BoosterType::BOOSTER_TYPE_9_ALLIES) == &cyclist &&
        now != SPRINTING_CREATE_TRAIN)
        CyclistState::MakeAction(cyclist, SPRINTING_CREATE_TRAIN,
                                 {.checkIfWholeTeamShouldDo = true, .showNotifications = true});

    const Group& group = *cyclist.Group();
    if (group.Type != GroupType::PELOTON || !ActionSets::SETTLING_IN_PELOTON.Has(now))
        JustReturnedToPelotonTimer = SETTLING_SECONDS;
    JustReturnedToPelotonTimer -= seconds;

    // Alone or almost so, riding gets harder once he has done the same for a while.
    if (group.CyclistsCount() < race.Constants.HarderToRideInHowSmallGroups &&
        now == beingAloneCurrentAction) {
        BeingInSmallGroupTimerAfterActionChange += seconds;
    } else {
        BeingInSmallGroupTimerAfterActionChange = 0;
        beingAloneCurrentAction = now;
    }
}

bool CyclistStateHandler::ShouldEasilyRepositionInPeloton() const {
    return cyclist.Finished || ActionSets::EASILY_REPOSITIONED.Has(action);
}

bool CyclistStateHandler::IsOffensive() const {
    return cyclist.Finished || ActionSets::OFFENSIVE.Has(action) ||
           (ActionSets::OFFENSIVE_OUTSIDE_PELOTON.Has(action) &&
            cyclist.Group()->Type != GroupType::PELOTON);
}

bool CyclistStateHandler::IsInTeamAction() const {
    return ActionSets::TEAM.Has(action);
}

bool CyclistStateHandler::IsInEscapeCreatingAction() const {
    return ActionSets::ESCAPE_CREATING.Has(action);
}

bool CyclistStateHandler::IsActionThatWholeTeamShouldDo() const {
    return ActionSets::FOR_WHOLE_TEAM.Has(action);
}

bool CyclistStateHandler::IsDoingCorrelatedAction(CyclistActionType other) const {
    return IsCorrelatedAction(action, other);
}

bool CyclistStateHandler::ShouldBeCountedAsPelotonBegining() const {
    return action == OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM ||
           (ActionSets::PELOTON_FRONT.Has(action) && JustReturnedToPelotonTimer <= 0);
}

bool CyclistStateHandler::IsDoingInfiniteAction() const {
    return ActionSets::INFINITE.Has(action);
}

CyclistActionType CyclistStateHandler::GetMainActionType() const {
    return GetMainActionTypeOfRider(action);
}

} // namespace Kwy
