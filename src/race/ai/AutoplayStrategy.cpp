#include "race/ai/AutoplayStrategy.h"

#include "data/RankingRules.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

using enum CyclistActionType;

constexpr float ENERGY_FOR_TILE = 25;

void CyclistAutoplayStrategyHandler::RevalidateAction(bool actionFinished) {
    // The timer is not reset while autoplay is off, so that he acts at once when it is switched on.
    if (!cyclist.Race.AutoplayOn() || cyclist.Race.Setup.IsTutorial())
        return;
    actionRevalidationTimer = REVALIDATION_SECONDS;
    TakeAction(actionFinished);
}

void CyclistAutoplayStrategyHandler::TakeAction(bool actionFinished) {
    const EtapeObjectiveTierStaticData* tier = WhichObjectiveToFocusOn();
    const int tilesLeft = cyclist.Race.Map.LengthInTiles - cyclist.GetCurrentTile();
    // An exhausted rider comes in last, so he recovers until his energy will do for the rest. He
    // sprints for half of the way at most.
    const float forTile = ENERGY_FOR_TILE * (1 + cyclist.LongSprintCost()) / 2;
    if (cyclist.VirtualEnergy() < forTile * float(tilesLeft))
        Order(InTurn(GROUP_REACH_FRONT), cyclist);
    else if (tier && tier->MountainPointsToGather > 0)
        FocusOnPoints(tier->MountainPointsToGather, true);
    else if (tier && tier->SprintPointsToGather > 0)
        FocusOnPoints(tier->SprintPointsToGather, false);
    else
        FocusOnFinish();
}

// The next gate at which a star can be won that he does not have yet, else the finish.
const EtapeObjectiveTierStaticData* CyclistAutoplayStrategyHandler::WhichObjectiveToFocusOn() {
    Race& race = cyclist.Race;
    if (race.Setup.Objectives) {
        const auto& tiers = race.Map.StaticData->ObjectivesStaticData.Objectives;
        for (Gate& gate : race.Map.Gates) {
            if (gate.Data->StaticData->TilePosition <= cyclist.GetCurrentTile())
                continue;
            const bool mountain = gate.Data->StaticData->IsMountainGate();
            for (std::size_t i = 1; i < tiers.size(); ++i) {
                const EtapeObjectiveTierStaticData& tier = tiers[i];
                const int wanted =
                    mountain ? tier.MountainPointsToGather : tier.SprintPointsToGather;
                if (wanted <= 0 || race.Setup.StarsBefore[i])
                    continue;
                Aims.Poi = &gate;
                race.CurrentlyFoughtObjective =
                    mountain ? FoughtObjective::MOUNTAIN_POINTS : FoughtObjective::SPRINT_POINTS;
                return &tier;
            }
        }
    }
    Aims.Poi = race.Map.FinishingLine;
    race.CurrentlyFoughtObjective = FoughtObjective::FINISH;
    return nullptr;
}

float CyclistAutoplayStrategyHandler::ShareTo(float place) const {
    return (place - cyclist.Position().x) / cyclist.Race.Map.LengthInSceneValue;
}

void CyclistAutoplayStrategyHandler::FocusOnFinish() {
    const Race& race = cyclist.Race;
    const float finish = race.Map.FinishingLine->Position.x;
    if (ShareTo(finish) < 0.11f)
        Order(OFFENSIVE_GIVE_ALL_YOU_HAVE, cyclist);
    else if ((finish - FirstGroup().GroupBegining()) / race.Map.LengthInSceneValue < 0.1f)
        Order(SPRINTING_ATTACK_WITH_TRAIN, cyclist);
    else if (race.ScenarioType == ScenarioType::MOUNTAIN_BIG_ESCAPE)
        Order(RideInEscapeRace(GROUP_SHARE_EFFORT), cyclist);
    else
        Order(CatchFirstGroup().value_or(InTurn(GROUP_REACH_FRONT)), cyclist);
}

