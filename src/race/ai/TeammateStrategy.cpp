#include "race/ai/TeammateStrategy.h"

#include "data/CyclistActions.h"
#include "race/engine/Cyclist.h"
#include "race/engine/Race.h"

namespace Kwy {

using enum CyclistActionType;

void CyclistTeammateStrategyHandler::Update(float seconds) {
    updateTimer -= seconds;
    if (updateTimer > 0)
        return;
    updateTimer += 1;
    RevalidateAction(false);
}

void CyclistTeammateStrategyHandler::RevalidateAction(bool actionFinished) {
    constexpr ActionSet WORKS_FOR_TEAM = {GROUP_MAKE_A_PACELINE,
                                          SPRINTING_CREATE_TRAIN_HELPER,
                                          SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                                          SPRINTING_SPRINT_FOR_SOMEONE,
                                          OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER,
                                          OFFENSIVE_ESCAPE_FROM_PELOTON,
                                          OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
    if (!Aims.Objective || WORKS_FOR_TEAM.Has(cyclist.Action()))
        return;
    const CyclistActionType action = ChooseAction();
    if (action != cyclist.Action())
        CyclistState::MakeAction(cyclist, action, {.showNotifications = true});
}

CyclistActionType CyclistTeammateStrategyHandler::ChooseAction() const {
    constexpr ActionSet GOES_ALONE = {SPRINTING_SPRINT_BEHIND_SOMEONE, OFFENSIVE_GIVE_ALL_YOU_HAVE,
                                      OFFENSIVE_TRY_ESCAPE};
    const Cyclist* leader = cyclist.Team.StrategyExecutor();
    const bool inPeloton = cyclist.Group()->Type == GroupType::PELOTON;
    if (!leader || leader->Group() == cyclist.Group()) {
        if (inPeloton)
            return GROUP_MATCH_PACE; // nobody shares the effort there
        return leader && GOES_ALONE.Has(leader->Action()) ? RECOVER_TRY_TO_FINISH_THE_STAGE
                                                          : GROUP_SHARE_EFFORT;
    }
    if (leader->Position().x < cyclist.Position().x)
        return RECOVER_AWAIT_NEXT_GROUP;
    if (following == Following::STAYS)
        return GROUP_MATCH_PACE;
    if (following == Following::WITH_TRAIN && cyclist.Action() != SPRINTING_ATTACK_WITH_TRAIN &&
        CyclistState::IsPossible(cyclist, SPRINTING_ATTACK_WITH_TRAIN))
        return SPRINTING_ATTACK_WITH_TRAIN;
    return OFFENSIVE_FOLLOW_ESCAPE;
}

} // namespace Kwy
