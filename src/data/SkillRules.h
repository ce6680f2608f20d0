#pragma once

#include "data/Kinds.h"

#include <algorithm>

namespace Kwy {

// Which of a rider's six skills carries an action.
constexpr SkillSetType SkillSetOfAction(CyclistActionType action) {
    switch (action) {
    case CyclistActionType::GROUP_SHARE_EFFORT:
    case CyclistActionType::GROUP_MAKE_A_PACELINE:
        return SkillSetType::PACELINE;
    case CyclistActionType::SPRINTING_CREATE_TRAIN:
    case CyclistActionType::SPRINTING_CREATE_TRAIN_HELPER:
    case CyclistActionType::SPRINTING_ATTACK_WITH_TRAIN:
    case CyclistActionType::SPRINTING_ATTACK_WITH_TRAIN_HELPER:
    case CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON:
    case CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER:
        return SkillSetType::TRAIN_ESCAPE;
    case CyclistActionType::SPRINTING_SPRINT_FOR_SOMEONE:
    case CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE:
    case CyclistActionType::OFFENSIVE_GIVE_ALL_YOU_HAVE:
        return SkillSetType::SPRINT;
    case CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD:
    case CyclistActionType::OFFENSIVE_TRY_ESCAPE:
    case CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE:
    case CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM:
    case CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM_HELPER:
        return SkillSetType::CATCH;
    case CyclistActionType::RECOVER_AWAIT_NEXT_GROUP:
    case CyclistActionType::RECOVER_TRY_TO_FINISH_THE_STAGE:
    case CyclistActionType::RECOVER_BRING_SUPPLIES:
        return SkillSetType::AWAIT_SUPPLIES;
    default:
        return SkillSetType::SLIPSTREAM;
    }
}

// How a skill scales a rider's speed and his use of energy. The effect is that of the skill on this
// road, with training and bike; the highest rating is in SimpleBalanceData; a difficulty above 1
// makes a rival of the career stronger. Each step is rounded to 32 bits: other steps would give
// other times.
constexpr float SkillSpeedFactor(float effect, float highestRating, float difficulty) {
    const float skill = effect / highestRating;
    return (skill * 1.2f + 0.4f) * difficulty;
}
constexpr float SkillEnergyFactor(float effect, float highestRating, float difficulty) {
    const float skill = effect / highestRating;
    return ((2 - (skill + 0.5f) - 0.5f) * 1.2f + 0.4f) / difficulty;
}

// How much of what an improved sprint costs a rider pays, by the speed that his skill gives him.
// Effort against the air grows with the cube of it: the fast riders of the last seasons pay most.
constexpr float ShareOfSprintCost(float speedFactor) {
    const float speed = std::min(1.0f, speedFactor);
    return speed * speed * speed;
}

} // namespace Kwy