CyclistActionType CyclistAutoplayStrategyHandler::InTurn(CyclistActionType action) const {
    return cyclist.Action() == action ? GROUP_TRY_TO_GO_TO_LEADER : action;
}

// Joins the breakaway, and stays in it if it has enough riders. In a small one he waits for the
// peloton.
CyclistActionType
CyclistAutoplayStrategyHandler::RideInEscapeRace(CyclistActionType inEscape) const {
    const Group& group = *cyclist.Group();
    if (FirstGroup().Type == GroupType::PELOTON)
        return InTurn(GROUP_REACH_FRONT);
    if (group.Type != GroupType::ECHAPE)
        return SPRINTING_ATTACK_WITH_TRAIN;
    return InTurn(group.CyclistsCount() <= 5 ? RECOVER_AWAIT_NEXT_GROUP : inEscape);
}

std::optional<CyclistActionType> CyclistAutoplayStrategyHandler::CatchFirstGroup() const {
    const float gap = ShareTo(FirstGroup().GroupBegining());
    if (cyclist.Group() == &FirstGroup() || gap <= 0.01f)
        return std::nullopt;
    if (gap > 0.1f)
        return SPRINTING_ATTACK_WITH_TRAIN;
    const auto& team = cyclist.Team.Cyclists;
    const bool isBeingDone = std::ranges::any_of(team, [](const Cyclist* rider) {
        return rider->Action() == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD;
    });
    return isBeingDone ? cyclist.Action() : OFFENSIVE_SLOW_DOWN_GROUP_AHEAD;
}

int CalculateHowManyGatesNeededToGetPoints(bool mountain, int neededPoints,
                                           const RaceSetup& setup) {
    const GatePointRules& rules = *setup.Tables.EtapeGateTypeStaticDataDictionary;
    int gates = 0, points = 0;
    for (const GatePtr& gate : setup.Etape->EtapeGatesStaticData) {
        if (points >= neededPoints)
            break;
        if (mountain ? !gate->IsMountainGate() : !gate->IsSprintGate())
            continue;
        ++gates;
        for (int place = 1; place <= 5; ++place)
            points += mountain ? MountainPointForGate(*gate, place, rules, setup.CompetitionRawType)
                               : SprintPointForGate(*setup.Etape, *gate, place, rules,
                                                    setup.CompetitionRawType);
    }
    return gates;
}

void CyclistAutoplayStrategyHandler::FocusOnPoints(int targetPoints, bool mountain) {
    const Race& race = cyclist.Race;
    const Gate& finish = *race.Map.FinishingLine;
    const Gate& target = Aims.Poi && Aims.Poi->Data->IsValid() ? *Aims.Poi : finish;

    const int needed = CalculateHowManyGatesNeededToGetPoints(mountain, targetPoints, race.Setup);
    const auto isBehind = [this](const Gate* gate) {
        return gate->Position.x < cyclist.Position().x;
    };
    const auto& climbs = race.Map.MountainGates;
    const int passed =
        mountain ? int(std::ranges::count_if(climbs, isBehind)) : int(race.Map.SprintGates.size());
    // What he must keep for the gates after this one. Sprints need nothing kept, since a single one
    // can bring the points for any star.
    const float reserve = needed > 1 && passed < needed ? 1 - 1 / float(needed - passed) : 0;
    const bool isEscapeRace = race.ScenarioType == ScenarioType::MOUNTAIN_BIG_ESCAPE ||
                              (needed >= 2 && (race.ScenarioType == ScenarioType::FLAT_ESCAPE ||
                                               race.ScenarioType == ScenarioType::MOUNTAIN_ESCAPE));

    const float distance = ShareTo(target.Position.x);
    Orders orders;
    if (ShareTo(finish.Position.x) < 0.07f)
        orders.own = OFFENSIVE_GIVE_ALL_YOU_HAVE;
    else if (cyclist.VirtualEnergy() / Globals::CYCLIST_MAX_ENERGY < reserve)
        orders.own = GROUP_REACH_FRONT;
    else
        orders = distance < 0.1f ? AttackGate(distance) : RideTowardsGate(isEscapeRace);
    if (orders.own)
        Order(*orders.own, cyclist);
    if (orders.teammate)
        if (Cyclist* teammate = FindTeammateFor(*orders.teammate))
            Order(*orders.teammate, *teammate);
}

