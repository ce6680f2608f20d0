#include "race/engine/Race.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

#include <algorithm>
#include <limits>

// The second race, over two climbs: the player catches a breakaway, attacks on the first climb,
// rests in the peloton, and wins the last summit.
namespace Kwy {

void GameplayControllerHandlerTutorial::SetNextTutorialStepForIngame2() {
    Minimap(GROUP_REACH_FRONT);
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial2(float seconds) {
    constexpr float LEAST_WHEN_TIRED = 2500, ENERGY_A_SECOND = 250;
    for (Cyclist* rider : race.PlayerCyclists)
        if (rider->Action() != GROUP_MATCH_PACE)
            rider->SetVirtualEnergy(
                std::max(LEAST_WHEN_TIRED, rider->VirtualEnergy() - ENERGY_A_SECOND * seconds));
}

RACE_STEP(RollOut) {
    HideUI();
    Run();
}

RACE_STEP(ShowGoal) {
    Goal(GROUP_REACH_FRONT);
    Hold();
}

RACE_STEP(ShowGates) {
    layout.gates = true;
    Hold();
}

RACE_STEP(ShowNames) {
    layout.names = true;
    Hold();
}

RACE_STEP(RideOn) {
    KeepRunning();
}

RACE_STEP(LetATeamEscape) {
    PickSelectedTeam();
    Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
    KeepRunning();
    rides = [this](float seconds) {
        Keep(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN);
        for (Cyclist* rider : SelectedRiders()) {
            Shift(*rider, 2 * seconds);
            if (rider->Group()->Type != GroupType::PELOTON)
                return TutorialActionDone();
        }
    };
}

RACE_STEP(OfferAHelper) {
    Run();
    Minimap(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
}

RACE_STEP(SendAHelper) {
    ChooseForPlayer(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
    KeepRunning();
    rides = [this](float seconds) {
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider->Action() == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD)
                Shift(*rider, 4 * seconds);
        if (std::ranges::any_of(race.PlayerCyclists,
                                [](const Cyclist* rider) { return !rider->IsOnScreen(); }))
            TutorialActionDone();
    };
}

// The helper reaches the breakaway, and all of them fall back into the peloton.
RACE_STEP(CatchTheBreakaway) {
    KeepRunning();
    rides = [this](float seconds) {
        const float front = Front();
        const float target = selectedTeam ? MaxX(SelectedRiders()) : front;
        for (Cyclist* rider : race.PlayerCyclists) {
            const float x = rider->Position().x;
            if (x <= front)
                continue;
            Shift(*rider, seconds * (target - x));
            Keep(*rider, RECOVER_AWAIT_NEXT_GROUP, Who::ALONE);
        }
        if (!selectedTeam)
            return;
        Keep(*selectedTeam->Leader, SPRINTING_CREATE_TRAIN);
        const Cyclists& fled = SelectedRiders();
        if (std::ranges::any_of(fled, [](const Cyclist* rider) { return rider->IsOnScreen(); }))
            SuccessOnce(0);
        const bool areCaught = MaxX(fled) <= front;
        for (Cyclist* rider : race.Cyclists)
            Shift(*rider, (rider->Position().x > front ? -3 : 3) * seconds);
        if (areCaught)
            TutorialActionDone();
    };
}

RACE_STEP(OfferAnAttack) {
    Minimap(OFFENSIVE_ESCAPE_FROM_PELOTON);
    rides = [this](float seconds) {
        for (Cyclist* rider : SelectedRiders()) {
            Keep(*rider, GROUP_MATCH_PACE);
            if (rider->Position().x > Front())
                Shift(*rider, -3 * seconds);
        }
    };
}

RACE_STEP(AttackOnTheClimb) {
    Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
    KeepRunning();
    rides = [this](float) {
        Keep(Leader(), SPRINTING_ATTACK_WITH_TRAIN);
        SuccessOnce(1);
        if (CollectedMountainPoints() || MaxX(race.PlayerCyclists) > 185 || HasPlayerFinished())
            TutorialActionDone();
    };
}

RACE_STEP(TakeTheFirstSummit) {
    rides = [this](float) {
        if (CollectedMountainPoints() || HasPlayerFinished())
            TutorialActionDone();
    };
}

bool GameplayControllerHandlerTutorial::CollectedMountainPoints() {
    mountainPointsSum = 0;
    for (const Cyclist* rider : race.PlayerCyclists)
        mountainPointsSum += std::max(0, rider->Standings.VirtualMountainPoints);
    return mountainPointsSum > 2;
}

RACE_STEP(OfferRest) {
    Minimap(RECOVER_AWAIT_NEXT_GROUP);
}

RACE_STEP(RestUntilTheLastSummit) {
    Order(Leader(), RECOVER_AWAIT_NEXT_GROUP, Who::WHOLE_TEAM, Notice::SHOWN);
    KeepRunning();
    rides = [this](float seconds) {
        constexpr int TILES_BEFORE = 50;
        const auto& summits = race.Map.MountainGates;
        const int end = summits.size() < 2
                            ? std::numeric_limits<int>::max()
                            : race.Map.GetRoadTile(summits[1]->Position.x) - TILES_BEFORE;
        const float front = Front();
        for (Cyclist* rider : race.Peloton->Cyclists)
            if (rider->Position().x <= front)
                Shift(*rider, (rider->Action() == GROUP_MATCH_PACE ? 3.5f : 2) * seconds);
        if (Leader().Finished ||
            std::ranges::any_of(race.PlayerCyclists, [end](const Cyclist* rider) {
                return rider->GetCurrentTile() > end;
            }))
            TutorialActionDone();
    };
}

RACE_STEP(OfferTheLastSprint) {
    Minimap(SPRINTING_SPRINT_BEHIND_SOMEONE);
}

RACE_STEP(TakeTheLastSummit) {
    Order(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::ALONE, Notice::SHOWN);
    KeepRunning();
    rides = [this](float) {
        Keep(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::ALONE);
        SuccessOnce(1);
        if (HasPlayerFinished())
            TutorialActionDone();
    };
}

RACE_STEP(CrossTheLine) {
    HideUI();
    always = [this] { Slow(); };
}

} // namespace Kwy
