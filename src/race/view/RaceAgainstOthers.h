#pragma once

#include "menu/KWYScreenManager.h"
#include "race/engine/RaceSetup.h"

#include <memory>

namespace Kwy {
class Object;
class Race;
class StageEnd;
} // namespace Kwy

// What the race's scene wants of races against others, whose feature is in a later folder.
namespace Kwy::RaceAgainstOthers {

bool IsLaunched();               // the scene was entered for one
void ShowLoader(Object& parent); // who rides along, while the race is prepared; then START
bool IsReady();                  // the search for opponents is over
RaceSetup Setup();               // an Error when there is nothing or nobody to ride against
std::unique_ptr<StageEnd> MakeStageEnd(Race& race);
KWYScreenManager::ScreenToRedirectType WayBack(); // to where it was launched
void Forget();                                    // when it is left before its end

} // namespace Kwy::RaceAgainstOthers
