#include "race/ai/PossibleActions.h"

#include "data/CyclistActions.h"
#include "data/RankingRules.h"
#include "race/ai/OffensiveStates.h"
#include "race/engine/Cyclist.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

using enum CyclistActionType;

// In the scripted races, except for the second one, only the leader may sprint.
static bool IsOnlyLeaderAllowedToSprint(const RaceSetup& setup) {
    const bool teachesSprint = setup.Tutorial == 2 || setup.Tutorial == 5;
    return !setup.IsPlayingShortGameplayMode() && !teachesSprint &&
           (setup.IsTutorial() || setup.OutgameTutorial > 0);
}

bool CanCyclistSprint(const Cyclist& cyclist) {
    const RaceSetup& setup = cyclist.Race.Setup;
    if (IsOnlyLeaderAllowedToSprint(setup))
        return cyclist.IsLeader();
    if (ActionSets::SPRINTS.Has(cyclist.Action()))
        return false;
    if (setup.IsPlayingShortGameplayMode())
        return true;
    const Gate* gate = FindGateAhead(cyclist);
    return gate && gate->Data->StaticData->TilePosition - cyclist.GetCurrentTile() <=
                       setup.Effects.TilesBeforeWhereSprintWithTeammatePossible;
}

bool CanCyclistEscape(const Cyclist& cyclist) {
    return cyclist.Group()->CyclistsCount() >= 2 && cyclist.Action() != OFFENSIVE_TRY_ESCAPE;
}

static bool IsInBreakaway(const Cyclist& cyclist) {
    const GroupType type = cyclist.Group()->Type;
    return type == GroupType::FOLLOWERS || type == GroupType::ECHAPE;
}

bool CanCyclistAwait(const Cyclist& cyclist) {
    return IsInBreakaway(cyclist) && cyclist.Action() != RECOVER_AWAIT_NEXT_GROUP;
}

static bool CanBringSupplies(const Cyclist& cyclist) {
    const Race& race = cyclist.Race;
    const CyclistActionType current = cyclist.Action();
    const float begins =
        race.Map.LengthInSceneValue * race.Setup.Effects.ActionUpgrade_BringSuppliesAvailableAfter;
    const bool isResting = cyclist.Group()->Type == GroupType::PELOTON ||
                           current == RECOVER_AWAIT_NEXT_GROUP || current == GROUP_SLIPSTREAM;
    return !race.PlayerUsedBringSupplies && cyclist.Position().x > begins && isResting &&
           current != OFFENSIVE_GIVE_ALL_YOU_HAVE && !cyclist.IsInFrontOfMainPlayerGroup();
}

static bool DoesAnyone(const Team& team, ActionSet actions) {
    return std::ranges::any_of(team.Cyclists, [actions](const Cyclist* rider) {
        return !rider->Finished && actions.Has(rider->Action());
    });
}

