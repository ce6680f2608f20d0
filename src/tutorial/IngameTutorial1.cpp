#include "race/engine/Race.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

#include <algorithm>

// The first race of all: the player's team rides through the field, goes after an attack, and wins
// the sprint.
namespace Kwy {

void GameplayControllerHandlerTutorial::SetNextTutorialStepForIngame1() {
    switch (tutorialStep) {
    case 1: {
        HideUI();
        float x = 30;
        for (Cyclist* rider : race.Cyclists) {
            if (rider->IsPlayerCyclist)
                Put(*rider, 5, 4);
            else
                Put(*rider, x - race.Random.Between(0.0f, 2 * TileWidth()), RandomLane());
            x -= TileWidth() / 5;
        }
        Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
        break;
    }
    case 2:
        HideUI();
        Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
        break;
    case 4:
        HideUI();
        for (Cyclist* rider : Cyclists(race.PlayerCyclists))
            Order(*rider, GROUP_REACH_FRONT, Who::WHOLE_TEAM, Notice::QUIET);
        PickSelectedTeam();
        Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
        break;
    case 5:
        Panel(OFFENSIVE_ESCAPE_FROM_PELOTON);
        break;
    case 6:
        Panel(GROUP_REACH_FRONT);
        Success(0);
        Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
        break;
    case 7:
        Panel(GROUP_REACH_FRONT);
        break;
    case 8:
        Panel(SPRINTING_SPRINT_BEHIND_SOMEONE);
        break;
    case 9:
        Run();
        Panel(GROUP_REACH_FRONT);
        Success(0);
        Order(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM, Notice::SHOWN);
        Order(*selectedTeam->Leader, SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM,
              Notice::QUIET);
        break;
    default:
        HideUI();
    }
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial1(float seconds) {
    for (Cyclist* rider : race.Cyclists)
        rider->SetVirtualEnergy(10000);
    const float own = MaxX(race.PlayerCyclists), other = MaxX(SelectedRiders());
    switch (tutorialStep) {
    case 3:
        if (own > race.Peloton->GroupCenter())
            TutorialActionDone();
        break;
    case 4:
        Keep(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN);
        break;
    case 6: // the attack stays within reach
        for (Cyclist* rider : SelectedRiders())
            Shift(*rider, seconds * (own + 2 - other) * 0.5f);
        if (own > 200)
            TutorialActionDone();
        break;
    case 7:
        for (Cyclist* rider : race.PlayerCyclists)
            Shift(*rider, seconds * (other + 4 - own) * 0.5f);
        if (own > 205)
            TutorialActionDone();
        break;
    case 9:
        Keep(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE);
        Keep(*selectedTeam->Leader, SPRINTING_SPRINT_BEHIND_SOMEONE);
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider->Action() == SPRINTING_SPRINT_FOR_SOMEONE ||
                rider->Action() == SPRINTING_SPRINT_BEHIND_SOMEONE)
                Shift(*rider, seconds * (other + 4 - own));
        if (HasPlayerFinished())
            TutorialActionDone();
        break;
    default:
        break;
    }
}

void GameplayControllerHandlerTutorial::ShowIngameTutorial1() {
    FollowLeader();
    if (tutorialStep <= 1)
        HideUI();
    if (tutorialStep == 5 || tutorialStep == 8)
        Hold();
    else if (tutorialStep <= 7)
        Run();
}

} // namespace Kwy
