#include "race/engine/Cyclist.h"

#include "data/SkillRules.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

namespace Kwy {

namespace {

// The energy that an action needs at least.
constexpr float TIRED =
    Globals::CYCLIST_MIN_ENERGY_TO_MAKE_ACTIONS_NORMALIZED * Globals::CYCLIST_MAX_ENERGY;
constexpr float SECONDS_IN_SMALL_GROUP = 5; // after which it gets hard

} // namespace

Cyclist::Cyclist(Kwy::Team& team, const StartingRider& start, int assignedId, bool isFake)
    : Race(team.Race), Team(team), Start(start), AssignedId(assignedId),
      IsPlayerCyclist(team.IsPlayerTeam()), IsFake(isFake), StateHandler(*this), Standings(*this),
      physics(*this), condition(*this) {
    condition.VirtualEnergy = start.Energy;
}

const Cyclist::SkillFactors& Cyclist::CurrentSkill() const {
    const bool isFlat = GetCurrentRoadType() == MapRoadType::FLAT;
    return skills[std::size_t(SkillSetOfAction(Action()))][isFlat ? 0 : 1];
}

// A rival rides with the skills of his kind, as strong as the stage asks; the best team a little
// stronger than the others.
void Cyclist::SetupDifficulty() {
    SkillSets sets = Start.Skills;
    const CyclistStaticData* rival =
        IsPlayerCyclist ? nullptr : FindRiderTemplate(Race.Setup, Type());
    if (rival) {
        sets = *rival;
        const float asked = Race.Setup.Etape->GetRecommendedGearscore(Race.Setup.Season) *
                            Race.Setup.Tables.RecommendedGearscoreForOpponents;
        const float factor = (asked - asked * Race.GetTeamDifficultyLoweringMultiplier(Team)) /
                             rival->GetCyclistBaseOverallValue();
        if (factor > 0) // a stage without a recommended value asks for nothing
            CareerDifficultyMultiplier = factor;
    }
    const float highest = Race.Constants.MaxCyclistSkillRating;
    for (std::size_t skill = 0; skill < SKILL_SETS; ++skill) {
        const CyclistSkillsSetStaticData& set = *sets.All()[skill];
        const float effects[] = {set.FlatMainEffect, set.MountainMainEffect};
        for (std::size_t road = 0; road < 2; ++road)
            skills[skill][road] = {
                Kwy::SkillSpeedFactor(effects[road], highest, CareerDifficultyMultiplier),
                Kwy::SkillEnergyFactor(effects[road], highest, CareerDifficultyMultiplier)};
    }
}

void Cyclist::Setup() {
    SetupDifficulty();
    AssignStrategyHandler(false, {});
    Reset();
}

void Cyclist::Reset() {
    physics.Reset();
    StateHandler.Reset();
    Standings.Reset();
    condition.Reset();
    strategy->Reset();
    Finished = false;
}

void Cyclist::UpdateCyclist(float seconds) {
    if (Finished) {
        physics.UpdateWhenFinished(seconds);
        return;
    }
    physics.Update(seconds);
    StateHandler.Update(seconds);
    Standings.Update();
    condition.Update(seconds);
    strategy->Update(seconds);
}

void Cyclist::LateUpdateCyclist() {
    if (!Finished)
        physics.LateUpdate();
}

bool Cyclist::IsGoingUpHill() const {
    switch (GetCurrentRoadType()) {
    case MapRoadType::LIGHT_ASC:
    case MapRoadType::HARD_ASC:
        return true;
    default:
        return false;
    }
}

bool Cyclist::IsGoingDownHill() const {
    switch (GetCurrentRoadType()) {
    case MapRoadType::LIGHT_DESC:
    case MapRoadType::HARD_DESC:
        return true;
    default:
        return false;
    }
}

bool Cyclist::IsOnScreen() const {
    return std::abs(Position().x - Race.ViewCentre()) < Race::HALF_VIEW;
}

bool Cyclist::IsNotInMainPlayerGroup() const {
    return !IsPlayerCyclist || !Race.IsInSightOfFollowed(*this);
}

bool Cyclist::IsBehindMainPlayerGroup() const {
    return IsNotInMainPlayerGroup() && Position().x < Race.CameraFollowedCyclist->Position().x;
}

bool Cyclist::IsInFrontOfMainPlayerGroup() const {
    return IsNotInMainPlayerGroup() && Position().x > Race.CameraFollowedCyclist->Position().x;
}

bool Cyclist::ShouldBeHarderToRide() const {
    return StateHandler.BeingInSmallGroupTimerAfterActionChange > SECONDS_IN_SMALL_GROUP;
}

// Only the strongest computer teams follow the scenario of a race. The others have plans of their
// own, but none in a big escape.
ScenarioType Cyclist::ScenarioOfTeam() const {
    const int strength = Team.StrengthIndex;
    const auto leads = [&](int teams) { return strength >= 0 && strength < teams; };
    switch (Race.ScenarioType) {
    case ScenarioType::FLAT_ESCAPE:
    case ScenarioType::MOUNTAIN_ESCAPE:
        return leads(1) ? Race.ScenarioType : ScenarioType::DEFAULT_AI;
    case ScenarioType::FLAT_PELOTON_SPEED_UP:
        return strength < 4 ? Race.ScenarioType : ScenarioType::DEFAULT_AI;
    case ScenarioType::MOUNTAIN_BIG_ESCAPE:
        return strength < 4 ? Race.ScenarioType : ScenarioType::NONE;
    default:
        return ScenarioType::DEFAULT_AI;
    }
}

StrategyType Cyclist::StrategyFor(bool shouldBeExecutor, const StrategyAims& aims) const {
    const ScenarioType scenario = ScenarioOfTeam();
    if (shouldBeExecutor) {
        if (IsPlayerCyclist)
            return StrategyType::AUTOPLAY;
        switch (scenario) {
        case ScenarioType::NONE:
            return StrategyType::NONE;
        case ScenarioType::FLAT_ESCAPE:
        case ScenarioType::MOUNTAIN_ESCAPE:
            return StrategyType::SCENARIO_ESCAPE;
        case ScenarioType::FLAT_PELOTON_SPEED_UP:
            return StrategyType::SCENARIO_PELOTON_SPEED_UP;
        case ScenarioType::MOUNTAIN_BIG_ESCAPE:
            return StrategyType::SCENARIO_BIG_ESCAPE;
        default:
            return StrategyType::EXECUTOR;
        }
    }
    if (!aims.Objective || IsPlayerCyclist || scenario != ScenarioType::DEFAULT_AI)
        return StrategyType::TEAMMATE;
    switch (AIManager::TypeOf(*aims.Objective)) {
    case CyclistAIObjectiveType::WIN_BY_FINAL_SPRINT:
        return StrategyType::TEAMMATE_WIN_BY_FINAL_SPRINT;
    case CyclistAIObjectiveType::WIN_BY_ESCAPE:
        return StrategyType::TEAMMATE_WIN_BY_ESCAPE;
    default:
        return StrategyType::TEAMMATE_FOCUS_ON_POINTS;
    }
}

// In a scripted race nobody has a plan.
void Cyclist::AssignStrategyHandler(bool shouldBeExecutor, StrategyAims aims) {
    if (Race.Setup.IsTutorial()) {
        if (!strategy)
            strategy = MakeStrategyHandler(StrategyType::NONE, *this, {});
        return;
    }
    const StrategyType type = StrategyFor(shouldBeExecutor, aims);
    const bool hasAims = aims.Objective != nullptr;
    if (type == StrategyType::NONE)
        aims = {};
    else if (type == StrategyType::TEAMMATE)
        aims.Objective = nullptr;
    strategy = MakeStrategyHandler(type, *this, aims);
    strategy->Setup();
    if (shouldBeExecutor)
        Team.AssignStrategyExecutorHandler(strategy.get());
    if (hasAims)
        strategy->RevalidateAction(false);
}

bool Cyclist::EnoughEnergyForAction(CyclistActionType action) const {
    return action == CyclistActionType::RECOVER_TRY_TO_FINISH_THE_STAGE || VirtualEnergy() > TIRED;
}

} // namespace Kwy
