#include "race/engine/CyclistConditionHandler.h"

#include "data/CyclistActions.h"
#include "data/SkillRules.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr float REFILL_BELOW = 6500;
constexpr float FORCE_FOR_FREE = 200; // pedalling harder costs energy
constexpr float LONG_SPRINT = 6;      // seconds

// What the player's upgrade of an action saves.
float SavedByUpgrade(const PlayerRaceEffects& effects, CyclistActionType action) {
    using enum CyclistActionType;
    switch (action) {
    case GROUP_MAKE_A_PACELINE:
        return effects.ActionUpgrade_Paceline_Energy;
    case SPRINTING_ATTACK_WITH_TRAIN:
    case SPRINTING_ATTACK_WITH_TRAIN_HELPER:
        return effects.ActionUpgrade_CreateTrain_Energy;
    case SPRINTING_SPRINT_FOR_SOMEONE:
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
        return effects.ActionUpgrade_SprintWithTeammate_Energy;
    case OFFENSIVE_GIVE_ALL_YOU_HAVE:
        return effects.ActionUpgrade_GiveAll_Energy;
    case OFFENSIVE_SLOW_DOWN_GROUP_AHEAD:
        return effects.ActionUpgrade_Catch_Energy;
    case OFFENSIVE_TRY_ESCAPE:
    case OFFENSIVE_ESCAPE_FROM_PELOTON:
    case OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER:
        return effects.ActionUpgrade_Escape_Energy;
    case RECOVER_AWAIT_NEXT_GROUP:
        return effects.ActionUpgrade_Wait_Energy;
    default:
        return effects.ActionUpgrade_Slipstream_Energy;
    }
}

} // namespace

void CyclistConditionHandler::Reset() {
    Race& race = cyclist.Race;
    VirtualEnergy = cyclist.Start.Energy;
    if (cyclist.IsPlayerCyclist) {
        const PlayerRaceEffects& effects = race.Setup.Effects;
        VirtualEnergy += race.Constants.WeatherImpactOnEnergy;
        VirtualEnergy *= 1 + effects.StaminaOfSpeciality[std::size_t(cyclist.Type())];
        const auto& team = cyclist.Team.Cyclists;
        if (std::ranges::any_of(team, [](const Cyclist* other) {
                return other->Type() == CyclistType::THE_LEAD_OUT_MAN;
            }))
            VirtualEnergy *= 1 + effects.StaminaWithLeadOutMan;
    }
    if (race.Setup.IsTutorial())
        VirtualEnergy = Globals::CYCLIST_MAX_ENERGY;
    else if (race.Setup.IsPlayingShortGameplayMode())
        VirtualEnergy = race.Random.Between(race.Setup.LeastEnergyInShortRace, 0.35f) *
                        Globals::CYCLIST_MAX_ENERGY;
}

void CyclistConditionHandler::Update(float seconds) {
    UpdateDrinkingAndEating();
    UpdateHeartbeatAndEnergyConsumption(seconds);
}

// Computer teams that wait for the final sprint get something to eat on the way, once.
void CyclistConditionHandler::UpdateDrinkingAndEating() {
    if (refilledEnergyAlready || VirtualEnergy >= REFILL_BELOW || cyclist.IsPlayerCyclist ||
        cyclist.Race.Setup.IsPlayingShortGameplayMode())
        return;
    const Cyclist* executor = cyclist.Team.StrategyExecutor();
    const CyclistAIObjectiveStaticData* objective =
        executor ? executor->ExecutorStrategy()->Aims.Objective : nullptr;
    if (objective && AIManager::TypeOf(*objective) == CyclistAIObjectiveType::WIN_BY_FINAL_SPRINT) {
        VirtualEnergy += Globals::CYCLIST_SUPPLIES_ENERGY_REFILL;
        refilledEnergyAlready = true;
    }
}

// A good rider spends less and recovers more.
void CyclistConditionHandler::UpdateHeartbeatAndEnergyConsumption(float seconds) {
    const Race& race = cyclist.Race;
    float factor = cyclist.SkillEnergyFactor();
    if (cyclist.IsPlayerCyclist) {
        const PlayerRaceEffects& effects = race.Setup.Effects;
        factor /= SavedByUpgrade(effects, cyclist.Action());
        if (ActionSets::SPRINTS.Has(cyclist.Action()) && !cyclist.IsGoingUpHill()) {
            secondsOfSprints += seconds;
            factor *= 1 + (LongSprintCost() - 1) * secondsOfSprints / LONG_SPRINT;
        }
        if (effects.PlayerTeamCompatibilityEnergyBoost > 0)
            factor /= effects.PlayerTeamCompatibilityEnergyBoost;
    }
    factor = std::max(factor, 0.05f) * race.Constants.GenericEnergyModifier;

    const bool isShort = race.Setup.IsPlayingShortGameplayMode();
    const Group& group = *cyclist.Group();
    const bool inPeloton = group.Type == GroupType::PELOTON;
    float rate;
    if (inPeloton && !isShort && cyclist.Position().x <= group.GroupBegining()) {
        rate = std::min(
            0.0f,
            -2 * race.Constants.EnergyRegeneration[std::size_t(cyclist.GetCurrentRoadType())]);
    } else {
        rate = (cyclist.ForceCurrentlyBeingApplied() - FORCE_FOR_FREE) * 1.5f;
        if (cyclist.Action() == CyclistActionType::RECOVER_AWAIT_NEXT_GROUP)
            rate = std::max(0.0f, rate);
    }

    const float amount = seconds * rate * 0.5f;
    float cost = amount > 0 ? factor * amount : amount / factor;
    const float force = cyclist.ForceCurrentlyBeingAppliedPercent();
    if (cost > 0 && force > 0.7f && !inPeloton && cyclist.Type() == CyclistType::CLIMBER &&
        cyclist.GetCurrentRoadType() == MapRoadType::FLAT)
        cost += cost * force; // he is not made for it
    if (cost < 0) {
        cost *= 0.5f;
    } else {
        if (!isShort && cyclist.StateHandler.IsInEscapeCreatingAction())
            cost *= 0.65f;
        if (cyclist.Team.ShouldUseLessEnergyBecauseScenario())
            cost *= 0.75f;
        if (cyclist.IsPlayerCyclist &&
            race.Boosters.IsOngoing(BoosterType::BOOSTER_TYPE_6_TESSARO_SPIN) &&
            cyclist.IsGoingUpHill() && !cyclist.IsNotInMainPlayerGroup())
            cost = 0;
    }
    VirtualEnergy = std::max(0.0f, VirtualEnergy - cost);
}

float CyclistConditionHandler::LongSprintCost() const {
    const RaceSetup& setup = cyclist.Race.Setup;
    if (!cyclist.IsPlayerCyclist || setup.IsPlayingShortGameplayMode())
        return 1;
    return 1 + setup.Effects.LongSprintCost * ShareOfSprintCost(cyclist.SkillSpeedFactor());
}

void CyclistConditionHandler::GiveSupplies() {
    const float modifier = cyclist.IsPlayerCyclist ? cyclist.Race.Setup.Effects.SuppliesEnergy : 1;
    VirtualEnergy += modifier * Globals::CYCLIST_SUPPLIES_ENERGY_REFILL;
}

} // namespace Kwy
