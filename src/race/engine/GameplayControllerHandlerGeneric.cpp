#include "race/engine/GameplayControllerHandlerGeneric.h"

#include "race/engine/Race.h"

#include <algorithm>

namespace Kwy {

constexpr float SECONDS_BETWEEN_GROUPS = 1;

void GameplayControllerHandlerGeneric::Start() {
    InstantiateCyclistsAndTeams();
}

Team& GameplayControllerHandlerGeneric::CreateTeam(const StartingTeam& start) {
    return race.AddTeam(start);
}

void GameplayControllerHandlerGeneric::CreateCyclistObject(Team& team, const StartingRider& rider,
                                                           bool isInactive) {
    Cyclist& cyclist = race.AddCyclist(team, rider, isInactive);
    if (isInactive) {
        team.InactiveCyclists.push_back(&cyclist);
        return;
    }
    cyclist.SetGroup(race.Peloton);
    race.Peloton->Cyclists.push_back(&cyclist);
    race.Cyclists.push_back(&cyclist);
    team.AddCyclist(cyclist);
}

void GameplayControllerHandlerGeneric::Update(float seconds) {
    SortFrontToBack(race.Cyclists);
    SortFrontToBack(race.PlayerCyclists);
    UpdateGroups(seconds);
    UpdateVirtualTimeRanking(seconds);
    for (Team& team : race.Teams)
        team.Update();
    UpdateCyclists(seconds);
    race.AdvanceClock(seconds);
    race.Boosters.Update(seconds);
    LateUpdate();
}

// Riders write their new places at the end of a step, so that within a step all of them see the
// same road.
void GameplayControllerHandlerGeneric::LateUpdate() {
    race.Road.Clear();
    for (Cyclist* cyclist : race.Cyclists)
        cyclist->LateUpdateCyclist();
}

void GameplayControllerHandlerGeneric::UpdateGroups(float seconds) {
    groupUpdateTimer -= seconds;
    if (groupUpdateTimer <= 0) {
        if (!race.Setup.IsTutorial()) // its lessons look at the groups of this very moment
            groupUpdateTimer += SECONDS_BETWEEN_GROUPS;
        race.GroupManager.UpdateGroups();
        const auto& groups = race.GroupManager.Groups;
        race.Peloton = std::ranges::find_if(groups, [](const auto& group) {
                           return group->Type == GroupType::PELOTON;
                       })->get();
    }
    for (const auto& group : race.GroupManager.Groups) {
        group->UpdateVelocity(race);
        group->UpdateIntermediateTimes(group->Cyclists.front()->GetCurrentTile(),
                                       race.GetCurrentRaceTime());
    }
}

void GameplayControllerHandlerGeneric::UpdateCyclists(float seconds) {
    bool everybodyIsIn = true;
    for (Cyclist* cyclist : race.Cyclists) {
        cyclist->UpdateCyclist(seconds);
        everybodyIsIn &= cyclist->Finished;
    }
    race.Finished = everybodyIsIn;
}

} // namespace Kwy
