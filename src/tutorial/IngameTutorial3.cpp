#include "base/Find.h"
#include "race/ai/RecoveryStates.h"
#include "race/engine/Race.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

#include <algorithm>

// The third race, with two sprints before the finish: the player gives one rider an order, fetches
// bottles, follows a rider with the camera, and lets the team ride by itself.
namespace Kwy {

namespace {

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
    Minimap(GROUP_REACH_FRONT);
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial3(float) {
    constexpr float LEAST_ENERGY = 1500;
    for (Cyclist* rider : race.PlayerCyclists)
        rider->SetVirtualEnergy(std::max(LEAST_ENERGY, rider->VirtualEnergy()));
}

void GameplayControllerHandlerTutorial::ShiftAll(float way) {
    for (Cyclist* rider : race.Cyclists)
        Shift(*rider, way);
}

bool GameplayControllerHandlerTutorial::HasPassedSprint(std::size_t gate) const {
    const auto& sprints = race.Map.SprintGates;
    return gate < sprints.size() &&
           Leader().GetCurrentTile() > race.Map.GetRoadTile(sprints[gate]->Position.x);
}

RACE_STEP(SendOneToTheSprint) {
    Minimap(SPRINTING_SPRINT_BEHIND_SOMEONE);
    Hold();
    always = [this] {
        if (IsAnyoneSprinting(race.PlayerCyclists))
            TutorialActionDone();
    };
}

RACE_STEP(RideTheFirstSprint) {
    Run();
    rides = [this](float seconds) {
        if (IsAnyoneSprinting(race.PlayerCyclists))
            SuccessOnce(0);
        ShiftAll(5 * seconds);
        if (HasPassedSprint(0))
            TutorialActionDone();
    };
}

RACE_STEP(Wait) {
    Hold();
}

RACE_STEP(StopForRest) {
    Minimap(RECOVER_AWAIT_NEXT_GROUP);
    Hold();
}

RACE_STEP(FallBack) {
    Run();
    rides = [this](float seconds) {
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
    };
}

RACE_STEP(RestInThePeloton) {
    Order(Leader(), GROUP_MATCH_PACE, Who::WHOLE_TEAM, Notice::QUIET);
    Run();
    rides = [this](float seconds) { ShiftAll(5 * seconds); };
}

RACE_STEP(StopForAnAttack) {
    Minimap(OFFENSIVE_ESCAPE_FROM_PELOTON);
    Hold();
}

RACE_STEP(RideTheSecondSprint) {
    Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::ALONE, Notice::SHOWN);
    PickSelectedTeam();
    Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
    Run();
    rides = [this](float seconds) {
        ShiftAll(5 * seconds);
        const float way = MaxX(race.PlayerCyclists) - 2 * TileWidth() - MaxX(SelectedRiders());
        for (Cyclist* rider : SelectedRiders())
            Shift(*rider, seconds * way);
        if (HasPassedSprint(1))
            TutorialActionDone();
    };
}

// While the coach explains, the field stays together.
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

RACE_STEP(GatherTheField) {
    Run();
    rides = [this](float seconds) { HoldTheFieldTogether(seconds, GROUP_MATCH_PACE); };
}

RACE_STEP(OfferBottles) {
    Minimap(RECOVER_BRING_SUPPLIES);
    rides = [this](float seconds) { HoldTheFieldTogether(seconds, GROUP_REACH_FRONT); };
}

RACE_STEP(FetchBottles) {
    for (Cyclist* rider : race.PlayerCyclists)
        if (rider != &Leader() && rider->StaticData().LeagueLevel != LeagueCategory::SILVER) {
            Order(*rider, RECOVER_BRING_SUPPLIES, Who::ALONE, Notice::SHOWN);
            break;
        }
    KeepRunning();
    rides = [this](float seconds) {
        HoldTheFieldTogether(seconds, GROUP_REACH_FRONT);
        Cyclist* carrier = BottleCarrier();
        if (carrier && HaveBottlesBeenFetched(*carrier))
            TutorialActionDone();
        else if (carrier)
            Shift(*carrier, -3 * seconds);
    };
}

RACE_STEP(LookAtTheCarrier) {
    Hold();
    always = [this] { Follow(BottleCarrier()); };
}

RACE_STEP(BringBottles) {
    KeepRunning();
    rides = [this](float seconds) {
        if (Cyclist* carrier = BottleCarrier())
            Shift(*carrier, (HaveBottlesBeenFetched(*carrier) ? 4 : -2) * seconds);
        else
            TutorialActionDone();
    };
}

RACE_STEP(GatherInFront) {
    Success(0);
    Run();
    rides = [this](float seconds) {
        for (Cyclist* rider : Cyclists(race.PlayerCyclists)) {
            Keep(*rider, GROUP_REACH_FRONT, Who::ALONE);
            if (rider->Position().x > Leader().Position().x)
                Shift(*rider, -2 * seconds);
        }
    };
}

RACE_STEP(OfferAutoplay) {
    layout.autoplay = true;
    SetAutoplay(false);
    Hold();
}

RACE_STEP(OfferHaste) {
    layout.autoplay = layout.fastForward = true;
    SetAutoplay(true);
    Hold();
}

// The riders of every second team begin to sprint, and so does the player's team.
RACE_STEP(RideTheFinale) {
    layout.autoplay = layout.fastForward = true;
    SetSpeed(Speed() < 1.5f ? 2 : Speed(), 1);
    for (Cyclist* rider : Cyclists(race.PlayerCyclists))
        Order(*rider, OFFENSIVE_GIVE_ALL_YOU_HAVE, Who::ALONE, Notice::QUIET);
    ChooseForPlayer(SPRINTING_SPRINT_BEHIND_SOMEONE);
    for (std::size_t i = 0; i < race.Teams.size(); i += 2)
        if (!race.Teams[i].IsPlayerTeam())
            Order(*race.Teams[i].Leader, SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM,
                  Notice::QUIET);
    rides = [this](float seconds) {
        LeadOut(seconds);
        if (HasPlayerFinished())
            TutorialActionDone();
    };
}

// The player's best rider moves to the front, and his teammates follow him.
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

RACE_STEP(SeeTheVictory) {
    layout.autoplay = layout.fastForward = true;
    Run();
    always = [this] { Slow(); };
}

RACE_STEP(HideAll) {
    HideUI();
}

} // namespace Kwy
