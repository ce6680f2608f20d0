#include "player/CampBenefits.h"
#include "race/setup/SetupParts.h"
#include "team/ActionsLevelingManager.h"

#include <algorithm>

namespace Kwy {

namespace {

// The player's upgrade of an action, with its effects by number. Without an upgrade, or where an
// effect has nothing to give, the default stays.
class Upgrade {
public:
    explicit Upgrade(CyclistActionType action)
        : data(ActionsLevelingManager::Instance().GetActionData_AllowNull(action)) {}

    bool Has(std::size_t effect) const { return data && data->GetTotalEffectValue(effect) > 0; }
    float Share(std::size_t effect) const { // of what it can give
        return float(data->GetCurrentEffect(effect)) / float(data->GetTotalEffectValue(effect));
    }
    float Factor(std::size_t effect, float most) const {
        return Has(effect) ? 1 + most * Share(effect) : 1;
    }
    bool IsFull(std::size_t effect) const { return Has(effect) && Share(effect) >= 1; }
    int Value(std::size_t effect) const { return data->GetCurrentEffect(effect); }

private:
    const ActionLevelingData* data;
};

} // namespace

PlayerRaceEffects CurrentPlayerEffects() {
    constexpr float QUARTER = 0.25f, HALF = 0.5f;
    const Upgrade paceline(CyclistActionType::GROUP_MAKE_A_PACELINE),
        slipstream(CyclistActionType::GROUP_SLIPSTREAM),
        train(CyclistActionType::SPRINTING_ATTACK_WITH_TRAIN),
        sprint(CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE),
        slowDown(CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD),
        escape(CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON),
        await(CyclistActionType::RECOVER_AWAIT_NEXT_GROUP),
        supplies(CyclistActionType::RECOVER_BRING_SUPPLIES);

    PlayerRaceEffects effects;
    effects.ActionUpgrade_Escape_Speed = escape.Factor(1, QUARTER);
    effects.ActionUpgrade_CreateTrain_Speed = train.Factor(1, QUARTER);
    effects.ActionUpgrade_Paceline_Speed = paceline.Factor(1, QUARTER);
    effects.ActionUpgrade_Supplies_Speed = supplies.Factor(1, QUARTER);
    effects.ActionUpgrade_Wait_Speed = await.Factor(0, QUARTER);
    effects.ActionUpgrade_SprintWithTeammate_Speed = sprint.Factor(1, QUARTER);
    effects.ActionUpgrade_Escape_Energy = escape.Factor(3, QUARTER);
    effects.ActionUpgrade_CreateTrain_Energy = train.Factor(2, QUARTER);
    effects.ActionUpgrade_Paceline_Energy = paceline.Factor(2, QUARTER);
    effects.ActionUpgrade_Catch_Energy = slowDown.Factor(2, QUARTER);
    effects.ActionUpgrade_Slipstream_Energy = slipstream.Factor(4, QUARTER);
    effects.ActionUpgrade_Wait_Energy = await.Factor(1, QUARTER);
    effects.ActionUpgrade_SprintWithTeammate_Energy = sprint.Factor(2, QUARTER);
    // Each sprint ends alone, and some begin so.
    effects.ActionUpgrade_GiveAll_Speed = effects.ActionUpgrade_SprintWithTeammate_Speed;
    effects.ActionUpgrade_GiveAll_Energy = effects.ActionUpgrade_SprintWithTeammate_Energy;
    if (supplies.Has(2))
        effects.ActionUpgrade_BringSuppliesAvailableAfter = float(supplies.Value(2)) / 100;
    effects.ActionUpgrade_CatchEscapePossibleUphill = slowDown.IsFull(0);
    effects.ActionUpgrade_SlipstreamPossibleUphill = slipstream.IsFull(2);
    effects.ActionUpgrade_SlipstreamPossibleDownhill = slipstream.IsFull(3);

    effects.PacelineFormationSpeed = paceline.Factor(0, HALF);
    effects.TrainFormationSpeed = train.Factor(0, HALF);
    if (slowDown.Has(4))
        effects.SlowedDownGroupSpeed = std::max(0.1f, 0.75f - 0.3f * slowDown.Share(4));
    if (slowDown.Has(3))
        effects.RidersSlowedDown = slowDown.Value(3);
    effects.SuppliesEnergy = supplies.Factor(3, 1);
    effects.SuppliesCloserToPeloton = supplies.Factor(0, 1);
    effects.WaitsOnlyForPelotonFront = await.IsFull(2);
    effects.EscapeDistanceFromPeloton = escape.Factor(2, 1);
    effects.EscapeSpeedFromPeloton = escape.Factor(4, 0.2f) - 1;
    effects.IgnoresOthersWhenEscaping = escape.IsFull(0);
    effects.TilesBeforeWhereSprintWithTeammatePossible = int(80 * sprint.Factor(0, 1));
    effects.LongSprintCost = sprint.Factor(3, 3) - 1;

    for (std::size_t type = 0; type < CYCLIST_TYPES; ++type)
        effects.StaminaOfSpeciality[type] =
            GetRiderSpecialityTechnologyEffectOnStamina(CyclistType(type));
    effects.StaminaWithLeadOutMan = GetBenefitEffectAsFloat("benefit_s_speciality_lead_stamina");
    return effects;
}

} // namespace Kwy
