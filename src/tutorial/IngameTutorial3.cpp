#include "base/Find.h"
#include "race/ai/RecoveryStates.h"
#include "race/engine/Race.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

#include <algorithm>

// The third race, with two sprints on the way: give one rider an order, fetch bottles, look at a
// rider, and let the team ride by itself.
namespace Kwy {

namespace {

constexpr float LEAST_ENERGY = 1500;

bool HaveBottlesBeenFetched(const Cyclist& carrier) {
    const auto* state =
        dynamic_cast<const CyclistStateRecoveryBringSupplies*>(carrier.State().get());
    return state && state->SuppliesFetched();
}

bool IsSprinting(const Cyclist* rider) {
    using enum CyclistActionType;
    return rider->Action() == SPRINTING_SPRINT_FOR_SOMEONE ||
           rider->Action() == SPRINTING_SPRINT_BEHIND_SOMEONE ||
           rider->Action() == OFFENSIVE_GIVE_ALL_YOU_HAVE;
}

bool IsAnyoneSprinting(const std::vector<Cyclist*>& riders) {
    return std::ranges::any_of(riders, IsSprinting);
}

} // namespace

void GameplayControllerHandlerTutorial::SetNextTutorialStepForIngame3() {
    Layout layout{Layout::Shows::ROAD, GROUP_REACH_FRONT};
    layout.autoplay = tutorialStep >= 22 && tutorialStep <= 25;
    layout.fastForward = tutorialStep >= 23 && tutorialStep <= 25;
    switch (tutorialStep) {
    case 1:
        layout.shows = Layout::Shows::GOAL;
        break;
    case 2:
        layout.gates = true;
        break;
    case 3:
        layout.names = true;
        break;
    case 4:
        layout.action = SPRINTING_SPRINT_BEHIND_SOMEONE;
        break;
    case 7:
        layout.action = RECOVER_AWAIT_NEXT_GROUP;
        break;
    case 9:
        Order(Leader(), GROUP_MATCH_PACE, Who::WHOLE_TEAM, Notice::QUIET);
        break;
    case 10:
        layout.action = OFFENSIVE_ESCAPE_FROM_PELOTON;
        break;
    case 11:
        Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::ALONE, Notice::SHOWN);
        PickSelectedTeam();
        Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
        break;
    case 13:
        layout.action = RECOVER_BRING_SUPPLIES;
        break;
    case 14:
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider != &Leader() && rider->StaticData().LeagueLevel != LeagueCategory::SILVER) {
                Order(*rider, RECOVER_BRING_SUPPLIES, Who::ALONE, Notice::SHOWN);
                break;
            }
        break;
    case 20:
        Success(0);
        break;
    case 22:
        SetAutoplay(false);
        break;
    case 23:
        SetAutoplay(true);
        break;
    case 24:
        RideTheFinale();
        break;
    case 26:
        layout = {};
        break;
    default:
        break;
    }
    Show(layout);
    constexpr int HELD[] = {1, 2, 3, 4, 6, 7, 10, 22, 23};
    constexpr int RUNNING[] = {5, 8, 9, 11, 12, 20, 21, 25};
    const auto isOneOf = [this](const auto& steps) { return Contains(steps, tutorialStep); };
    if (isOneOf(HELD))
        Hold();
    else if (isOneOf(RUNNING))
        Run();
}

