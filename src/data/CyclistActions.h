#pragma once

#include "data/Kinds.h"

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

namespace Kwy {

constexpr int CYCLIST_ACTIONS = 23;

// A set of race actions. Physics, groups, riders' plans and the screen ask several of them in every
// step of every rider, so asking costs one shift. Unknown numbers are in no set.
class ActionSet {
public:
    constexpr ActionSet(std::initializer_list<CyclistActionType> actions) {
        for (CyclistActionType action : actions)
            bits |= 1u << unsigned(action);
    }
    constexpr bool Has(CyclistActionType action) const {
        return unsigned(action) < CYCLIST_ACTIONS && (bits >> unsigned(action) & 1);
    }

private:
    std::uint32_t bits = 0;
};

// What the race asks about an action alone. Questions that also depend on the rider and his group
// are members of the rider, and use these sets.
namespace ActionSets {

using enum CyclistActionType;

// Riders that others let through when they look for a better place in the peloton.
constexpr ActionSet EASILY_REPOSITIONED = {GROUP_MATCH_PACE,
                                           GROUP_REACH_FRONT,
                                           SPRINTING_CREATE_TRAIN,
                                           SPRINTING_ATTACK_WITH_TRAIN,
                                           SPRINTING_SPRINT_BEHIND_SOMEONE,
                                           OFFENSIVE_ESCAPE_FROM_PELOTON,
                                           RECOVER_AWAIT_NEXT_GROUP,
                                           RECOVER_TRY_TO_FINISH_THE_STAGE,
                                           RECOVER_BRING_SUPPLIES};
constexpr ActionSet OFFENSIVE = {SPRINTING_ATTACK_WITH_TRAIN,  SPRINTING_SPRINT_BEHIND_SOMEONE,
                                 OFFENSIVE_GIVE_ALL_YOU_HAVE,  OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
                                 OFFENSIVE_TRY_ESCAPE,         OFFENSIVE_FOLLOW_ESCAPE,
                                 OFFENSIVE_ESCAPE_FROM_PELOTON};
constexpr ActionSet SPRINTS = {SPRINTING_SPRINT_FOR_SOMEONE, SPRINTING_SPRINT_BEHIND_SOMEONE,
                               OFFENSIVE_GIVE_ALL_YOU_HAVE};
// A chase by a whole team only attacks once it has left the peloton.
constexpr ActionSet OFFENSIVE_OUTSIDE_PELOTON = {OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
                                                 OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER};
constexpr ActionSet GROUP = {GROUP_MATCH_PACE, GROUP_REACH_FRONT, GROUP_SHARE_EFFORT,
                             GROUP_SLIPSTREAM};
constexpr ActionSet TEAM = {SPRINTING_CREATE_TRAIN,
                            SPRINTING_CREATE_TRAIN_HELPER,
                            SPRINTING_ATTACK_WITH_TRAIN,
                            SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                            OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
                            OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER,
                            OFFENSIVE_ESCAPE_FROM_PELOTON,
                            OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
constexpr ActionSet ESCAPE_CREATING = {GROUP_SHARE_EFFORT,
                                       GROUP_SLIPSTREAM,
                                       SPRINTING_CREATE_TRAIN,
                                       SPRINTING_CREATE_TRAIN_HELPER,
                                       SPRINTING_ATTACK_WITH_TRAIN,
                                       SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                                       OFFENSIVE_TRY_ESCAPE,
                                       OFFENSIVE_ESCAPE_FROM_PELOTON,
                                       OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
constexpr ActionSet OUTSIDE_MAIN_GROUP = {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_TRY_ESCAPE,
                                          OFFENSIVE_FOLLOW_ESCAPE, RECOVER_BRING_SUPPLIES};
constexpr ActionSet LEADER_CHANGING = {GROUP_SLIPSTREAM,
                                       GROUP_MAKE_A_PACELINE,
                                       SPRINTING_CREATE_TRAIN,
                                       SPRINTING_ATTACK_WITH_TRAIN,
                                       SPRINTING_SPRINT_BEHIND_SOMEONE,
                                       OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM};
constexpr ActionSet FOR_WHOLE_TEAM = {GROUP_MATCH_PACE,
                                      GROUP_REACH_FRONT,
                                      GROUP_SHARE_EFFORT,
                                      GROUP_SLIPSTREAM,
                                      GROUP_MAKE_A_PACELINE,
                                      SPRINTING_SPRINT_BEHIND_SOMEONE,
                                      OFFENSIVE_GIVE_ALL_YOU_HAVE,
                                      RECOVER_AWAIT_NEXT_GROUP};
// Actions without an end of their own.
constexpr ActionSet INFINITE = {GROUP_MATCH_PACE,
                                GROUP_REACH_FRONT,
                                GROUP_SHARE_EFFORT,
                                GROUP_SLIPSTREAM,
                                GROUP_MAKE_A_PACELINE,
                                GROUP_TRY_TO_GO_TO_LEADER,
                                SPRINTING_CREATE_TRAIN,
                                SPRINTING_CREATE_TRAIN_HELPER,
                                SPRINTING_ATTACK_WITH_TRAIN,
                                SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                                OFFENSIVE_ESCAPE_FROM_PELOTON,
                                OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER,
                                RECOVER_TRY_TO_FINISH_THE_STAGE};
// Riders who do these count as the peloton's front, once they have settled back into it.
constexpr ActionSet PELOTON_FRONT = {GROUP_MATCH_PACE, GROUP_REACH_FRONT, SPRINTING_CREATE_TRAIN,
                                     SPRINTING_CREATE_TRAIN_HELPER};
// While he performs one of these in the peloton, a rider is settling back into it.
constexpr ActionSet SETTLING_IN_PELOTON = {GROUP_MATCH_PACE,
                                           GROUP_REACH_FRONT,
                                           GROUP_SLIPSTREAM,
                                           SPRINTING_CREATE_TRAIN,
                                           SPRINTING_ATTACK_WITH_TRAIN,
                                           OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
                                           OFFENSIVE_ESCAPE_FROM_PELOTON,
                                           OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
// Given to a rider only by the teammate whom he helps, never by a card or a plan.
constexpr ActionSet HELPING = {
    SPRINTING_CREATE_TRAIN_HELPER, SPRINTING_ATTACK_WITH_TRAIN_HELPER, SPRINTING_SPRINT_FOR_SOMEONE,
    OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER, OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};

} // namespace ActionSets

// The action that stands for this one on cards and notices.
CyclistActionType GetMainActionType(CyclistActionType action);
// The action whose icon the name bubble of a rider shows. It tells some actions apart that one card
// starts, and shows a rider who only rides along as one in the slipstream.
CyclistActionType GetMainActionTypeOfRider(CyclistActionType current);
// Whether a rider of this action takes part in what the other names: a helper in the train.
bool IsCorrelatedAction(CyclistActionType current, CyclistActionType action);
// May be given to one rider alone.
bool IsIndividualyRegardedAction(CyclistActionType action);
// Those that the player can raise, and has cards for.
bool IsActionAvailableForUpgrade(CyclistActionType action);

// Text ids. A rider on his own rides alone where others share the effort.
std::string GetActionNameId(CyclistActionType action, bool aloneInGroup);
std::string GetActionNameLongerId(CyclistActionType action, bool aloneInGroup);
// In the bundle "generic-action-card-assets".
std::string_view GetActionIconName(CyclistActionType action);

namespace CyclistActionHelpers {

// The name in analytics events.
std::string_view GetShortDebugName(CyclistActionType action);
// The numbers that the upgrades of actions are kept under: 1 to 8, others read as matching pace.
CyclistActionType GetActionTypeFromId(int id);
int GeIdFromActionType(CyclistActionType action); // 0 for an action without upgrades
bool IsAggresive(CyclistActionType action);

} // namespace CyclistActionHelpers

} // namespace Kwy
