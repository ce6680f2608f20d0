#pragma once

#include "StartedGame.h"
#include "data/GameDataManager.h"
#include "localbackend/Backend.h"
#include "localbackend/TestBackend.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"

namespace Kwy {

// Restarts the game in the same process, as when another phone has played on. Returns in the middle
// of that start, some seconds before the player's records are read.
inline void BeginAnew(StartedGame& game) {
    game.Backend()->AddFault(
        {LocalBackend::FaultKind::DELAY, 1,
         "/profiles/" + LocalBackend::APPLICATION + "/" + PlayerSide::ProfileId() + "/inventory",
         5});
    OrbituneManager::Instance().OnSessionExpiredException();
    game.PlayStartUntil([] { return !GameDataManager::Instance().isDynamicDataLoaded; });
}

} // namespace Kwy
