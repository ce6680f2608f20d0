#include "race/engine/CyclistState.h"
#include "base/Find.h"

#include "data/CyclistActions.h"
#include "race/ai/GroupStates.h"
#include "race/ai/OffensiveStates.h"
#include "race/ai/RecoveryStates.h"
#include "race/ai/RotatingLine.h"
#include "race/ai/SprintWithSomeone.h"
#include "race/ai/TeamTrain.h"

#include <algorithm>

namespace Kwy {

using enum CyclistActionType;

CyclistState::CyclistState(Cyclist& cyclist, CyclistActionType action)
    : action(action), cyclist(&cyclist), wantedVelocity(cyclist.ForwardVelocity()) {}

void CyclistState::SetForceFactor(float factor) {
    forceFactor = std::clamp(factor, 0.0f, 1.0f);
}

void CyclistState::UpdateState(float seconds) {
    if (IsCompleted())
        Callback(CallbackType::ACTION_FINISHED);
    else if (IsFailed())
        Callback(CallbackType::ACTION_FAILED);
}

void CyclistState::Callback(CallbackType type) {
    if (type == CallbackType::ACTION_FAILED)
        cyclist->SetState(GetFallbackStateInCaseOfFailure());
    else if (!cyclist->ActionFinished(action)) // his strategy may know better
        cyclist->SetState(GetFallbackStateInCaseOfSuccess());
}

float CyclistState::NeededForce(float wantedVelocityOverride) {
    wantedVelocity = std::max(wantedVelocity, 0.0f);
    const bool overridden = wantedVelocityOverride > 0;
    float target = overridden ? wantedVelocityOverride : wantedVelocity;
    if (!overridden && !wantedVelocityNotDependantOnSlopes)
        target -= 0.3f * cyclist->RoadSine() * target; // slower uphill, faster downhill
    const float strength = overridden ? 1.5f : 4;
    return (target - cyclist->ForwardVelocity()) * cyclist->StaticData().Weight / strength;
}

std::shared_ptr<CyclistState> MakeState(Cyclist& cyclist, CyclistActionType action,
                                        bool forScenario) {
    switch (action) {
    case GROUP_MATCH_PACE:
        return std::make_shared<CyclistStateGroupMatchPace>(cyclist);
    case GROUP_REACH_FRONT:
        return std::make_shared<CyclistStateGroupReachFrontOfTheGroup>(cyclist);
    case GROUP_SHARE_EFFORT:
        // Many actions lead on to this one when they end, but in the peloton nobody does it.
        if (cyclist.Group()->Type == GroupType::PELOTON)
            return nullptr;
        return std::make_shared<CyclistStateGroupShareEffort>(cyclist, forScenario);
    case GROUP_SLIPSTREAM:
        return std::make_shared<CyclistStateGroupSlipstream>(cyclist);
    case GROUP_MAKE_A_PACELINE:
        return std::make_shared<CyclistStateGroupMakeAPaceline>(cyclist);
    case GROUP_TRY_TO_GO_TO_LEADER:
        return std::make_shared<CyclistStateGroupTryToGoToLeader>(cyclist);
    case SPRINTING_CREATE_TRAIN:
        return std::make_shared<CyclistStateSprintingCreateTrain>(cyclist);
    case SPRINTING_ATTACK_WITH_TRAIN:
        return std::make_shared<CyclistStateSprintingAttackWithTrain>(cyclist);
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
        return std::make_shared<CyclistStateSprintingSprintWithSomeone>(cyclist);
    case OFFENSIVE_GIVE_ALL_YOU_HAVE:
        return std::make_shared<CyclistStateOffensiveGiveAllYouHave>(cyclist);
    case OFFENSIVE_SLOW_DOWN_GROUP_AHEAD:
        return std::make_shared<CyclistStateOffensiveSlowDownGroupAhead>(cyclist);
    case OFFENSIVE_TRY_ESCAPE:
        return std::make_shared<CyclistStateOffensiveTryToEscape>(cyclist);
    case OFFENSIVE_FOLLOW_ESCAPE:
        return std::make_shared<CyclistStateOffensiveFollowEscape>(cyclist);
    case OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM:
        return std::make_shared<CyclistStateOffensiveFollowEscapeWithTeam>(cyclist);
    case OFFENSIVE_ESCAPE_FROM_PELOTON:
        return std::make_shared<CyclistStateOffensiveEscapeFromPeloton>(cyclist, forScenario);
    case RECOVER_AWAIT_NEXT_GROUP:
        return std::make_shared<CyclistStateRecoveryAwaitNextGroup>(cyclist);
    case RECOVER_TRY_TO_FINISH_THE_STAGE:
        return std::make_shared<CyclistStateRecoveryTryToFinishTheStage>(cyclist);
    case RECOVER_BRING_SUPPLIES:
        return std::make_shared<CyclistStateRecoveryBringSupplies>(cyclist);
    default:
        return nullptr;
    }
}

bool CyclistState::IsPossible(Cyclist& cyclist, CyclistActionType action) {
    if (cyclist.Finished)
        return false;
    const std::shared_ptr<CyclistState> state = MakeState(cyclist, action);
    return state && state->IsPossible();
}

namespace {

// In the races of some lessons the player's rivals hold back.
CyclistActionType AllowedByTutorial(const Cyclist& cyclist, CyclistActionType action) {
    const Race& race = cyclist.Race;
    if (race.ComputerRidersMatchPace && !cyclist.IsPlayerCyclist)
        action = GROUP_MATCH_PACE;
    if (!race.DailyChallengeTutorialStarted)
        return action;
    if (!cyclist.IsPlayerCyclist)
        return RECOVER_AWAIT_NEXT_GROUP;
    return action == GROUP_SLIPSTREAM ? GROUP_REACH_FRONT : action;
}

// These begin again each time, with fresh timers and a new look around. Any other goes on when it
// is asked for again.
constexpr ActionSet ALWAYS_ANEW = {OFFENSIVE_TRY_ESCAPE, OFFENSIVE_FOLLOW_ESCAPE,
                                   OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM, RECOVER_AWAIT_NEXT_GROUP,
                                   RECOVER_BRING_SUPPLIES};

void SpreadToTeam(Cyclist& cyclist, CyclistActionType action, bool forScenario) {
    constexpr ActionSet ERRANDS = {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, RECOVER_BRING_SUPPLIES};
    constexpr ActionSet IN_LEAD_OUT = {SPRINTING_SPRINT_FOR_SOMEONE,
                                       SPRINTING_SPRINT_BEHIND_SOMEONE};
    const std::vector<Cyclist*> team = cyclist.Race.FindVisibleCyclists(&cyclist, true);
    if (!Contains(team, &cyclist))
        return;
    const CyclistState::Request request{.forScenario = forScenario, .showNotifications = true};
    for (Cyclist* member : team) {
        if (ERRANDS.Has(member->Action()))
            continue;
        if (action != SPRINTING_SPRINT_BEHIND_SOMEONE)
            CyclistState::MakeAction(*member, action, request);
        else if (!IN_LEAD_OUT.Has(member->Action()) && cyclist.Race.Setup.Tutorial != 1)
            CyclistState::MakeAction(*member, OFFENSIVE_GIVE_ALL_YOU_HAVE, request);
    }
}

} // namespace

void CyclistState::MakeAction(Cyclist& cyclist, CyclistActionType action, Request request) {
    if (action == RECOVER_AWAIT_NEXT_GROUP && cyclist.Race.Setup.IsPlayingShortGameplayMode())
        return;
    ShowActionNotification(cyclist, action, request.showNotifications);
    action = AllowedByTutorial(cyclist, action);
    if (request.isForSingleCyclistOnly && action == SPRINTING_SPRINT_BEHIND_SOMEONE)
        action = OFFENSIVE_GIVE_ALL_YOU_HAVE;
    const bool canBegin = unsigned(action) < CYCLIST_ACTIONS && !ActionSets::HELPING.Has(action);
    if (canBegin && (cyclist.Action() != action || ALWAYS_ANEW.Has(action)))
        cyclist.SetState(MakeState(cyclist, action, request.forScenario));
    if (request.checkIfWholeTeamShouldDo && cyclist.StateHandler.IsActionThatWholeTeamShouldDo())
        SpreadToTeam(cyclist, action, request.forScenario);
}

void CyclistState::ShowActionNotification(Cyclist& cyclist, CyclistActionType action,
                                          bool showNotifications) {
    const CyclistActionType mainAction = GetMainActionType(action);
    if (showNotifications && cyclist.IsPlayerCyclist &&
        mainAction != GetMainActionType(cyclist.Action()))
        cyclist.Race.Events().ActionStarted(mainAction, cyclist,
                                            cyclist.Group()->CyclistsCount() < 2);
}

} // namespace Kwy