// Every second team starts its sprint, and the player's with them.
void GameplayControllerHandlerTutorial::RideTheFinale() {
    SetSpeed(Speed() < 1.5f ? 2 : Speed(), 1);
    for (Cyclist* rider : Cyclists(race.PlayerCyclists))
        Order(*rider, OFFENSIVE_GIVE_ALL_YOU_HAVE, Who::ALONE, Notice::QUIET);
    ChooseForPlayer(SPRINTING_SPRINT_BEHIND_SOMEONE);
    for (std::size_t i = 0; i < race.Teams.size(); i += 2)
        if (!race.Teams[i].IsPlayerTeam())
            Order(*race.Teams[i].Leader, SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM,
                  Notice::QUIET);
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial3(float seconds) {
    if (tutorialStep < 2)
        return;
    for (Cyclist* rider : race.PlayerCyclists)
        rider->SetVirtualEnergy(std::max(LEAST_ENERGY, rider->VirtualEnergy()));
    const auto hasPassedSprint = [this](std::size_t gate) {
        const auto& sprints = race.Map.SprintGates;
        return gate < sprints.size() &&
               Leader().GetCurrentTile() > race.Map.GetRoadTile(sprints[gate]->Position.x);
    };
    const auto shiftAll = [&](float way) {
        for (Cyclist* rider : race.Cyclists)
            Shift(*rider, way * seconds);
    };
    switch (tutorialStep) {
    case 5:
        if (IsAnyoneSprinting(race.PlayerCyclists))
            SuccessOnce(0);
        shiftAll(5);
        if (hasPassedSprint(0))
            TutorialActionDone();
        break;
    case 8: {
        const float front = Front();
        bool isAnyoneAhead = false;
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider->Position().x > front) {
                isAnyoneAhead = true;
                if (rider->Action() != RECOVER_AWAIT_NEXT_GROUP)
                    Order(*rider, RECOVER_AWAIT_NEXT_GROUP, Who::ALONE, Notice::SHOWN);
            }
        for (Cyclist* rider : race.Peloton->Cyclists)
            if (rider->Position().x <= front)
                Shift(*rider, 5 * seconds);
        if (!isAnyoneAhead)
            TutorialActionDone();
        break;
    }
    case 9:
        shiftAll(5);
        break;
    case 11: {
        shiftAll(5);
        const float way = MaxX(race.PlayerCyclists) - 2 * TileWidth() - MaxX(SelectedRiders());
        for (Cyclist* rider : SelectedRiders())
            Shift(*rider, seconds * way);
        if (hasPassedSprint(1))
            TutorialActionDone();
        break;
    }
    case 12:
        HoldTheFieldTogether(seconds, GROUP_MATCH_PACE);
        break;
    case 13:
        HoldTheFieldTogether(seconds, GROUP_REACH_FRONT);
        break;
    case 14:
        HoldTheFieldTogether(seconds, GROUP_REACH_FRONT);
        if (Cyclist* carrier = BottleCarrier()) {
            if (HaveBottlesBeenFetched(*carrier))
                TutorialActionDone();
            else
                Shift(*carrier, -3 * seconds);
        }
        break;
    case 19:
        if (Cyclist* carrier = BottleCarrier())
            Shift(*carrier, (HaveBottlesBeenFetched(*carrier) ? 4 : -2) * seconds);
        else
            TutorialActionDone();
        break;
    case 20:
        for (Cyclist* rider : Cyclists(race.PlayerCyclists)) {
            Keep(*rider, GROUP_REACH_FRONT, Who::ALONE);
            if (rider->Position().x > Leader().Position().x)
                Shift(*rider, -2 * seconds);
        }
        break;
    case 24:
        LeadOut(seconds);
        if (HasPlayerFinished())
            TutorialActionDone();
        break;
    default:
        break;
    }
}

// Nobody wins or loses ground while the coach explains.
void GameplayControllerHandlerTutorial::HoldTheFieldTogether(float seconds,
                                                             CyclistActionType alsoAllowed) {
    const float front = Front();
    for (Cyclist* rider : race.Cyclists) {
        const CyclistActionType action = rider->Action();
        if (action == RECOVER_BRING_SUPPLIES)
            continue;
        if (rider->Position().x > front) {
            if (action == RECOVER_AWAIT_NEXT_GROUP)
                continue;
            Order(*rider, RECOVER_AWAIT_NEXT_GROUP, Who::ALONE, Notice::QUIET);
            Shift(*rider, -3 * seconds);
        } else if (action != GROUP_MATCH_PACE && action != alsoAllowed) {
            Order(*rider, alsoAllowed, Who::ALONE, Notice::QUIET);
            Shift(*rider, -2 * seconds);
        }
    }
}

// The player's best rider comes to the front, and his teammates stay behind him.
void GameplayControllerHandlerTutorial::LeadOut(float seconds) {
    const auto first = [this](bool ofPlayer) {
        const Cyclist* foremost = nullptr;
        for (const Cyclist* rider : race.Cyclists)
            if (rider->IsPlayerCyclist == ofPlayer &&
                (!foremost || rider->Position().x > foremost->Position().x))
                foremost = rider;
        return foremost;
    };
    const Cyclist* rival = first(false);
    const float target = (rival ? rival : first(true))->Position().x + 3 * TileWidth();
    const auto silver = FindWhere(race.PlayerCyclists, [](const Cyclist* rider) {
        return rider->StaticData().LeagueLevel == LeagueCategory::SILVER;
    });
    Cyclist& pacer = silver ? *silver : Leader();
    Shift(pacer, seconds * (target - pacer.Position().x) * 2);
    for (Cyclist* rider : race.PlayerCyclists)
        if (rider != &pacer && rider->Position().x > pacer.Position().x - TileWidth())
            Shift(*rider, -2 * seconds);
}

void GameplayControllerHandlerTutorial::ShowIngameTutorial3() {
    const bool looksAtCarrier = tutorialStep == 17 || tutorialStep == 18;
    looksAtCarrier ? Follow(BottleCarrier()) : FollowLeader();
    switch (tutorialStep) {
    case 0:
        Goal(GROUP_REACH_FRONT);
        break;
    case 4:
        if (IsAnyoneSprinting(race.PlayerCyclists))
            TutorialActionDone();
        break;
    case 14:
    case 19:
        Run();
        break;
    case 15:
    case 16:
    case 17:
    case 18:
        Hold();
        break;
    case 25:
        Slow();
        break;
    default:
        break;
    }
}

} // namespace Kwy
