#pragma once

#include <string>

namespace Kwy {

class Race;

// Tells the statistics that a race of the career was started, left, finished or won. The lessons of
// the first start are not counted.
void SendRaceAnalytics(const Race& race, const std::string& eventName, bool progressInCareer);

} // namespace Kwy
