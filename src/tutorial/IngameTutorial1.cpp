#include "race/engine/Race.h"
#include "runtime/Globals.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"

// The first race: the player's team rides through the field, follows an attack, and wins the
// sprint.
namespace Kwy {

void GameplayControllerHandlerTutorial::SetNextTutorialStepForIngame1() {
    HideUI();
}

void GameplayControllerHandlerTutorial::UpdateIngameTutorial1(float) {
    for (Cyclist* rider : race.Cyclists)
        rider->SetVirtualEnergy(Globals::CYCLIST_MAX_ENERGY);
}

RACE_STEP(StartBehindTheField) {
    float x = 30;
    for (Cyclist* rider : race.Cyclists) {
        if (rider->IsPlayerCyclist)
            Put(*rider, 5, 4);
        else
            Put(*rider, x - race.Random.Between(0.0f, 2 * TileWidth()), RandomLane());
        x -= TileWidth() / 5;
    }
    Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
    KeepRunning();
}

RACE_STEP(RideUp) {
    Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
    KeepRunning();
}

RACE_STEP(PassTheField) {
    KeepRunning();
    rides = [this](float) {
        if (MaxX(race.PlayerCyclists) > race.Peloton->GroupCenter())
            TutorialActionDone();
    };
}

RACE_STEP(WatchAnAttack) {
    for (Cyclist* rider : Cyclists(race.PlayerCyclists))
        Order(*rider, GROUP_REACH_FRONT, Who::WHOLE_TEAM, Notice::QUIET);
    PickSelectedTeam();
    Order(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::SHOWN);
    KeepRunning();
    rides = [this](float) { Keep(*selectedTeam->Leader, SPRINTING_ATTACK_WITH_TRAIN); };
}

RACE_STEP(OfferEscape) {
    Panel(OFFENSIVE_ESCAPE_FROM_PELOTON);
    always = [this] { Hold(); };
}

// The riders who attack stay just ahead of the player's team, so that it can reach them.
RACE_STEP(FollowTheAttack) {
    Panel(GROUP_REACH_FRONT);
    Success(0);
    Order(Leader(), SPRINTING_ATTACK_WITH_TRAIN, Who::WHOLE_TEAM, Notice::QUIET);
    KeepRunning();
    rides = [this](float seconds) {
        const float own = MaxX(race.PlayerCyclists), other = MaxX(SelectedRiders());
        for (Cyclist* rider : SelectedRiders())
            Shift(*rider, seconds * (own + 2 - other) * 0.5f);
        if (own > 200)
            TutorialActionDone();
    };
}

RACE_STEP(CatchTheAttack) {
    Panel(GROUP_REACH_FRONT);
    KeepRunning();
    rides = [this](float seconds) {
        const float own = MaxX(race.PlayerCyclists), other = MaxX(SelectedRiders());
        for (Cyclist* rider : race.PlayerCyclists)
            Shift(*rider, seconds * (other + 4 - own) * 0.5f);
        if (own > 205)
            TutorialActionDone();
    };
}

RACE_STEP(OfferSprint) {
    Panel(SPRINTING_SPRINT_BEHIND_SOMEONE);
    always = [this] { Hold(); };
}

RACE_STEP(WinTheSprint) {
    Run();
    Panel(GROUP_REACH_FRONT);
    Success(0);
    Order(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM, Notice::SHOWN);
    Order(*selectedTeam->Leader, SPRINTING_SPRINT_BEHIND_SOMEONE, Who::WHOLE_TEAM, Notice::QUIET);
    rides = [this](float seconds) {
        const float own = MaxX(race.PlayerCyclists), other = MaxX(SelectedRiders());
        Keep(Leader(), SPRINTING_SPRINT_BEHIND_SOMEONE);
        Keep(*selectedTeam->Leader, SPRINTING_SPRINT_BEHIND_SOMEONE);
        for (Cyclist* rider : race.PlayerCyclists)
            if (rider->Action() == SPRINTING_SPRINT_FOR_SOMEONE ||
                rider->Action() == SPRINTING_SPRINT_BEHIND_SOMEONE)
                Shift(*rider, seconds * (other + 4 - own));
        if (HasPlayerFinished())
            TutorialActionDone();
    };
}

} // namespace Kwy
