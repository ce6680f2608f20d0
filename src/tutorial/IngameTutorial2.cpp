#include "race/engine/Race.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

#include <algorithm>
#include <limits>

// The second race, over two climbs: catch a breakaway, attack on the first one, rest in the
// peloton, and take the last summit.
namespace Kwy {

namespace {

constexpr float LEAST_WHEN_TIRED = 2500, ENERGY_A_SECOND = 250;
constexpr int TILES_BEFORE_LAST_SUMMIT = 50;

} // namespace

void GameplayControllerHandlerTutorial::SetNextTutorialStepForIngame2() {
    switch (tutorialStep) {
    case 1:
        HideUI();
        Run();
        break;
    case 2:
        Goal(GROUP_REACH_FRONT);
        Hold();
        break;
    case 3:
        Show({.shows = Layout::Shows::ROAD, .gates = true});
        Hold();
        break;
    case 4:
        Show({.shows = Layout::Shows::ROAD, .names = true});
        Hold();
        break;
    case 6:
        Minimap(GROUP_REACH_FRONT);
        PickSelectedTeam();
        Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
        break;
    case 7:
        Run();
        Minimap(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
        break;
    case 8:
        Minimap(GROUP_REACH_FRONT);
        ChooseForPlayer(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
        break;
    case 10:
        Minimap(OFFENSIVE_ESCAPE_FROM_PELOTON);
        break;
    case 11:
        Minimap(GROUP_REACH_FRONT);
        Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
        break;
    case 13:
        Minimap(RECOVER_AWAIT_NEXT_GROUP);
        break;
    case 14:
        Minimap(GROUP_REACH_FRONT);
        Order(Leader(), RECOVER_AWAIT_NEXT_GROUP, Who::WHOLE_TEAM, Notice::SHOWN);
        break;
    case 15:
        Minimap(SPRINTING_SPRINT_BEHIND_SOMEONE);
        break;
    case 16:
        Minimap(GROUP_REACH_FRONT);
        Order(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::ALONE, Notice::SHOWN);
        break;
    case 17:
        HideUI();
        break;
    default:
        Minimap(GROUP_REACH_FRONT);
    }
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial2(float seconds) {
    if (tutorialStep < 2)
        return;
    for (Cyclist* rider : race.PlayerCyclists)
        if (rider->Action() != GROUP_MATCH_PACE)
            rider->SetVirtualEnergy(
                std::max(LEAST_WHEN_TIRED, rider->VirtualEnergy() - ENERGY_A_SECOND * seconds));
    switch (tutorialStep) {
    case 6:
        Keep(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN);
        for (Cyclist* rider : SelectedRiders()) {
            Shift(*rider, 2 * seconds);
            if (rider->Group()->Type != GroupType::PELOTON)
                return TutorialActionDone();
        }
        break;
    case 8:
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider->Action() == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD)
                Shift(*rider, 4 * seconds);
        if (std::ranges::any_of(race.PlayerCyclists,
                                [](const Cyclist* rider) { return !rider->IsOnScreen(); }))
            TutorialActionDone();
        break;
    case 9:
        ChaseTheBreakaway(seconds);
        break;
    case 10:
        for (Cyclist* rider : SelectedRiders()) {
            Keep(*rider, GROUP_MATCH_PACE);
            if (rider->Position().x > Front())
                Shift(*rider, -3 * seconds);
        }
        break;
    case 11:
        Keep(Leader(), SPRINTING_ATTACK_WITH_TRAIN);
        SuccessOnce(1);
        if (CollectedMountainPoints() || MaxX(race.PlayerCyclists) > 185 || HasPlayerFinished())
            TutorialActionDone();
        break;
    case 12:
        if (CollectedMountainPoints() || HasPlayerFinished())
            TutorialActionDone();
        break;
    case 14: {
        const auto& summits = race.Map.MountainGates;
        const int end = summits.size() < 2 ? std::numeric_limits<int>::max()
                                           : race.Map.GetRoadTile(summits[1]->Position.x) -
                                                 TILES_BEFORE_LAST_SUMMIT;
        const float front = Front();
        for (Cyclist* rider : race.Peloton->Cyclists)
            if (rider->Position().x <= front)
                Shift(*rider, (rider->Action() == GROUP_MATCH_PACE ? 3.5f : 2) * seconds);
        if (Leader().Finished ||
            std::ranges::any_of(race.PlayerCyclists, [end](const Cyclist* rider) {
                return rider->GetCurrentTile() > end;
            }))
            TutorialActionDone();
        break;
    }
    case 16:
        Keep(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::ALONE);
        SuccessOnce(1);
        if (HasPlayerFinished())
            TutorialActionDone();
        break;
    default:
        break;
    }
}

// The helper reaches those who have fled, and all of them drift back into the peloton.
void GameplayControllerHandlerTutorial::ChaseTheBreakaway(float seconds) {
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
}

bool GameplayControllerHandlerTutorial::CollectedMountainPoints() {
    mountainPointsSum = 0;
    for (const Cyclist* rider : race.PlayerCyclists)
        mountainPointsSum += std::max(0, rider->Standings.VirtualMountainPoints);
    return mountainPointsSum > 2;
}

void GameplayControllerHandlerTutorial::ShowIngameTutorial2() {
    FollowLeader();
    switch (tutorialStep) {
    case 0:
    case 1:
        HideUI();
        break;
    case 5:
    case 6:
    case 8:
    case 9:
    case 11:
    case 14:
    case 16:
        Run();
        break;
    case 17:
        Slow();
        break;
    default:
        break;
    }
}

} // namespace Kwy
