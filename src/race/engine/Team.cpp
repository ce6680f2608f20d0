#include "race/engine/Team.h"

#include "data/CyclistActions.h"
#include "race/engine/Race.h"

#include <algorithm>
#include <utility>

namespace Kwy {

namespace {

constexpr float ENOUGH_TO_SLOW_DOWN = 800; // energy

// Whom a team can spare best to slow down a group ahead: by the order of kinds, and within a kind
// mostly who is ahead.
float SlowDownPriority(const Cyclist& cyclist, EtapeSubType stage) {
    using enum CyclistType;
    constexpr CyclistType ON_MOUNTAINS[] = {CLIMBER, BAROUDEUR, ROULEUR, SPRINTER};
    constexpr CyclistType ON_HILLS[] = {ROULEUR, BAROUDEUR, SPRINTER, CLIMBER};
    constexpr CyclistType ELSEWHERE[] = {BAROUDEUR, ROULEUR, SPRINTER, CLIMBER};
    const auto& kinds = stage == EtapeSubType::NORMAL_MOUNTAIN ? ON_MOUNTAINS
                        : stage == EtapeSubType::NORMAL_BUMPY  ? ON_HILLS
                                                               : ELSEWHERE;
    const float x = cyclist.Position().x;
    if (cyclist.Type() == kinds[0])
        return 1000000;
    float advantage = 100000;
    for (int i = 1; i < 4; ++i, advantage /= 10)
        if (cyclist.Type() == kinds[i])
            return advantage + x;
    return x;
}

// The first one of those with the highest value.
template <typename Value>
Cyclist* Best(const std::vector<Cyclist*>& cyclists, Value value) {
    const auto best = std::ranges::max_element(
        cyclists, [&](const Cyclist* a, const Cyclist* b) { return value(*a) < value(*b); });
    return best == cyclists.end() ? nullptr : *best;
}

} // namespace

void Team::AddCyclist(Cyclist& cyclist) {
    Cyclists.push_back(&cyclist);
    if (cyclist.IsLeader())
        Leader = &cyclist;
}

Cyclist* Team::StrategyExecutor() const {
    return executorStrategy ? &executorStrategy->GetCyclist() : nullptr;
}

bool Team::ShouldUseLessEnergyBecauseScenario() const {
    return executorStrategy && executorStrategy->IsEscapeScenario();
}

void Team::Update() {
    if (strategyRevalidated)
        return;
    strategyRevalidated = true;
    RevalidateStrategy();
}

void Team::RevalidateStrategy() {
    const CyclistAIObjectiveStaticData* objective = AIManager::SelectObjectiveForTeam(Race, *this);
    if (!objective)
        return;
    if (executorStrategy && executorStrategy->Aims.Objective == objective &&
        StrategyExecutor() == Leader)
        return;
    AssignStrategiesToTheTeamMembers(Leader, objective);
}

void Team::AssignStrategiesToTheTeamMembers(Cyclist* executor,
                                            const CyclistAIObjectiveStaticData* objective) {
    StrategyAims aims{objective};
    if (executor) {
        aims.Poi = AIManager::GetPointOfInterest(objective, *executor);
        aims.Rival = AIManager::GetRival(objective, *executor);
    }
    for (Cyclist* cyclist : Cyclists)
        cyclist->AssignStrategyHandler(cyclist == executor, aims);
}

void Team::ActionChosenByPlayer(CyclistActionType action, Cyclist& cyclist,
                                CyclistState::Request request) {
    if (!cyclist.IsPlayerCyclist)
        return;
    if (request.isForSingleCyclistOnly) {
        GiveToOneRider(action, cyclist, request);
        return;
    }

    // The player taps a card that is up because somebody can play it, so it goes to one who can.
    std::vector<Cyclist*> others = Cyclists;
    std::erase_if(others, [&](Cyclist* other) {
        return request.forScenario
                   ? other == &cyclist
                   : other == Leader ||
                         other->Action() == CyclistActionType::RECOVER_BRING_SUPPLIES ||
                         !CyclistState::IsPossible(*other, action);
    });
    const auto place = [](const Cyclist& other) { return other.Position().x; };
    const auto isFresh = [](const Cyclist& other) {
        return other.VirtualEnergy() > ENOUGH_TO_SLOW_DOWN;
    };
    Cyclist* chosen = nullptr;
    request.checkIfWholeTeamShouldDo = false;
    switch (action) {
    case CyclistActionType::GROUP_TRY_TO_GO_TO_LEADER:
        for (Cyclist* other : others)
            if (other->IsNotInMainPlayerGroup())
                CyclistState::MakeAction(*other, action, request);
        return;
    case CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD:
        chosen = Best(others, [&](const Cyclist& other) {
            return std::pair(isFresh(other), SlowDownPriority(other, Race.Map.StaticData->SubType));
        });
        // The player may spend what a tired rider has left; his autoplay does not.
        if (chosen && request.forScenario && !isFresh(*chosen))
            return;
        break;
    case CyclistActionType::OFFENSIVE_TRY_ESCAPE:
    case CyclistActionType::OFFENSIVE_FOLLOW_ESCAPE:
        chosen = Best(others, place);
        break;
    case CyclistActionType::RECOVER_BRING_SUPPLIES:
        chosen = Best(others, [&](const Cyclist& other) { return -place(other); });
        break;
    default:
        chosen = &cyclist;
        request.checkIfWholeTeamShouldDo = &cyclist == Leader;
    }
    if (chosen)
        CyclistState::MakeAction(*chosen, action, request);
}

// Only some actions make sense for a rider on his own.
void Team::GiveToOneRider(CyclistActionType action, Cyclist& cyclist,
                          CyclistState::Request request) {
    request.checkIfWholeTeamShouldDo = false;
    const CyclistActionType current = cyclist.Action();
    switch (action) {
    case CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE:
        if (current == action || current == CyclistActionType::OFFENSIVE_GIVE_ALL_YOU_HAVE)
            return;
        break;
    case CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON:
        action = CyclistActionType::OFFENSIVE_TRY_ESCAPE;
        break;
    case CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD:
    case CyclistActionType::RECOVER_AWAIT_NEXT_GROUP:
    case CyclistActionType::RECOVER_BRING_SUPPLIES:
        break;
    default:
        return;
    }
    CyclistState::MakeAction(cyclist, action, request);
}

// Riders kept off the road come in behind the first three of their team, by the same distances.
void Team::CalculateValuesForInactives() {
    if (InactiveCyclists.size() < 2 || Cyclists.empty())
        return;
    std::vector<float> times;
    for (const Cyclist* cyclist : Cyclists)
        times.push_back(cyclist->VirtualTime());
    std::ranges::sort(times);
    times.resize(3, times.back());
    InactiveCyclists[0]->Standings.VirtualTime = times[2] + (times[2] - times[0]);
    InactiveCyclists[1]->Standings.VirtualTime = times[2] + (times[2] - times[1]);
}

float Team::TotalVirtualTime() {
    CalculateValuesForInactives();
    float time = 0;
    for (const std::vector<Cyclist*>* riders : {&Cyclists, &InactiveCyclists})
        for (const Cyclist* cyclist : *riders)
            time += cyclist->VirtualTime();
    return time;
}

} // namespace Kwy
