#pragma once

#include "engine/Ref.h"

#include <string>

// What the way to the backend wants of features that lie above it. Each does nothing where the
// feature is not on the screen.
namespace Kwy::Neighbours {

void ReloadProfile(Callback<> onSuccess, ErrorCallback onFail);
void WriteServerLog(const std::string& text); // an error, into the player's own log
void CheckMaintenanceInMenu();
void ShowServerErrorInMenu(); // unless it shows already

// Back to the start scene, which then checks every file; the second one first deletes all tables.
void RestartLoadingWithoughSkippingCachedFiles();
void RestartLoadingWithClearedCachedFiles();

} // namespace Kwy::Neighbours