// How much of the team's strength a gate deserves.
static int GateWorth(const Gate* gate) {
    if (!gate || !gate->Data->IsValid())
        return 1;
    switch (gate->Data->StaticData->Type) {
    case EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT:
    case EtapeGateType::GATE_TYPE_MOUNTAIN_HC:
    case EtapeGateType::GATE_TYPE_MOUNTAIN_1:
    case EtapeGateType::GATE_TYPE_FINISH_LINE:
        return 5;
    case EtapeGateType::GATE_TYPE_MOUNTAIN_2:
        return 3;
    case EtapeGateType::GATE_TYPE_MOUNTAIN_3:
        return 2;
    default:
        return 1;
    }
}

CyclistAutoplayStrategyHandler::Orders
CyclistAutoplayStrategyHandler::AttackGate(float distance) const {
    const int worth = GateWorth(Aims.Poi);
    if (worth < 2)
        return {.teammate = OFFENSIVE_GIVE_ALL_YOU_HAVE};
    if (distance < 0.05f)
        return {OFFENSIVE_GIVE_ALL_YOU_HAVE, OFFENSIVE_GIVE_ALL_YOU_HAVE};
    if (worth >= 3)
        return {.own = SPRINTING_ATTACK_WITH_TRAIN};
    return {SPRINTING_SPRINT_BEHIND_SOMEONE, OFFENSIVE_GIVE_ALL_YOU_HAVE};
}

CyclistAutoplayStrategyHandler::Orders
CyclistAutoplayStrategyHandler::RideTowardsGate(bool isEscapeRace) const {
    const Race& race = cyclist.Race;
    const Group& group = *cyclist.Group();
    if (isEscapeRace) {
        Orders orders{.own = RideInEscapeRace(GROUP_SLIPSTREAM)};
        if (group.Type == GroupType::ECHAPE && group.CyclistsCount() > 5)
            orders.teammate = GROUP_SLIPSTREAM;
        return orders;
    }
    if (const auto chase = CatchFirstGroup())
        return {.own = chase};
    const bool isAhead = (group.Type == GroupType::FOLLOWERS || group.Type == GroupType::ECHAPE) &&
                         group.GroupBegining() > race.Peloton->GroupBegining();
    if (!isAhead)
        return {.own = InTurn(GROUP_REACH_FRONT)};
    const bool isLate = ShareTo(race.Map.FinishingLine->Position.x) < 0.2f;
    return {.own = InTurn(isLate ? GROUP_SLIPSTREAM : RECOVER_AWAIT_NEXT_GROUP)};
}

void CyclistAutoplayStrategyHandler::Order(CyclistActionType action, Cyclist& rider) {
    if (rider.Action() != action)
        cyclist.Team.ActionChosenByPlayer(action, rider,
                                          {.forScenario = true, .showNotifications = true});
}

// The foremost one who can; those whom the player's leader has left behind cannot help him.
Cyclist* CyclistAutoplayStrategyHandler::FindTeammateFor(CyclistActionType action) const {
    Cyclist* first = nullptr;
    for (Cyclist* rider : cyclist.Team.Cyclists) {
        const bool isLeftBehind =
            rider->Position().x < cyclist.Position().x && rider->IsNotInMainPlayerGroup();
        if (rider != &cyclist && rider->EnoughEnergyForAction(action) && !isLeftBehind &&
            (!first || rider->Position().x > first->Position().x))
            first = rider;
    }
    return first;
}

} // namespace Kwy
