#include "rewards/RateAppHelper.h"

namespace Kwy::RateAppHelper {

void HandleGameplay(bool) {}
void HandleCompetition() {}
void HandleCyclist(LeagueCategory) {}
void HandleWheelOfFortune(bool) {}

} // namespace Kwy::RateAppHelper