std::vector<CyclistActionType> GetPossibleActions(Cyclist& cyclist) {
    const Race& race = cyclist.Race;
    const PlayerRaceEffects& effects = race.Setup.Effects;
    const CyclistActionType current = cyclist.Action();
    if (current == RECOVER_BRING_SUPPLIES)
        return {};
    const bool shortMode = race.Setup.IsPlayingShortGameplayMode();
    const bool followed = race.CameraFollowedCyclist == &cyclist;
    const bool inMainGroup = !cyclist.IsNotInMainPlayerGroup();
    const bool inPeloton = cyclist.Group()->Type == GroupType::PELOTON;
    const MapRoadType road = cyclist.GetCurrentAverageRoadType();
    const bool uphill = road == MapRoadType::HARD_ASC || road == MapRoadType::LIGHT_ASC;
    const bool downhill = road == MapRoadType::HARD_DESC || road == MapRoadType::LIGHT_DESC;

    std::vector<CyclistActionType> actions; // in the order of their cards
    const auto offer = [&](CyclistActionType action, bool allowed) {
        if (allowed && action != current && !cyclist.StateHandler.IsDoingCorrelatedAction(action) &&
            CyclistState::IsPossible(cyclist, action))
            actions.push_back(action);
    };
    offer(OFFENSIVE_ESCAPE_FROM_PELOTON,
          !shortMode && inPeloton && !DoesAnyone(cyclist.Team, {OFFENSIVE_ESCAPE_FROM_PELOTON}));
    offer(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
          !shortMode && inPeloton && !followed &&
              (!uphill || effects.ActionUpgrade_CatchEscapePossibleUphill) &&
              CyclistStateOffensiveSlowDownGroupAhead(cyclist).IsWorthTheWay());
    offer(RECOVER_BRING_SUPPLIES, !shortMode && !followed && CanBringSupplies(cyclist));
    offer(SPRINTING_SPRINT_BEHIND_SOMEONE, CanCyclistSprint(cyclist));
    offer(GROUP_MAKE_A_PACELINE, !shortMode && !inPeloton && followed && inMainGroup);
    // While all ride together it costs more than it saves, and where the team pulls or takes turns
    // the leader would lose his helpers.
    offer(GROUP_SLIPSTREAM, !inPeloton && inMainGroup &&
                                !DoesAnyone(cyclist.Team, ActionSets::TEAM) &&
                                !DoesAnyone(cyclist.Team, {GROUP_MAKE_A_PACELINE}) &&
                                current != RECOVER_AWAIT_NEXT_GROUP &&
                                (!uphill || effects.ActionUpgrade_SlipstreamPossibleUphill) &&
                                (!downhill || effects.ActionUpgrade_SlipstreamPossibleDownhill));
    offer(RECOVER_AWAIT_NEXT_GROUP,
          !shortMode && inMainGroup &&
              (IsInBreakaway(cyclist) || (inPeloton && cyclist.StateHandler.IsOffensive())));
    offer(SPRINTING_ATTACK_WITH_TRAIN,
          followed && (shortMode || (!inPeloton && current == GROUP_MAKE_A_PACELINE)));
    return actions;
}

bool CanActionBeImpossibleSoon(const Cyclist& leader, CyclistActionType action) {
    const Race& race = leader.Race;
    if (race.Setup.IsPlayingShortGameplayMode())
        return false;
    const float front = race.Peloton->GroupBegining();
    const float x = leader.Position().x;
    const auto nobody = [&leader](const std::vector<Cyclist*>& riders, auto test) {
        return std::ranges::none_of(
            riders, [&](const Cyclist* other) { return other != &leader && test(*other); });
    };
    const auto canHelp = [x](const Cyclist& other) {
        return other.VirtualEnergy() > 500 &&
               std::abs(other.Position().x - x) < 0.5f * Globals::GROUPS_MERGING_GAP;
    };
    constexpr ActionSet FOR_TEAMMATES = {GROUP_TRY_TO_GO_TO_LEADER, OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
                                         RECOVER_BRING_SUPPLIES};
    if (FOR_TEAMMATES.Has(action))
        return nobody(leader.Team.Cyclists,
                      [](const Cyclist& other) { return other.VirtualEnergy() > 700; });
    if (leader.VirtualEnergy() < 500)
        return true;
    const bool isAboutToBeCaught =
        leader.Group()->GroupEnding() - front < 1.5f * Globals::GROUPS_MERGING_GAP;
    switch (action) {
    case GROUP_MATCH_PACE:
    case GROUP_REACH_FRONT:
        return x > front;
    case GROUP_SLIPSTREAM:
        return isAboutToBeCaught || nobody(leader.Group()->Cyclists, canHelp);
    case GROUP_MAKE_A_PACELINE:
    case SPRINTING_ATTACK_WITH_TRAIN:
        return isAboutToBeCaught || nobody(leader.Team.Cyclists, canHelp);
    case OFFENSIVE_ESCAPE_FROM_PELOTON:
        return nobody(leader.Team.Cyclists, canHelp);
    case SPRINTING_SPRINT_BEHIND_SOMEONE:
    case OFFENSIVE_GIVE_ALL_YOU_HAVE:
        return leader.Standings.IsApproachingAGateAndReallyClose();
    default:
        return false;
    }
}

} // namespace Kwy
