#include "data/CyclistActions.h"

#include "data/GameDataManager.h"

#include <algorithm>

namespace Kwy {

namespace {

using enum CyclistActionType;

struct ActionRow {
    CyclistActionType Main, MainOfRider;
    int UpgradeId; // 0: none
    std::string_view DebugName, NameId, Icon;
    bool HasLongerName = false;
};

constexpr std::string_view COMMON_ICON = "action_card_icon_02";

constexpr ActionRow ACTIONS[CYCLIST_ACTIONS] = {
    {GROUP_MATCH_PACE, GROUP_SLIPSTREAM, 0, "MatchPelotonPace", "ID_ACTION_NAME_GROUP_MATCH_PACE",
     COMMON_ICON},
    {GROUP_MATCH_PACE, GROUP_SLIPSTREAM, 0, "ReachPelotonFront", "ID_ACTION_NAME_GROUP_REACH_FRONT",
     COMMON_ICON},
    {GROUP_SLIPSTREAM, GROUP_SLIPSTREAM, 0, "ExchangeEffort", "ID_ACTION_NAME_GROUP_SHARE_EFFORT",
     COMMON_ICON},
    {GROUP_SLIPSTREAM, GROUP_SLIPSTREAM, 6, "Slipstream",
     "ID_ACTION_NAME_SPRINTING_SUCK_WHEEL_ANYONE", "action_card_icon_06", true},
    {GROUP_MAKE_A_PACELINE, GROUP_MAKE_A_PACELINE, 3, "MakeAPaceline",
     "ID_ACTION_NAME_GROUP_MAKE_A_PACELINE", "action_card_icon_04", true},
    {GROUP_SLIPSTREAM, GROUP_SLIPSTREAM, 0, "GoToLeader",
     "ID_ACTION_NAME_GROUP_TRY_TO_GO_TO_LEADER", COMMON_ICON},
    {SPRINTING_ATTACK_WITH_TRAIN, SPRINTING_CREATE_TRAIN, 0, "CreateTrain",
     "ID_ACTION_NAME_SPRINTING_CREATE_TRAIN", COMMON_ICON},
    {SPRINTING_ATTACK_WITH_TRAIN, SPRINTING_ATTACK_WITH_TRAIN, 0, "CreateTrainHelper",
     "ID_ACTION_NAME_SPRINTING_CREATE_TRAIN", COMMON_ICON},
    {SPRINTING_ATTACK_WITH_TRAIN, SPRINTING_ATTACK_WITH_TRAIN, 2, "AttackWithTrain",
     "ID_ACTION_NAME_SPRINTING_ATTACK_WITH_TRAIN", "action_card_icon_05", true},
    {SPRINTING_ATTACK_WITH_TRAIN, SPRINTING_ATTACK_WITH_TRAIN, 0, "AttackWithTrainHelper",
     "ID_ACTION_NAME_SPRINTING_ATTACK_WITH_TRAIN", COMMON_ICON, true},
    {SPRINTING_SPRINT_BEHIND_SOMEONE, SPRINTING_SPRINT_BEHIND_SOMEONE, 0, "HelpingTeammateSprint",
     "", COMMON_ICON},
    {SPRINTING_SPRINT_BEHIND_SOMEONE, SPRINTING_SPRINT_BEHIND_SOMEONE, 7, "SprintingWithTeammate",
     "ID_ACTION_NAME_SPRINTING_SPRINT_BEHIND_SOMEONE", "action_card_icon_09", true},
    {SPRINTING_SPRINT_BEHIND_SOMEONE, SPRINTING_SPRINT_BEHIND_SOMEONE, 0, "GivaAllYouHave",
     "ID_ACTION_NAME_OFFENSIVE_GIVE_ALL_YOU_HAVE", "action_card_icon_08", true},
    {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, 5, "SlowGroupAhead",
     "ID_ACTION_NAME_OFFENSIVE_FOLLOW_ESCAPE", "action_card_icon_01", true},
    {OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_ESCAPE_FROM_PELOTON, 0, "TryToEscape",
     "ID_ACTION_NAME_OFFENSIVE_TRY_ESCAPE", COMMON_ICON},
    {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_ESCAPE_FROM_PELOTON, 0, "FollowEscape",
     "ID_ACTION_NAME_OFFENSIVE_FOLLOW_ESCAPE", COMMON_ICON},
    {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_ESCAPE_FROM_PELOTON, 0, "FollowEscapeWithTeam",
     "ID_ACTION_NAME_OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM", COMMON_ICON},
    {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, OFFENSIVE_ESCAPE_FROM_PELOTON, 0, "ERROR",
     "ID_ACTION_NAME_OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM", COMMON_ICON},
    {OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_ESCAPE_FROM_PELOTON, 1, "EscapingPeloton",
     "ID_ACTION_NAME_OFFENSIVE_ESCAPE_FROM_PELOTON", COMMON_ICON, true},
    {OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_ESCAPE_FROM_PELOTON, 0, "ERROR",
     "ID_ACTION_NAME_OFFENSIVE_ESCAPE_FROM_PELOTON", COMMON_ICON, true},
    {RECOVER_AWAIT_NEXT_GROUP, RECOVER_AWAIT_NEXT_GROUP, 8, "AwaitNextGroup",
     "ID_ACTION_NAME_RECOVER_AWAIT_NEXT_GROUP", "action_card_icon_07", true},
    {RECOVER_AWAIT_NEXT_GROUP, GROUP_SLIPSTREAM, 0, "TryToFinishTheStage",
     "ID_ACTION_NAME_RECOVER_TRY_TO_FINISH_THE_STAGE", COMMON_ICON},
    {RECOVER_BRING_SUPPLIES, RECOVER_BRING_SUPPLIES, 4, "BringSupplies",
     "ID_ACTION_NAME_RECOVER_BRING_SUPPLIES", "action_card_icon_03", true},
};

const ActionRow* RowOf(CyclistActionType action) {
    return unsigned(action) < CYCLIST_ACTIONS ? &ACTIONS[unsigned(action)] : nullptr;
}

} // namespace

CyclistActionType GetMainActionType(CyclistActionType action) {
    const ActionRow* row = RowOf(action);
    return row ? row->Main : GROUP_MATCH_PACE;
}

CyclistActionType GetMainActionTypeOfRider(CyclistActionType current) {
    const ActionRow* row = RowOf(current);
    return row ? row->MainOfRider : current;
}

bool IsCorrelatedAction(CyclistActionType current, CyclistActionType action) {
    switch (action) {
    case SPRINTING_CREATE_TRAIN:
        return current == action || current == SPRINTING_CREATE_TRAIN_HELPER;
    case SPRINTING_ATTACK_WITH_TRAIN:
        return current == action || current == SPRINTING_ATTACK_WITH_TRAIN_HELPER;
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
        return current == action || current == SPRINTING_SPRINT_FOR_SOMEONE ||
               current == OFFENSIVE_GIVE_ALL_YOU_HAVE;
    case OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM:
        return current == action || current == OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER;
    case OFFENSIVE_ESCAPE_FROM_PELOTON:
        return current == action || current == OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER;
    default:
        return current == action;
    }
}

bool IsIndividualyRegardedAction(CyclistActionType action) {
    constexpr ActionSet FOR_ONE_RIDER = {
        SPRINTING_SPRINT_FOR_SOMEONE,  SPRINTING_SPRINT_BEHIND_SOMEONE,
        OFFENSIVE_GIVE_ALL_YOU_HAVE,   OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
        OFFENSIVE_ESCAPE_FROM_PELOTON, RECOVER_AWAIT_NEXT_GROUP,
        RECOVER_BRING_SUPPLIES};
    return FOR_ONE_RIDER.Has(action);
}

bool IsActionAvailableForUpgrade(CyclistActionType action) {
    const auto& rows = GameDataManager::Instance().ActionsLevelingDataList;
    return std::ranges::any_of(
        rows, [action](const ActionLevelingStaticData& row) { return row.ActionType == action; });
}

std::string GetActionNameId(CyclistActionType action, bool aloneInGroup) {
    if (action == GROUP_SHARE_EFFORT && aloneInGroup)
        return "ID_ACTION_NAME_ALONE_GROUP_SHARE_EFFORT";
    const ActionRow* row = RowOf(action);
    return row ? std::string(row->NameId) : "";
}

std::string GetActionNameLongerId(CyclistActionType action, bool aloneInGroup) {
    const ActionRow* row = RowOf(action);
    return GetActionNameId(action, aloneInGroup) + (row && row->HasLongerName ? "_LONGER" : "");
}

std::string_view GetActionIconName(CyclistActionType action) {
    const ActionRow* row = RowOf(action);
    return row ? row->Icon : COMMON_ICON;
}

namespace CyclistActionHelpers {

std::string_view GetShortDebugName(CyclistActionType action) {
    const ActionRow* row = RowOf(action);
    return row ? row->DebugName : "ERROR";
}

CyclistActionType GetActionTypeFromId(int id) {
    for (int i = 0; i < CYCLIST_ACTIONS && id > 0; ++i)
        if (ACTIONS[i].UpgradeId == id)
            return CyclistActionType(i);
    return GROUP_MATCH_PACE;
}

int GeIdFromActionType(CyclistActionType action) {
    const ActionRow* row = RowOf(action);
    return row ? row->UpgradeId : 0;
}

bool IsAggresive(CyclistActionType action) {
    return action == GROUP_SHARE_EFFORT || action == GROUP_MAKE_A_PACELINE ||
           (action >= SPRINTING_CREATE_TRAIN && action <= OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER);
}

} // namespace CyclistActionHelpers

} // namespace Kwy
