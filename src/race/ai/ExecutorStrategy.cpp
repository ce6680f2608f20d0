#include "race/ai/ExecutorStrategy.h"

#include "data/CyclistActions.h"
#include "data/RankingRules.h"
#include "race/ai/Objectives.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <array>

namespace Kwy {

using enum CyclistActionType;

// The facts, in the order in which networks know them.
enum Fact {
    STAGE_SECTION,
    ENERGY,
    CYCLIST_POSITION_REGARDING_GROUPS,
    EVERYONE_DOING_SLIPSTREAMING,
    DISTANCE_TO_GROUP_FIRST,
    DISTANCE_TO_GROUP_BACK,
    DISTANCE_TO_GROUP_PELOTON,
    TEAMMATES_CAN_HELP,
    GATE_OR_FINISH_IS_IN_ATTACK_RANGE,
    GATE_OR_FINISH_IS_FINISH,
    GATE_OR_FINISH_DISTANCE,
    GATE_OR_FINISH_INTEREST_LEVEL,
    RIVAL_IS_ATTACKING,
    RIVAL_DISTANCE,
    RIVAL_CURRENT_ACTION,
    RIVAL_CURRENT_TRADEOFF
};

constexpr float FAR_TILES = 300;
constexpr float SHORT_ROAD = 2; // how far each tile of it counts

CyclistActionType CyclistExecutorStrategyHandler::GetActionFromOutputIndex(int outputIndex) {
    constexpr CyclistActionType ACTIONS[AI_NN_OUTPUT_COUNT] = {RECOVER_TRY_TO_FINISH_THE_STAGE,
                                                               RECOVER_AWAIT_NEXT_GROUP,
                                                               GROUP_MATCH_PACE,
                                                               GROUP_REACH_FRONT,
                                                               GROUP_SHARE_EFFORT,
                                                               GROUP_SLIPSTREAM,
                                                               SPRINTING_CREATE_TRAIN,
                                                               SPRINTING_ATTACK_WITH_TRAIN,
                                                               SPRINTING_SPRINT_BEHIND_SOMEONE,
                                                               OFFENSIVE_FOLLOW_ESCAPE,
                                                               OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM,
                                                               OFFENSIVE_TRY_ESCAPE,
                                                               OFFENSIVE_GIVE_ALL_YOU_HAVE};
    return outputIndex >= 0 && outputIndex < AI_NN_OUTPUT_COUNT ? ACTIONS[outputIndex]
                                                                : RECOVER_TRY_TO_FINISH_THE_STAGE;
}

void CyclistExecutorStrategyHandler::TakeAction(bool actionFinished) {
    if (!Aims.Objective || !Aims.Objective->NeuralNetwork)
        return;
    CyclistActionType action = DrawAction();
    const bool isFree = cyclist.StateHandler.IsDoingInfiniteAction();
    if (!actionFinished && !isFree && action != OFFENSIVE_GIVE_ALL_YOU_HAVE)
        return; // he finishes what he has begun
    if (isFree && ShouldLeadChase())
        action = OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM;
    CyclistState::MakeAction(cyclist, action, {.showNotifications = true});
}

CyclistActionType CyclistExecutorStrategyHandler::DrawAction() const {
    const BasicNetworkContainer& network = *Aims.Objective->NeuralNetwork;
    std::array<double, AI_NN_INPUT_COUNT> inputs{}; // those that the network knows, without gaps
    std::size_t used = 0;
    for (int i = 0; i < AI_NN_INPUT_COUNT; ++i)
        if (network.InputsList[std::size_t(i)])
            inputs[used++] = GetInputValue(i);
    const auto outputs = network.BasicNetwork.Compute(inputs);

    double sum = 0;
    for (double output : outputs)
        sum += output;
    if (sum <= 0.1)
        return RECOVER_TRY_TO_FINISH_THE_STAGE;
    const double drawn = cyclist.Race.Random.Share() * sum;
    double total = 0;
    for (int i = 0; i < AI_NN_OUTPUT_COUNT; ++i) {
        total += outputs[std::size_t(i)];
        if (total >= drawn)
            return GetActionFromOutputIndex(i);
    }
    return RECOVER_TRY_TO_FINISH_THE_STAGE;
}

// Three of the player's riders ahead are too many to let go: one team hunts them down.
bool CyclistExecutorStrategyHandler::ShouldLeadChase() const {
    const Race& race = cyclist.Race;
    if (race.Map.StaticData->SubType == EtapeSubType::NORMAL_MOUNTAIN ||
        cyclist.Group()->Type != GroupType::PELOTON)
        return false;
    const auto isAhead = [](const Cyclist* player) {
        const GroupType type = player->Group()->Type;
        return type == GroupType::FOLLOWERS || type == GroupType::ECHAPE;
    };
    const auto& riders = race.Peloton->Cyclists;
    return std::ranges::count_if(race.PlayerCyclists, isAhead) >= 3 &&
           std::ranges::none_of(riders, [](const Cyclist* other) {
               return other->Action() == OFFENSIVE_FOLLOW_ESCAPE_WITH_TEAM;
           });
}

// What a rival is up to: 0 all out, 1 resting.
static float RivalActionValue(CyclistActionType action) {
    constexpr ActionSet RIDES_ALONG = {GROUP_MATCH_PACE, GROUP_SLIPSTREAM};
    constexpr ActionSet ATTACKS_ALONE = {SPRINTING_SPRINT_BEHIND_SOMEONE,
                                         OFFENSIVE_GIVE_ALL_YOU_HAVE, OFFENSIVE_TRY_ESCAPE};
    constexpr ActionSet ATTACKS = {SPRINTING_ATTACK_WITH_TRAIN,
                                   SPRINTING_ATTACK_WITH_TRAIN_HELPER,
                                   SPRINTING_SPRINT_FOR_SOMEONE,
                                   OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
                                   OFFENSIVE_FOLLOW_ESCAPE,
                                   OFFENSIVE_ESCAPE_FROM_PELOTON,
                                   OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER};
    return action >= RECOVER_AWAIT_NEXT_GROUP ? 1
           : RIDES_ALONG.Has(action)          ? 0.75f
           : ATTACKS_ALONE.Has(action)        ? 0
           : ATTACKS.Has(action)              ? 0.25f
                                              : 0.5f;
}

float CyclistExecutorStrategyHandler::GetInputValue(int index) const {
    const Gate* poi = Aims.Poi;
    const Cyclist* rival = Aims.Rival;
    const Group* group = cyclist.Group();
    const float x = cyclist.Position().x;
    switch (Fact(index)) {
    case STAGE_SECTION:
        return ShareOfStage();
    case ENERGY:
        return cyclist.VirtualEnergy() / Globals::CYCLIST_MAX_ENERGY;
    case CYCLIST_POSITION_REGARDING_GROUPS:
        return PositionRegardingGroups();
    case EVERYONE_DOING_SLIPSTREAMING:
        return IsAheadOfPeloton() && std::ranges::all_of(group->Cyclists, [&](const Cyclist* c) {
                   return c == &cyclist || c->Action() == GROUP_SLIPSTREAM;
               });
    case DISTANCE_TO_GROUP_FIRST:
        return DistanceToFirstGroup();
    case DISTANCE_TO_GROUP_BACK:
        return DistanceToGroupBehind();
    case DISTANCE_TO_GROUP_PELOTON:
        return DistanceToPeloton();
    case TEAMMATES_CAN_HELP:
        return std::ranges::any_of(cyclist.Team.Cyclists, [&](const Cyclist* other) {
            return other != &cyclist && other->Group() == group &&
                   other->VirtualEnergy() >= cyclist.VirtualEnergy() / 4;
        });
    case GATE_OR_FINISH_IS_IN_ATTACK_RANGE:
        return poi &&
               poi->Position.x - x < cyclist.Race.Map.GetTileDistance(
                                         Globals::MAXIMUM_DISTANCE_TO_GATE_OR_FINISH_LINE_IN_TILES);
    case GATE_OR_FINISH_IS_FINISH:
        return poi && poi->IsFinishingLine();
    case GATE_OR_FINISH_DISTANCE:
        return GateDistance();
    case GATE_OR_FINISH_INTEREST_LEVEL:
        return GateInterest();
    case RIVAL_IS_ATTACKING:
        return rival && rival->StateHandler.IsOffensive() &&
               (rival->Group() == group || rival->Position().x > x);
    case RIVAL_DISTANCE:
        return RivalDistance();
    case RIVAL_CURRENT_ACTION:
        return rival ? RivalActionValue(rival->Action()) : 1;
    case RIVAL_CURRENT_TRADEOFF:
        return 1;
    }
    return 0;
}

bool CyclistExecutorStrategyHandler::IsAheadOfPeloton() const {
    const GroupType type = cyclist.Group()->Type;
    return type == GroupType::FOLLOWERS || type == GroupType::ECHAPE;
}

float CyclistExecutorStrategyHandler::PositionRegardingGroups() const {
    const Group& group = *cyclist.Group();
    switch (group.Type) {
    case GroupType::ECHAPE:
        return group.CyclistsCount() == 1 ? 1 : 0.8f;
    case GroupType::FOLLOWERS:
        return 0.6f;
    case GroupType::PELOTON:
        return cyclist.Position().x > (group.GroupEnding() + group.GroupBegining()) / 2 ? 0.4f
                                                                                        : 0.2f;
    default:
        return 0;
    }
}

// Seconds between `ahead` and `behind` at the point that `place` has reached, as they will count at
// the finish.
static float Gap(const Group& ahead, const Group& behind, const Group& place) {
    const int tile = place.CurrentTileCalculatingIntermediateTimes();
    return (behind.GetIntermediateTime(tile) - ahead.GetIntermediateTime(tile)) * 0.2f;
}

float CyclistExecutorStrategyHandler::DistanceToFirstGroup() const {
    const Group& own = *cyclist.Group();
    const Group& first = *cyclist.Race.GroupManager.Groups.front();
    if (&own == &first)
        return 0;
    const float gap = Gap(first, own, own);
    return gap > 120 ? 1 : gap > 60 ? 0.75f : gap > 30 ? 0.5f : 0.25f;
}

float CyclistExecutorStrategyHandler::DistanceToGroupBehind() const {
    bool isBehind = false;
    for (const auto& group : cyclist.Race.GroupManager.Groups) {
        if (isBehind && (group->Type == GroupType::FOLLOWERS || group->Type == GroupType::ECHAPE)) {
            const float gap = Gap(*cyclist.Group(), *group, *group);
            return gap > 120 ? 0.75f : gap > 60 ? 0.5f : gap > 30 ? 0.25f : 0;
        }
        isBehind |= group.get() == cyclist.Group();
    }
    return 1;
}

float CyclistExecutorStrategyHandler::DistanceToPeloton() const {
    const Group &own = *cyclist.Group(), &peloton = *cyclist.Race.Peloton;
    if (&own == &peloton)
        return 0.25f;
    if (own.GroupBegining() < peloton.GroupBegining())
        return 0;
    const float lead = Gap(own, peloton, peloton);
    return lead > 60 ? 1 : lead > 30 ? 0.75f : 0.5f;
}

float CyclistExecutorStrategyHandler::GateDistance() const {
    if (!Aims.Poi)
        return 1;
    const float distance = Aims.Poi->Position.x - cyclist.Position().x;
    // On a short road all would attack at once, and the last one to sprint would always win.
    const float factor = cyclist.Race.Setup.IsPlayingShortGameplayMode() ? SHORT_ROAD : 1;
    return distance <= 0
               ? 0
               : std::min(factor * float(cyclist.Race.Map.GetRoadTile(distance)) / FAR_TILES, 1.0f);
}

float CyclistExecutorStrategyHandler::GateInterest() const {
    if (!Aims.Poi || !Aims.Objective)
        return 0;
    const CyclistAIObjectiveType type = Aims.Objective->Type;
    if (type == CyclistAIObjectiveType::WIN_BY_FINAL_SPRINT ||
        type == CyclistAIObjectiveType::WIN_BY_ESCAPE)
        return 1;
    return GetInterestLevelForGate(cyclist, ShouldBeInterestedByMountainGates()
                                                ? JerseyType::MOUNTAIN_RANKING_JERSEY
                                                : JerseyType::SPRINT_RANKING_JERSEY);
}

float CyclistExecutorStrategyHandler::GetInterestLevelForGate(const Cyclist& cyclist,
                                                              JerseyType ranking) {
    const Gate* poi = cyclist.ExecutorStrategy()->Aims.Poi;
    if (!poi || !poi->Data->IsValid())
        return 0;
    const RaceSetup& setup = cyclist.Race.Setup;
    const GatePointRules& rules = *setup.Tables.EtapeGateTypeStaticDataDictionary;
    const EtapeGateStaticData& gate = *poi->Data->StaticData;
    const int passed = int(poi->Data->Ranking.size());
    int points = 0;
    if (ranking == JerseyType::MOUNTAIN_RANKING_JERSEY)
        points = MountainPointForGate(gate, passed, rules, setup.CompetitionRawType);
    else if (ranking == JerseyType::SPRINT_RANKING_JERSEY)
        points = SprintPointForGate(*cyclist.Race.Map.StaticData, gate, passed, rules,
                                    setup.CompetitionRawType);
    return float(std::min(points, 1));
}

float CyclistExecutorStrategyHandler::RivalDistance() const {
    if (!Aims.Rival)
        return 0;
    const auto& groups = cyclist.Race.GroupManager.Groups;
    const auto place = [&groups](const Cyclist& rider) {
        return std::ranges::find_if(
                   groups, [&rider](const auto& group) { return group.get() == rider.Group(); }) -
               groups.begin();
    };
    const auto behind = place(*Aims.Rival) - place(cyclist);
    return behind < -1 ? 1 : behind == -1 ? 0.75f : behind == 0 ? 0.5f : behind == 1 ? 0.25f : 0;
}

} // namespace Kwy
