#include "race/engine/GameplayControllerHandlerMultiplayerWeekly.h"

#include "base/Log.h"
#include "race/engine/Race.h"
#include "race/engine/RaceHandlers.h"

namespace Kwy {

RACE_HANDLER(GameplayControllerHandlerMultiplayerWeekly,
             setup.IsMultiplayer() && !setup.IsTutorial());

void GameplayControllerHandlerMultiplayerWeekly::InstantiateCyclistsAndTeams() {
    if (race.Setup.Teams.size() < 2)
        Log::Error("GameplayControllerHandlerMultiplayerWeekly::InstantiateCyclistsAndTeams - "
                   "teams list is empty or less than 2 teams!");
    GameplayControllerHandlerNormal::InstantiateCyclistsAndTeams();
}

bool GameplayControllerHandlerMultiplayerWeekly::KeepsAllRiders(const Team& team) const {
    return team.IsPlayerTeam() || team.Start.IsHeadToHeadRival;
}

} // namespace Kwy
