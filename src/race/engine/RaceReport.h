#pragma once

#include "race/engine/RaceSetup.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Kwy {

class Race;

// Rides a race to its end, as fast as it can, and tells it line by line: how it stands after each
// tenth of the way, who came in when, and a checksum that only the very same race has.
void TellRace(RaceSetup setup, const std::function<void(const std::string& line)>& tell);

// Over the order and the times at all gates.
std::uint64_t RaceChecksum(const Race& race);

} // namespace Kwy
