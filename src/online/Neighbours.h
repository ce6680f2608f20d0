#pragma once

#include "engine/Ref.h"

#include <string>

// Functions of later folders that this one calls, each with the source that defines it. Those of
// the menu do nothing if it is not on the screen.
namespace Kwy::Neighbours {

void ReloadProfile(Callback<> onSuccess, ErrorCallback onFail); // player/PlayerProfile.cpp
// player/LoggingService.cpp: an error, into the player's own log.
void WriteServerLog(const std::string& text);
void CheckMaintenanceInMenu(); // app/Neighbours.cpp
void ShowServerErrorInMenu();  // app/Neighbours.cpp, unless it shows already

// app/startup/LoadingRestart.cpp: back to the start scene, which then checks every file; the second
// one first deletes all tables.
void RestartLoadingWithoughSkippingCachedFiles();
void RestartLoadingWithClearedCachedFiles();

} // namespace Kwy::Neighbours
